// Points into files for instruments and field programs, which the user carries over himself.
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/exchange/points/PointRecords.h"
#include "APPS/Fieldor/exchange/points/windows/PointFileSteps.h"
#include "APPS/Fieldor/exchange/recorder/upload/Uploads.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {
namespace {

using Call = KnownRoutine::Call;

enum class AskedFirst { Points, File };

struct Chosen {
    std::vector<Punkt> points;
    QString file;
};

// Nothing: the user has cancelled.
std::optional<Chosen> Choose(Session& session, AskedFirst first, const char* extension) {
    const auto askFile = [&] { return AskFileToSave(session, QString::fromLatin1(extension)); };
    std::optional<QString> file;
    if (first == AskedFirst::File && !(file = askFile())) return {};
    std::vector<Punkt> points = session.The<TDlgListPkt>().ChoosePlaced();
    if (points.empty()) return {};
    if (first == AskedFirst::Points && !(file = askFile())) return {};
    return Chosen{std::move(points), *file};
}

auto AsText(QString (*write)(const Upload&), AskedFirst first, const char* extension = "") {
    return [=](const Call& call) {
        if (const auto chosen = Choose(call.session, first, extension))
            WriteInstrumentFile(call.session, chosen->file, write, chosen->points);
    };
}

auto AsRecords(WrittenRecords (*write)(const std::vector<Punkt>&), const char* extension) {
    return [=](const Call& call) {
        const auto chosen = Choose(call.session, AskedFirst::File, extension);
        if (!chosen) return;
        const WrittenRecords records = write(chosen->points);
        OrTell(platform::WriteFile(chosen->file, records.bytes));
        TellMisfits(call.session.Mesg(),
                    {.leftOut = records.leftOut, .cutNumbers = records.cut, .zeroHeights = records.zeroHeights});
    };
}

// The menu gives the header, the format of a record, the width of a number and the file.
void ExportSdrPoints(const Call& call) {
    const QStringList& given = call.arguments;
    const std::vector<Punkt> points = call.session.The<TDlgListPkt>().ChoosePlaced();
    if (points.empty()) return;
    const SdrFormat format{given.value(0), given.value(1), given.value(2).toInt()};
    WriteInstrumentFile(
        call.session, given.value(3), [&](const Upload& u) { return SdrText(u, format); }, points);
}

const KnownRoutine kKnown[] = {
    {"ExportLeicaGsi8File", AsText(writers::Gsi8File, AskedFirst::Points, "gsi")},
    {"ExportLeicaGsi16File", AsText(writers::Gsi16File, AskedFirst::Points, "gsi")},
    {"ExportSouthPoints", AsText(writers::South, AskedFirst::Points, "txt")},
    {"ExportGeodimeterAreaFile", AsText(writers::Geodimeter, AskedFirst::Points)},
    {"ExportTabbedXY", AsText(writers::TabbedXY, AskedFirst::File)},
    {"ExportTabbedXYH", AsText(writers::TabbedXYH, AskedFirst::File)},
    {"ExportPocketIniPoints", AsText(writers::PocketIni, AskedFirst::File)},
    {"ExportZeissM5Points", AsText(writers::ZeissM5File, AskedFirst::File)},
    {"ExportDrawPoints", AsText(writers::Draw, AskedFirst::File)},
    {"ExportPointRecords35", AsRecords(WritePointRecords35, "p35")},
    {"ExportPointRecords22", AsRecords(WritePointRecords22, "xy")},
    {"ExportSdrPoints", ExportSdrPoints},
};

}  // namespace
}  // namespace fieldor
