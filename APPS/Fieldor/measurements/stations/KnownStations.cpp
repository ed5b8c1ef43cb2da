// What the main menu computes, writes and deletes of recorded stations.
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <ranges>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/DeletedTasks.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/TaskWalk.h"
#include "APPS/Fieldor/core/tasks/windows/DlgWyborSt.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "APPS/Fieldor/levelling/stations/FreeStation.h"
#include "APPS/Fieldor/levelling/stations/StationTexts.h"
#include "APPS/Fieldor/measurements/stations/Parts.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {
namespace {

using Call = KnownRoutine::Call;

struct StationWalk {
    const char* title;
    const char* message;  // before each station, followed by its number; may be empty
    std::function<void(const StationTask&)> work;
};

// False: the user has stopped it.
bool Walk(Session& session, const TaskIds& stations, const StationWalk& walk) {
    Job& job = session.Job();
    const MessageMode collecting(session.Mesg(), TMsgType::mtWsad);
    DeletedResults deleted(session, stations);
    session.Points().LeftAlone.clear();
    const bool isWhole = WalkTasks(job.Database(), QString::fromUtf8(walk.title), stations, [&](std::int64_t id) {
        if (!job.TabSt.GoTo(id)) return;
        if (*walk.message) {
            session.Mesg().msg(QString::fromUtf8(walk.message) + job.TabSt[u"N1"].Text());
            const QString readings = OtherReadings(job.TabSt, session.Setup());
            if (!readings.isEmpty()) session.Mesg().msg(readings + QStringLiteral(" (inaczej niż w opcjach)"));
        }
        const OwnSetup own(session.Setup(), job.TabSt);
        walk.work({session, job.TabSt, job.TabObs});
    });
    TellWhatBecameOfPoints(session);
    TellLeftOfInstruments(session);
    deleted.TellWhichAreBack();
    return isWhole;
}

bool StoodThereLater(const StationTask& station, const QString& nr) {
    platform::Query later(station.session.Database(),
                          "select 1 from MASTER where Type = 'STN' and N1 = :nr and ID > :station");
    later.Bind("nr", nr).Bind("station", station.header.Id()).Open();
    return !later.Eof();
}

// All references agree on it, apart from those that have their height from this station. So may any point where the
// instrument stood later, with coordinates that it had computed: if it confirms the height, that proves nothing.
bool HasWrongHeight(const StationTask& station) {
    std::map<QString, double> heights;  // by references
    for (const ReferenceDeviation& deviation : ReferenceDeviations(station))
        if (deviation.height && !station.session.Points().IsPlacedBy(deviation.point.Nr, station.header.Id(), kPartH))
            heights[deviation.point.Nr] = *deviation.height;
    const auto confirms = [](const auto& reference) { return std::abs(reference.second) <= kBlunder; };
    if (std::ranges::all_of(heights, confirms) || station.header[u"Nr4"].Text() == u"1") return false;
    std::erase_if(heights, [&](const auto& reference) {
        return confirms(reference) && StoodThereLater(station, reference.first);
    });
    const auto [lowest, highest] = std::ranges::minmax(heights | std::views::values);
    return lowest > kBlunder || highest < -kBlunder;
}

// Perhaps of a target that was typed under the number of another one. A single reference contradicts no other.
QStringList MisplacedReferences(const StationTask& station, const std::vector<ReferenceDeviation>& deviations) {
    QStringList references;
    for (const ReferenceDeviation& deviation : deviations)
        if (deviation.distance && std::abs(*deviation.distance) > kBlunder)
            references << QStringLiteral("%1 ze stanowiska %2 (%3 m)")
                              .arg(deviation.point.Nr, station.Nr(),
                                   station.session.Format().FloatToStrDist(*deviation.distance));
    references.removeDuplicates();  // of both faces
    return references;
}

// What was found at a station while its pickets were computed.
struct CheckedStation {
    QString nr;
    StationDue due;
    QStringList references;  // that others have placed
    bool isTurned, isRaised;
    QStringList misplaced;

    bool IsDoubtful() const { return isTurned || isRaised || !misplaced.isEmpty(); }
    bool RestsOn(const QSet<QString>& points) const {
        return std::ranges::any_of(references, [&](const QString& nr) { return points.contains(nr); });
    }
};

// A free station stays where it was computed, and its pickets with it.
CheckedStation ComputePickets(const StationTask& station) {
    Session& session = station.session;
    if (const QString why = WhyStartsAreApart(session, station.header.Id()); !why.isEmpty()) {
        session.Mesg().warning(why);
        return {.nr = station.Nr(), .due = {{station.Nr()}, why}, .isTurned = true};
    }
    if (HasSetup(station.header)) KeepSetup(station.header, session.Setup(), OwnSetup::Reductions | OwnSetup::Rounding);
    station.header.PostIfModified();
    const auto oriented = ComputePicketCoordinates(station, StationTask::kPicket, false);
    if (!StateOf(station.header, kMadePoints).isValid()) {  // of an older version: its rows know their points by now
        SetStateOf(station.header, kMadePoints, QVariantMap());
        station.header.PostIfModified();
    }
    const StationDue due = WhatIsDueOf(station);
    if (!due.advice.isEmpty()) session.Mesg().warning(due.advice);
    std::vector<ReferenceDeviation> deviations = ReferenceDeviations(station);
    std::erase_if(deviations, [&](const ReferenceDeviation& d) { return due.moving.contains(d.point.Nr); });
    QStringList references;
    for (const ReferenceDeviation& deviation : deviations)
        if (!session.Points().IsPlacedBy(deviation.point.Nr, station.header.Id())) references << deviation.point.Nr;
    return {.nr = station.Nr(),
            .due = due,
            .references = references,
            .isTurned = oriented && !oriented->apart.isEmpty(),
            .isRaised = HasWrongHeight(station),
            .misplaced = MisplacedReferences(station, deviations)};
}

// They are yet to be placed anew, or rest on such ones. A station may have been read before the one that places it.
QSet<QString> MovingStations(const std::vector<CheckedStation>& checked) {
    QSet<QString> moving;
    for (const CheckedStation& station : checked) moving += QSet(station.due.moving.begin(), station.due.moving.end());
    for (qsizetype before = -1; before < moving.size();) {
        before = moving.size();
        for (const CheckedStation& station : checked)
            if (station.RestsOn(moving)) moving << station.nr;
    }
    return moving;
}

// The user had given pickets other numbers before their station was deleted, and the instrument's file, read once more,
// has brought the former ones back.
void TellPicketsLeftUnderOtherNumbers(Session& session) {
    platform::Database& job = session.Database();
    if (!HasTable(job, u"LAYERS")) return;
    const auto placeOf = [](const platform::Query& point) {  // the same readings lead there to the millimetre
        const auto rounded = [&](QStringView column) { return std::llround(point.Number(column).value_or(0) * 100); };
        return std::array{rounded(u"X"), rounded(u"Y"), rounded(u"H")};
    };
    std::multimap<std::array<long long, 3>, QString> left;
    platform::Query ofDeleted(job,
                              "select Nr, X, Y, H from POINTS where X <> 0 and "
                              "rowid in (select Point from LAYERS where Emptied = :left)");
    for (ofDeleted.Bind("left", PointNotes::kLeft).Open(); !ofDeleted.Eof(); ofDeleted.Next())
        left.emplace(placeOf(ofDeleted), ofDeleted.Text(u"Nr"));
    if (left.empty()) return;
    Points& points = session.Points();
    QStringList repeated;
    platform::Query all(job, "select Nr, X, Y, H from POINTS order by NrNum, Nr");
    for (all.Open(); !all.Eof(); all.Next()) {
        const QString nr = all.Text(u"Nr");
        const auto [first, last] = left.equal_range(placeOf(all));
        for (const auto& [place, other] : std::ranges::subrange(first, last))
            if (other != nr && points.HasNoTask(other) && points.IsSighted(nr)) repeated << nr + u'=' + other;
    }
    session.Mesg().warning(
        u"Pikiety leżą w bazie także pod numerami, które miały przed skasowaniem pomiarów. Zmień im numery w pomiarach "
        u"na tamte albo usuń zbędne punkty",
        repeated);
}

// Nobody is asked about the deviations here, and those of one station are easily overlooked among many. Where stations
// are yet to move, they may agree by then.
void ComputePicketsOfStations(const Call& call) {
    std::vector<CheckedStation> checked;
    const auto compute = [&](const StationTask& station) { checked.push_back(ComputePickets(station)); };
    Walk(call.session, ChooseStationsOfPickets(call.session),
         {"Obliczanie pikiet", "* Obliczam pikiety pomierzone ze stanowiska: ", compute});

    const QSet<QString> moving = MovingStations(checked);
    QStringList due, turned, raised, misplaced;
    bool isDueFirst = false;
    for (const CheckedStation& station : checked) {
        if (!station.due.moving.isEmpty()) due << station.due.advice;
        if (moving.contains(station.nr)) {
            isDueFirst |= station.IsDoubtful();
            continue;
        }
        if (station.isTurned) turned << station.nr;
        if (station.isRaised) raised << station.nr;
        misplaced << station.misplaced;
    }
    QStringList told;
    const auto tell = [&](QStringView what, const QStringList& which) {
        if (!which.isEmpty()) told << NamePoints(what, which);
    };
    tell(u"Pikiety mogą być obrócone, bo nawiązania się nie zgadzają. Sprawdź stanowiska", turned);
    tell(u"Odległość do nawiązań różni się od obliczonej ze współrzędnych. Sprawdź ich numery, współrzędne i pomiar",
         misplaced);
    tell(u"Pikiety mogą mieć fałszywe H, bo z nawiązań wynika inna wysokość stanowisk", raised);
    const bool areSighted =
        std::ranges::any_of(raised, [&](const QString& nr) { return call.session.Points().IsSighted(nr); });
    if (!raised.isEmpty())
        told << QStringLiteral("Sprawdź wysokości instrumentu, celu, nawiązań i stanowisk%1\"Oblicz Pikiety\"")
                    .arg(areSighted ? u", także tam, skąd je wyznaczono. Potem użyj \"Oblicz Stanowiska\" i "
                                    : u". Potem użyj ponownie ");
    if (told.isEmpty() && isDueFirst) {
        due.removeDuplicates();
        constexpr int kMostTold = 5;  // the log has all
        told = due.mid(0, kMostTold);
        if (due.size() > kMostTold) told << QStringLiteral("... (razem %1)").arg(due.size());
    }
    if (!told.isEmpty()) call.session.Mesg().warning(told.join(u'\n'));
    TellPicketsLeftUnderOtherNumbers(call.session);
}

void ComputeReferences(const StationTask& station) {
    ComputePicketCoordinates(station, StationTask::kReference, false);
}

// What measures a place too would be no level.
bool HasLevelledHeight(Session& session, const Punkt& point) {
    return point.HasHeight() &&
           (!session.Points().IsPlaced(point) || !PointGivers(session.Database()).HasHeightOfPlace(point));
}

// Nobody sees a wrong place here, and all stations are offered, also those that a network or a traverse has adjusted:
// these take at most a height. Who wants it all the same stores it in the window of the station.
void StoreFreeStation(const StationTask& task) {
    const auto free = ComputeFreeStationXYH(task);
    if (!free) return;
    if (!free->fits) return TellNotStored(task.session);
    platform::Table& station = task.header;
    const QString item = station[u"N1"].Text();
    Punkt known;
    const bool isLevelled = task.session.Setup().kolizja != 2 && task.session.Points().FindPkt(item, known) &&
                            HasLevelledHeight(task.session, known);
    const double H = isLevelled ? 0 : free->H;
    const auto rule =
        RuleForStation(task.session, isLevelled && !task.session.Points().IsPlaced(known) && LeadsTo(task, known));
    Punkt point{PktNrOf(item), free->X, free->Y, H, PktKodOf(item), 0};
    Heights heights = H != 0 ? Heights::FromPoint : Heights::KeepOld;
    std::optional<QScopedValueRollback<int>> ofAdjusted;
    if (task.session.Points().IsAdjusted(point.Nr) && task.session.Points().FindPkt(point.Nr, known)) {
        const bool takesHeight = H != 0 && !known.HasHeight();
        if (takesHeight) point.X = known.X, point.Y = known.Y, heights = Heights::Alone;
        ofAdjusted.emplace(task.session.Setup().kolizja, takesHeight ? kOverwrite : kKeepOld);
    }
    const QString nr = task.session.Points().SaveResult({&station, QStringLiteral("N1")}, point, heights);
    station.Edit();
    station[u"X1"].Set(free->X);
    station[u"Y1"].Set(free->Y);
    station[u"F2"].Set(free->mp);
    station[u"Nr5"].Set(QString::number(free->m0, 'f', 2));
    if (H != 0) station[u"H1"].Set(H), station[u"F3"].Set(free->mH);
    if (isLevelled) station[u"H1"].Set(known.H), station[u"F3"].Clear();  // the references have no part in it
    TakeStoredNr(station[u"N1"], nr);
    station.Post();
}

// Their pickets have a command of their own, and so have the stations that they place.
void ComputeFreeStations(const Call& call) {
    QStringList moved;
    bool placeOthers = false;
    const auto compute = [&](const StationTask& station) {
        Points& points = call.session.Points();
        const QSet<QString> others = PointsOf(call.session.Database(), station.header.Id()) - QSet{station.Nr()};
        Punkt before, now;
        const bool wasThere = points.FindPkt(station.Nr(), before);
        StoreFreeStation(station);
        const auto isUnmoved = [&](const PointPart& part) {
            return !part.IsIn(before) || part.Agree(before, now, 0.001);
        };
        if (!wasThere || others.isEmpty() || !points.FindPkt(station.Nr(), now) ||
            std::ranges::all_of(kPointParts, isUnmoved))
            return;
        moved << station.Nr();
        placeOthers |= !MovedReferences(station).isEmpty();
    };
    Walk(call.session, ChooseStations(call.session),
         {"Stanowiska swobodne", "* Obliczam współrzędne stanowiska: ", compute});
    call.session.Mesg().warning(
        QStringLiteral("Pikiety leżą jeszcze według dawnych współrzędnych stanowisk. Użyj %1\"Oblicz Pikiety\"")
            .arg(placeOthers ? u"\"Oblicz Stanowiska\" i " : u""),
        moved);
}

void DeleteStations(const Call& call) {
    const TaskIds stations = ChooseStationsToDelete(call.session);
    if (RefusedAsOpen(call.session, stations)) return;
    platform::Table& station = call.session.Job().TabSt;
    QStringList numbers;
    for (const std::int64_t id : stations)
        if (station.GoTo(id)) numbers << PktNrOf(station[u"N1"].Text());
    if (!AskToLoseChosen(u"Skasować stanowiska", numbers)) return;
    platform::Database& job = call.session.Database();
    DeleteTasks(call.session, stations, [&] {
        WalkTasks(job, QStringLiteral("Usuwanie stanowisk"), stations, [&](std::int64_t id) { DeleteTask(job, id); });
    });
}

// A journal or a file that lacks some of its stations would pass for whole: a stopped one is dropped.
void PrintJournal(const Call& call) {
    const TaskIds stations = ChooseStationsToHandOver(call.session);
    Report& report = call.session.Report();
    report.ReportBegin();
    report.ReportLine(QStringLiteral("Dziennik tachimetryczny"));
    if (Walk(call.session, stations, {"Dziennik tachimetryczny", "* Stanowisko: ", PrintTacheoJournal}))
        report.ReportEnd();
    TellCorrectedResults(call.session, stations);
}

void Export(const Call& call, QString (*lines)(const StationTask&), const QString& end) {
    QString text;
    QStringList takenAsLevel;
    const auto write = [&](const StationTask& station) {
        text += lines(station);
        takenAsLevel << SightsTakenAsLevel(ReadStation(station), true);
    };
    if (!Walk(call.session, ChooseStationsToHandOver(call.session), {"Eksport stanowisk", "", write})) return;
    const auto written = platform::WriteTextFile(call.arguments.last(), text + end);
    if (!written) throw platform::DataError(written.error());
    TellTakenAsLevel(call.session, takenAsLevel);
}

const KnownRoutine kKnown[] = {
    {"ComputePickets", ComputePicketsOfStations},
    {"ComputeStations",
     [](const Call& call) {
         Walk(call.session, AllTasks(call.session.Database(), u"STN"),
              {"Obliczanie stanowisk", "* Obliczam punkty pomierzone ze stanowiska: ", ComputeReferences});
     }},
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
