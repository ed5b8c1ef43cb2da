#include "APPS/Fieldor/exchange/recorder/Parsers.h"

#include <QDir>
#include <QFile>

#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/exchange/recorder/formats/foif/Foif.h"
#include "APPS/Fieldor/exchange/recorder/formats/geodimeter/Geodimeter.h"
#include "APPS/Fieldor/exchange/recorder/formats/leica/Leica.h"
#include "APPS/Fieldor/exchange/recorder/formats/nikon/Nikon.h"
#include "APPS/Fieldor/exchange/recorder/formats/pavex/Pavex.h"
#include "APPS/Fieldor/exchange/recorder/formats/pentax/Pentax.h"
#include "APPS/Fieldor/exchange/recorder/formats/programs/Programs.h"
#include "APPS/Fieldor/exchange/recorder/formats/sokkia/Sokkia.h"
#include "APPS/Fieldor/exchange/recorder/formats/target/Target.h"
#include "APPS/Fieldor/exchange/recorder/formats/topcon/Topcon.h"
#include "APPS/Fieldor/exchange/recorder/formats/xml/XmlFormats.h"
#include "APPS/Fieldor/exchange/recorder/formats/zeiss/Zeiss.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

using platform::DataError;

namespace {

constexpr struct {
    QByteArrayView name;
    Parser parser;
} kParsers[] = {
    {"ParseAlphacord128File", ParseAlphacord128File},
    {"ParseAlphacordFile", ParseAlphacordFile},
    {"ParseCarlsonRw5File", ParseCarlsonRw5File},
    {"ParseFieldExportFile", ParseFieldExportFile},
    {"ParseFoifExchangeFile", ParseFoifExchangeFile},
    {"ParseFoifFile", ParseFoifFile},
    {"ParseFoifOldFile", ParseFoifOldFile},
    {"ParseFoifPointsFile", ParseFoifPointsFile},
    {"ParseFoifStnFile", ParseFoifStnFile},
    {"ParseFoifTxtFile", ParseFoifTxtFile},
    {"ParseFrtExportFile", ParseFrtExportFile},
    {"ParseGeo2001File", ParseGeo2001File},
    {"ParseGeodat124File", ParseGeodat124File},
    {"ParseGeodimeterFile", ParseGeodimeterFile},
    {"ParseGeodosPointsFile", ParseGeodosPointsFile},
    {"ParseGeonetExportFile", ParseGeonetExportFile},
    {"ParseHiTarget2File", ParseHiTarget2File},
    {"ParseHiTargetFile", ParseHiTargetFile},
    {"ParseImpexgeoFile", ParseImpexgeoFile},
    {"ParseJobXmlFile", ParseJobXmlFile},
    {"ParseLandXmlFile", ParseLandXmlFile},
    {"ParseLandXmlSurveyFile", ParseLandXmlSurveyFile},
    {"ParseLeicaGsiFile", ParseLeicaGsiFile},
    {"ParseLeicaIdexFile", ParseLeicaIdexFile},
    {"ParseLeicaLevelGsiFile", ParseLeicaLevelGsiFile},
    {"ParseLeicaTcmFile", ParseLeicaTcmFile},
    {"ParseLeicaTpsFile", ParseLeicaTpsFile},
    {"ParseLevelDlFile", ParseLevelDlFile},
    {"ParseNikonDtm300File", ParseNikonDtm300File},
    {"ParseNikonDtm400File", ParseNikonDtm400File},
    {"ParseNikonRawFile", ParseNikonRawFile},
    {"ParseNmeaFile", ParseNmeaFile},
    {"ParseOffsetsFile", ParseOffsetsFile},
    {"ParsePavexLevelFile", ParsePavexLevelFile},
    {"ParsePavexSidesFile", ParsePavexSidesFile},
    {"ParsePavexTchFile", ParsePavexTchFile},
    {"ParsePavexWorkaboutFile", ParsePavexWorkaboutFile},
    {"ParsePentaxAtsFile", ParsePentaxAtsFile},
    {"ParsePentaxAuxFile", ParsePentaxAuxFile},
    {"ParsePentaxDc1FileStaTags", ParsePentaxDc1FileStaTags},
    {"ParsePentaxDc1FileStsTags", ParsePentaxDc1FileStsTags},
    {"ParsePowerTopoExportFile", ParsePowerTopoExportFile},
    {"ParsePreciseLevelFile", ParsePreciseLevelFile},
    {"ParseRecordCodeFile", ParseRecordCodeFile},
    {"ParseSdr20File", ParseSdr20File},
    {"ParseSdr33File", ParseSdr33File},
    {"ParseSdrVariantFile", ParseSdrVariantFile},
    {"ParseSharpFile", ParseSharpFile},
    {"ParseSokkiaLevelBFile", ParseSokkiaLevelBFile},
    {"ParseSokkiaLevelCsvFile", ParseSokkiaLevelCsvFile},
    {"ParseSokkiaLevelSdr20File", ParseSokkiaLevelSdr20File},
    {"ParseSokkiaRawFile", ParseSokkiaRawFile},
    {"ParseSprinterDataloaderFile", ParseSprinterDataloaderFile},
    {"ParseStnTextFile", ParseStnTextFile},
    {"ParseStonexLevelFile", ParseStonexLevelFile},
    {"ParseTachFile", ParseTachFile},
    {"ParseTachTextFile", ParseTachTextFile},
    {"ParseTchFile", ParseTchFile},
    {"ParseTopconFc2File", ParseTopconFc2File},
    {"ParseTopconFcte1File", ParseTopconFcte1File},
    {"ParseTopconGts7File", ParseTopconGts7File},
    {"ParseTopconGtsFile", ParseTopconGtsFile},
    {"ParseTopconLevelFile", ParseTopconLevelFile},
    {"ParseTopconStnFileHzFirst", ParseTopconStnFileHzFirst},
    {"ParseTopconStnFileVFirst", ParseTopconStnFileVFirst},
    {"ParseToposetPxtFile", ParseToposetPxtFile},
    {"ParseToposetSdr1File", ParseToposetSdr1File},
    {"ParseUom3File", ParseUom3File},
    {"ParseZeissDacFile", ParseZeissDacFile},
    {"ParseZeissDiniFile", ParseZeissDiniFile},
    {"ParseZeissEltaCFile", ParseZeissEltaCFile},
    {"ParseZeissM5File", ParseZeissM5File},
    {"ParseZeissR4R5File", ParseZeissR4R5File},
    {"ParseZeissRec200File", ParseZeissRec200File},
    {"ParseZeissRec500File", ParseZeissRec500File},
    {"ParseZeissRec500bFile", ParseZeissRec500bFile},
};

bool IsUnknown(const InstrumentRecord& instrument) { return &instrument == &Instruments().front(); }

// The data of an instrument without a format get a name of their own. The file may be the only one that the user has:
// it stays where it is.
void SaveReceivedFileAs(Session& session, const QString& file) {
    platform::Prompts::FileQuestion question{
        .title = QStringLiteral("Zapisz jako"), .filter = QStringLiteral("Wszystkie pliki (*)"), .replaces = false};
    const auto name = AskFileToSave(session, question);
    if (!name) return;
    QFile received(file);
    if (!received.copy(*name))
        throw DataError(QDir::toNativeSeparators(*name) + QStringLiteral(": ") + received.errorString());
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

QByteArray ReadWholeFile(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) throw FileError(file);
    const QByteArray bytes = file.readAll();
    if (file.error() != QFile::NoError) throw FileError(file);
    return bytes;
}

void ReadInstrumentFile(Session& session, const InstrumentRecord& instrument, DataKind kind, const QString& file) {
    if (IsUnknown(instrument)) return SaveReceivedFileAs(session, file);
    if (kind == DataKind::Coordinates && *instrument.ColumnSpec) {
        platform::Command command(session.Database());
        const StoredPoints stored =
            OrThrow(ImportPointsBySpec(session.Points(), file, QString::fromLatin1(instrument.ColumnSpec)));
        command.Commit();
        return TellPoints(session, stored);
    }
    const Parser parser = FindParser(ParserOf(instrument, kind));
    if (!parser) throw DataError(QStringLiteral("Program nie odczytuje tego formatu"));
    FieldImport book = ParseFieldFile(parser, ReadWholeFile(file), session.Setup());
    book.isReadForPoints = kind == DataKind::Coordinates;
    StoreImport(session, std::move(book));
}

}  // namespace fieldor
