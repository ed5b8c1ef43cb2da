#include "APPS/Fieldor/exchange/recorder/upload/Uploads.h"

#include <climits>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/exchange/recorder/serial/Protocols.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/TemporaryFiles.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {
namespace {

template <auto send, Handshake handshake>
void InBlocks(Transfer& transfer, const QByteArray& file) {
    send(transfer, file, handshake);
}

constexpr QStringView kChooseFile = u"Wybór pliku";
constexpr UploadQuestion kJob16{kChooseFile, u"Podaj nr JOB (1-16)", std::pair(INT_MIN, 16)};
constexpr UploadQuestion kJob128{kChooseFile, u"Podaj nr JOB", std::pair(INT_MIN, 128)};
constexpr UploadQuestion kGreFile{kChooseFile, u"Podaj nr pliku GRE (1 do 5)", std::pair(1, 5)};
constexpr UploadQuestion kGifFile{kChooseFile, u"Podaj nr pliku GIF10 (1 do 14)"};
constexpr UploadQuestion kArea{u"Podaj nazwę", u"Nazwa pliku Area"};

constexpr UploadFormat kFormats[] = {
    {"ExportUnknownRecorder", nullptr, ExportGenericFast},
    {"WriteGsi8UploadFile", writers::Gsi8, ExportGeneric},
    {"WriteGif10UploadFile", writers::Gif10, ExportGeneric, kGifFile},
    {"WriteGreUploadFile", writers::Gre, ExportGeneric, kGreFile},
    {"WriteGsi16UploadFile", writers::Gsi16, ExportLeica307, kJob16},
    {"WriteGsi16FlexLineUploadFile", writers::Gsi16FlexLine, ExportLeicaFlexLine, kJob128},
    {"WriteGsi16StonexUploadFile", writers::Gsi16Stonex, ExportLeica307, kJob16},
    {"WriteGsi16SndCoordsUploadFile", writers::Gsi16SndCoords, ExportGeneric},
    // With the handshake or without, the digits of a value, for South.
    {"WriteTopconUploadFile 1 9 0", writers::Topcon9, InBlocks<EksportTopcon, Handshake::On>},
    {"WriteTopconUploadFile 1 10 0", writers::Topcon10, InBlocks<EksportTopcon, Handshake::On>},
    {"WriteTopconUploadFile 0 9 0", writers::Topcon9, InBlocks<EksportTopcon, Handshake::Off>},
    {"WriteTopconUploadFile 1 9 1", writers::Topcon9, InBlocks<EksportSouth, Handshake::On>},
    {"WriteSdrUploadFile SDR33", writers::Sdr33, ExportGeneric},
    {"WriteSdrUploadFile Toposet", writers::SdrToposet, ExportGeneric},
    {"WriteSdrUploadFile SDR20", writers::Sdr20, ExportGeneric},
    {"WriteCsvUploadFile", writers::CsvYX, ExportGeneric},
    {"WriteCsvUploadFileXY", writers::CsvXY, ExportGeneric},
    {"WriteFoifUploadFile", writers::Foif, ExportGeneric},
    {"WriteSpecUploadFile nxyhk", writers::CommasXY, ExportGeneric},
    {"WriteSpecUploadFile nyxhk", writers::CommasYX, ExportGeneric},
    {"WriteSpecUploadFile nxyh", writers::Blanks, ExportGeneric},
    {"WriteSpecUploadFile nkxyh", writers::PavexWorkabout, ExportPavex},
    {"WriteSpecUploadFile xyhn", writers::DgCommands, ExportGeneric},
    {"WritePavexPsionUploadFile", writers::PavexPsion, ExportPavexPsion},
    {"WriteGeodimeterUploadFile", writers::Geodimeter, ExportGenericFast},
    {"WriteGeodimeter400UploadFile", writers::Geodimeter400, ExportGenericFast},
    {"WriteGeodatUploadFile", writers::Geodat, ExportGeodat, kArea},
    {"WriteGeodat600UploadFile", writers::Geodat600, ExportGeodat, kArea},
    {"WriteZeissR5UploadFile", writers::ZeissR5, ExportGeneric},
    {"WriteZeissM5UploadFile", writers::ZeissM5, ExportGeneric},
    {"WriteZeissRecUploadFile", writers::ZeissRec, ExportGeneric},
    {"WriteZeissElta2UploadFile", writers::ZeissElta2, ExportGeneric},
    {"WriteTargetUploadFile", writers::Target, ExportGeneric},
    {"WriteUomUploadFile", writers::Uom3, nullptr},
    {"SendNikonPoints", writers::Nikon, ExportNikon},
    {"SendPentaxPoints", writers::Pentax, ExportPentax},
};

std::optional<QString> Ask(const UploadQuestion& question) {
    if (question.prompt.isEmpty()) return QString();
    const auto answer =
        platform::Prompts::The().Input(question.title.toString(), question.prompt.toString(), QStringLiteral("1"));
    if (!answer || !question.range) return answer;
    const int number = WholeNumber(*answer);
    if (number < question.range->first || number > question.range->second) return {};
    return QString::number(number);
}

}  // namespace

const UploadFormat* FindUploadFormat(QByteArrayView name) {
    const auto format = std::ranges::find_if(kFormats, [&](const UploadFormat& one) { return one.name == name; });
    return format == std::end(kFormats) ? nullptr : format;
}

QString UploadFileOf(Session& session) {
    const Job& job = session.Job();
    return (job.IsReadOnly() ? platform::TemporaryFolder() : job.Folder()) + QStringLiteral("/~export.out");
}

std::optional<QString> WriteUploadFile(Session& session, const UploadFormat& format, std::span<const Punkt> points) {
    const auto answer = points.empty() ? std::nullopt : Ask(format.question);
    if (!answer) return {};
    const auto file = format.send ? UploadFileOf(session) : AskFileToSave(session);
    if (!file) return {};
    const Misfits misfits = WriteInstrumentFile(session, *file, format.write, points, *answer);
    return misfits.leftOut.size() == qsizetype(points.size()) ? std::nullopt : file;
}

Misfits WriteInstrumentFile(Session& session, const QString& file, const std::function<QString(const Upload&)>& write,
                            std::span<const Punkt> points, const QString& answer) {
    Misfits misfits;
    const auto written = platform::WriteTextFile(file, write({points, session.Setup(), answer, &misfits}));
    if (!written) throw platform::DataError(written.error());
    TellMisfits(session.Mesg(), misfits);
    return misfits;
}

void TellMisfits(TMesg& mesg, const Misfits& misfits) {
    const std::pair<QStringView, const QStringList&> kinds[] = {
        {u"Pominięto punkty, których numerów ten format nie przyjmuje", misfits.leftOut},
        {u"Obcięto numery punktów, zbyt długie dla tego formatu", misfits.cutNumbers},
        {u"Współrzędne tych punktów nie mieszczą się w tym formacie i instrument odczyta inne", misfits.cutCoordinates},
        {u"Skrócono lub zmieniono kody, których ten format nie przyjmuje", misfits.changedCodes},
        {kZeroHeights, misfits.zeroHeights},
    };
    QStringList lines;
    for (const auto& [text, numbers] : kinds)
        if (!numbers.isEmpty()) lines << NamePoints(text, numbers);
    if (!lines.isEmpty()) mesg.warning(lines.join(u'\n'));
}

}  // namespace fieldor
