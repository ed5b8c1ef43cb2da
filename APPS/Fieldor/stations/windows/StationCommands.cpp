// What the main menu computes, writes and deletes of recorded stations.
#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/DeletedTasks.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/ChooseStationsDialog.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "APPS/Fieldor/stations/FreeStation.h"
#include "APPS/Fieldor/stations/StationBook.h"
#include "APPS/Fieldor/stations/StationTexts.h"
#include "APPS/Fieldor/stations/windows/StationWalk.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {
namespace {

using Call = KnownRoutine::Call;
namespace book = station_book;

// All stations are offered, also those that a network or a traverse has adjusted. A height that others have given
// stays.
void StoreFreeStation(const StationTask& task) {
    const auto free = ComputeFreeStationXYH(task);
    if (!free) return;
    if (!free->fits) return TellNotStored(task.session);
    platform::Table& station = task.header;
    Points& points = task.session.Points();
    const platform::Field& item = station[book::kStation];
    Punkt known;
    const bool keepsHeight = points.FindPkt(item.Text(), known) && HasHeightOfOthers(task, known);
    const double H = keepsHeight ? 0 : free->H;
    const Storing how{.heights = H != 0 ? Heights::FromPoint : Heights::KeepOld, .run = task.run};
    const Punkt point{task.Nr(), free->X, free->Y, H, PktKodOf(item.Text()), 0};
    const QString nr = points.SaveResult({&station, item.Name()}, point, how);
    station[book::kX].Set(free->X);
    station[book::kY].Set(free->Y);
    station[book::kPositionError].Set(free->mp);
    station[book::kUnitError].Set(QString::number(free->m0, 'f', 2));
    if (H != 0) station[book::kH].Set(H), station[book::kHeightError].Set(free->mH);
    if (keepsHeight) station[book::kH].Set(known.H), station[book::kHeightError].Clear();
    TakeStoredNr(station[book::kStation], nr);
    station.Post();
}

void ComputeFreeStations(const Call& call) {
    Points& points = call.session.Points();
    QStringList moved;
    const auto compute = [&](const StationTask& station) {
        Punkt before, now;
        const bool wasThere = points.FindPkt(station.Nr(), before);
        StoreFreeStation(station);
        if (!wasThere || !points.FindPkt(station.Nr(), now) || ChecksWithin(before, now, 0.001)) return;
        if ((PointsOf(call.session.Database(), station.header.Id()) - QSet{station.Nr()}).isEmpty()) return;
        moved << station.Nr();
        MarkChanged(station.header);
        station.header.Post();
    };
    WalkStations(call.session, ChooseStations(call.session),
                 {"Stanowiska swobodne", "* Obliczam współrzędne stanowiska: ", compute});
    call.session.Mesg().warning(u"Pikiety leżą jeszcze według dawnych współrzędnych stanowisk. Użyj \"Oblicz Pikiety\"",
                                moved);
}

void DeleteStations(const Call& call) {
    const TaskIds stations = ChooseStationsToDelete(call.session);
    if (RefusedAsOpen(call.session, stations)) return;
    platform::Table& station = call.session.Job().TabSt;
    QStringList numbers;
    for (const std::int64_t id : stations)
        if (station.GoTo(id)) numbers << PktNrOf(station[book::kStation].Text());
    if (!AskToLoseChosen(u"Skasować stanowiska", numbers)) return;
    platform::Database& job = call.session.Database();
    DeleteTasks(call.session, stations, [&] {
        WalkTasks(job, QStringLiteral("Usuwanie stanowisk"), stations, [&](std::int64_t id) { DeleteTask(job, id); });
    });
}

// A journal or a file that lacks some of its stations would pass for whole: a stopped one is dropped.
void PrintJournal(const Call& call) {
    const TaskIds stations = ChooseStationsToHandOver(call.session);
    if (const auto compute = KnownRoutine::Find(QStringLiteral("ComputeDueTasks"))) compute(call);  // it has points
    Report& report = call.session.Report();
    report.ReportBegin();
    report.ReportLine(QStringLiteral("Dziennik tachimetryczny"));
    if (WalkStations(call.session, stations, {"Dziennik tachimetryczny", "* Stanowisko: ", PrintTacheoJournal}))
        report.ReportEnd();
}

void Export(const Call& call, QString (*lines)(const StationTask&), const QString& end) {
    QString text;
    QStringList takenAsLevel;
    const auto write = [&](const StationTask& station) {
        text += lines(station);
        takenAsLevel << SightsTakenAsLevel(ReadStation(station), true);
    };
    if (!WalkStations(call.session, ChooseStationsToHandOver(call.session), {"Eksport stanowisk", "", write})) return;
    const auto written = platform::WriteTextFile(call.arguments.last(), text + end);
    if (!written) throw platform::DataError(written.error());
    TellTakenAsLevel(call.session, takenAsLevel);
}

const KnownRoutine kKnown[] = {
    {"ComputeFreeStations", ComputeFreeStations},
    {"DeleteStations", DeleteStations},
    {"PrintTacheoJournal", PrintJournal},
    {"ExportTacheoStaText", [](const Call& call) { Export(call, ExportTacheoStaText, {}); }},
    {"ExportTacheoGeonet",
     [](const Call& call) {
         Export(call, ExportTacheoGeonet, QStringLiteral("         0    0          0         0         0\n"));
     }},
};

}  // namespace
}  // namespace fieldor
