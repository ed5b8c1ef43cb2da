#include "APPS/Fieldor/exchange/recorder/Parsers.h"

#include <QDir>
#include <QFile>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/exchange/recorder/LeicaGsi.h"
#include "APPS/Fieldor/exchange/recorder/NamedRecords.h"
#include "APPS/Fieldor/exchange/recorder/SokkiaSdr.h"
#include "APPS/Fieldor/exchange/recorder/TopconRecorders.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

using platform::DataError;

namespace {

constexpr struct {
    QByteArrayView name;
    Parser parser;
} kParsers[] = {
    {"ParseLeicaGsiFile", ParseLeicaGsiFile},
    {"ParseLeicaTcmFile", ParseLeicaTcmFile},
    {"ParseSdr20File", ParseSdr20File},
    {"ParseSdr33File", ParseSdr33File},
    {"ParseTopconFc2File", ParseTopconFc2File},
    {"ParseTopconFcte1File", ParseTopconFcte1File},
    {"ParseTopconGts7File", ParseTopconGts7File},
    {"ParseTopconGtsFile", ParseTopconGtsFile},
    {"ParseTopconStnFileHzFirst", ParseTopconStnFileHzFirst},
    {"ParseTopconStnFileVFirst", ParseTopconStnFileVFirst},
};

bool IsUnknown(const InstrumentRecord& instrument) { return &instrument == &Instruments().front(); }

// The data of an instrument without a format keep a name of their own.
void SaveReceivedFileAs(Session& session, const QString& file) {
    platform::Prompts::FileQuestion question{.title = QStringLiteral("Zapisz jako"),
                                             .folder = session.Job().Folder(),
                                             .filter = QStringLiteral("Wszystkie pliki (*)"),
                                             .replaces = false};
    const auto name = platform::Prompts::The().SaveFile(question);
    if (!name) return;
    QFile received(file);
    if (!received.rename(*name)) throw FileError(received);
}

QByteArrayView ParserOf(const InstrumentRecord& instrument, DataKind kind) {
    return kind == DataKind::Coordinates && *instrument.SecondParser ? instrument.SecondParser : instrument.Parser;
}

template <class T>
T OrThrow(std::expected<T, platform::ReadError> result) {
    if (!result) throw DataError(result.error().Message());
    return std::move(*result);
}

}  // namespace

DataError FileError(const QFileDevice& file) {
    return DataError(QDir::toNativeSeparators(file.fileName()) + QStringLiteral(": ") + file.errorString());
}

Parser FindParser(QByteArrayView name) {
    for (const auto& known : kParsers)
        if (known.name == name) return known.parser;
    return nullptr;
}

bool CanRead(const InstrumentRecord& instrument, DataKind kind) {
    return IsUnknown(instrument) || (kind == DataKind::Coordinates && *instrument.ColumnSpec) ||
           FindParser(ParserOf(instrument, kind));
}

void ReadInstrumentFile(Session& session, const InstrumentRecord& instrument, DataKind kind, const QString& file) {
    if (IsUnknown(instrument)) return SaveReceivedFileAs(session, file);
    if (kind == DataKind::Coordinates && *instrument.ColumnSpec) {
        platform::Command command(session.Database());
        TellPoints(session,
                   OrThrow(ImportPointsBySpec(session.Points(), file, QString::fromLatin1(instrument.ColumnSpec))));
        command.Commit();
        return;
    }
    const Parser parser = FindParser(ParserOf(instrument, kind));
    if (!parser) throw DataError(QStringLiteral("Program nie odczytuje tego formatu"));
    auto reader = OrThrow(platform::TextReader::Open(file));
    StoreImport(session, parser(reader, session.Setup()));
}

}  // namespace fieldor
