#include "APPS/Fieldor/stations/StationJournals.h"

#include <algorithm>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {

// The rows of one table by their cells. The station stands in its first row only.
class Rows {
public:
    explicit Rows(const RecordedStation& station) : fStation(station.nr) {}
    QStringList& Add(const RecordedSight& sight, const QStringList& cells) {
        fRows.push_back(QStringList{fRows.empty() ? fStation : QString(), sight.target} + cells);
        return fRows.back();
    }
    bool IsEmpty() const { return fRows.empty(); }
    QStringList& Last() { return fRows.back(); }
    QStringList& operator[](size_t row) { return fRows[row]; }
    size_t Count() const { return fRows.size(); }
    void Write(Report& report, const char* format, bool closes) const {
        for (const QStringList& row : fRows)
            report.ReportLineFmt(QString::fromLatin1(format), {row.begin(), row.end()},
                                 closes && &row == &fRows.back());
    }

private:
    QString fStation;
    std::vector<QStringList> fRows;
};

struct TableHead {
    const char *title, *columns;
    int width;
    const char* format;
    QString Frame() const { return u'+' + QString(width, u'-') + u'+'; }
    void Begin(Report& report) const {
        const QString names = QString::fromUtf8(columns);
        QString line = names;
        for (QChar& c : line) c = c == u'|' ? u'+' : u'-';
        report.ReportLine({});
        report.ReportLine(QString::fromUtf8(title));
        report.ReportLine(Frame());
        report.ReportLine(names);
        report.ReportLine(line);
    }
};
const TableHead kTraverseAngles = {"Dziennik pomiaru kątów poligonu",
                                   "| Nr Stanow.| Nr Punktu | Koło I   | Koło II  | Kąt      |", 56,
                                   "|%11s|%11s|%10s|%10s|%10s|"};
const TableHead kTraverseSides = {"Dziennik pomiaru boków poligonu",
                                  "| Nr Stanow.| Nr Punktu |    D pom.|   D zred.| D średnie|", 56,
                                  "|%11s|%11s|%10s|%10s|%10s|"};
const TableHead kAngles = {"Dziennik pomiaru kątów",
                           "| Nr Stanow.| Nr Punktu | Koło I   | Koło II  | Kąt      | fk     |", 65,
                           "|%11s|%11s|%10s|%10s|%10s|%8s|"};
const TableHead kSides = {"Dziennik pomiaru boków",
                          "| Nr Stanow.| Nr Punktu |    D pom.|   D zred.| D średnie|  fd    |", 65,
                          "|%11s|%11s|%10s|%10s|%10s|%8s|"};

QString AngleText(Session& session, Angle angle) { return session.Format().FloatToStrAngle(angle); }
QString AngleBetween(Session& session, const MeanDirection& from, const MeanDirection& to) {
    return AngleText(session, FullCircle(to.Mean() - from.Mean()));
}
QString DistText(Session& session, std::optional<double> d) {
    return d ? session.Format().FloatToStrDist(*d) : QString();
}

// What the circle showed, under its face.
QStringList ReadingCells(Session& session, const RecordedSight& sight) {
    const QString reading = sight.reading ? AngleText(session, *sight.reading) : QString();
    return sight.faceTwo ? QStringList{QString(), reading} : QStringList{reading, QString()};
}

// Distances that wait for their second measurement.
class Pairs {
public:
    // `again`: the first place is taken again as soon as it is free, even by a target that waits in another one.
    Pairs(int places, bool again) : fPlaces(places), fAgain(again) {}

    // The first measurement when this is the second one.
    std::optional<double> Add(const QString& target, double d) {
        Place& first = fPlaces.front();
        if (first.target.isEmpty() && (fAgain || fPlaces[1].target.isEmpty())) {
            first = {target, d};
            return {};
        }
        for (Place& place : fPlaces) {
            if (IsSamePoint(place.target, target)) return std::exchange(place, {}).d;
            if (place.target.isEmpty() && &place != &first) {
                place = {target, d};
                return {};
            }
        }
        return {};
    }

private:
    struct Place {
        QString target;
        double d = 0;
    };
    std::vector<Place> fPlaces;
    bool fAgain;
};

// --- a traverse

// The points that a station of a traverse stands between.
struct Between {
    QString behind, ahead;
};
Between NeighboursOf(const std::vector<RecordedStation>& run, size_t k, const QString& start) {
    const QString behind = k == 0 ? start : run[k - 1].nr;
    return {behind, k + 1 < run.size() ? run[k + 1].nr : FindOtherReference(run[k], behind)};
}

Rows TraverseAngles(Session& session, const RecordedStation& station, const Between& points, bool alone) {
    Rows rows(station);
    MeanDirection behind, ahead;
    size_t own = 0;  // the last row of either
    bool shown = false;
    for (const RecordedSight& sight : station.sights) {
        MeanDirection* of = IsSamePoint(sight.target, points.behind)  ? &behind
                            : IsSamePoint(sight.target, points.ahead) ? &ahead
                                                                      : nullptr;
        if (!of && !(alone && sight.type == StationTask::kReference)) continue;
        if (of && sight.direction) of->Add(*sight.direction);
        QString angle;
        // A sight that differs says nothing about the angle before the other target is read, too.
        const bool isHalf =
            of && behind.Count() != ahead.Count() && std::abs(of->LastDifference().Radians()) > kAngleBlunder.Radians();
        if (of && !isHalf && behind.Count() > 1 && ahead.Count() > 1) {
            angle = AngleBetween(session, behind, ahead);
            shown = true;
        }
        rows.Add(sight, ReadingCells(session, sight) + QStringList{angle});
        if (of) own = rows.Count() - 1;
    }
    if (!shown && behind.Count() > 0 && ahead.Count() > 0) rows[own].back() = AngleBetween(session, behind, ahead);
    return rows;
}

Rows TraverseSides(Session& session, const RecordedStation& station, const Between& points, bool alone) {
    Rows rows(station);
    Pairs pairs(2, true);
    for (const RecordedSight& sight : station.sights) {
        if (!IsSamePoint(sight.target, points.behind) && !IsSamePoint(sight.target, points.ahead) &&
            !(alone && sight.type == StationTask::kReference))
            continue;
        const auto before = sight.distance ? pairs.Add(sight.target, *sight.distance) : std::nullopt;
        rows.Add(sight, {DistText(session, sight.measured), DistText(session, sight.distance),
                         before ? DistText(session, (*before + *sight.distance) / 2) : QString()});
    }
    return rows;
}

// --- each station by itself

// The angles from the first target to each of the others.
Rows StationAngles(Session& session, const RecordedStation& station) {
    struct Target {
        QString nr;
        MeanDirection mean = {};
        size_t row = 0;  // its last one
    };
    Rows rows(station);
    std::vector<Target> targets;
    for (const RecordedSight& sight : station.sights) {
        if (sight.type != StationTask::kReference) continue;
        rows.Add(sight, ReadingCells(session, sight) + QStringList{QString(), QString()});
        if (!sight.direction) continue;
        auto target = std::ranges::find_if(targets, [&](const Target& t) { return IsSamePoint(t.nr, sight.target); });
        if (target == targets.end()) target = targets.insert(target, {sight.target});
        target->mean.Add(*sight.direction);
        target->row = rows.Count() - 1;
    }
    for (size_t i = 1; i < targets.size(); ++i) {
        const MeanDirection &first = targets[0].mean, &other = targets[i].mean;
        // One angle alone closes the station, as in the field book.
        QStringList& cells = targets.size() == 2 ? rows.Last() : rows[targets[i].row];
        cells[4] = AngleBetween(session, first, other);
        if (first.Count() > 1 && other.Count() > 1)
            cells[5] = AngleText(session, first.LastDifference() - other.LastDifference());
    }
    return rows;
}

Rows StationSides(Session& session, const RecordedStation& station) {
    Rows rows(station);
    Pairs pairs(3, false);
    for (const RecordedSight& sight : station.sights) {
        if (sight.type != StationTask::kReference || !sight.distance) continue;
        const auto before = pairs.Add(sight.target, *sight.distance);
        rows.Add(sight, {DistText(session, sight.measured), DistText(session, sight.distance),
                         before ? DistText(session, (*before + *sight.distance) / 2) : QString(),
                         before ? DistText(session, *before - *sight.distance) : QString()});
    }
    return rows;
}

// One table of all stations, closed below its last row.
void WriteTable(Session& session, const TableHead& table, std::vector<Rows> stations) {
    std::erase_if(stations, [](const Rows& rows) { return rows.IsEmpty(); });
    table.Begin(session.Report());
    for (const Rows& rows : stations) rows.Write(session.Report(), table.format, &rows == &stations.back());
    session.Report().ReportLine(table.Frame());
}

}  // namespace

void PrintTraverseAngleJournal(Session& session, const std::vector<RecordedStation>& run, const QString& start) {
    const bool alone = run.size() == 1;
    if (!alone && std::ranges::any_of(run, [](const RecordedStation& station) { return station.nr.isEmpty(); }))
        return session.Mesg().error(QStringLiteral("Pusty numer stanowiska"));
    Report& report = session.Report();
    report.ReportBegin();
    kTraverseAngles.Begin(report);
    std::vector<Rows> sides;
    for (size_t k = 0; k < run.size(); ++k) {
        const Between points = NeighboursOf(run, k, start);
        TraverseAngles(session, run[k], points, alone).Write(report, kTraverseAngles.format, true);
        report.ReportLine(kTraverseAngles.Frame());
        sides.push_back(TraverseSides(session, run[k], points, alone));
    }
    WriteTable(session, kTraverseSides, std::move(sides));
    report.ReportEnd();
}

void PrintAngleSideJournal(Session& session, const std::vector<RecordedStation>& stations) {
    std::vector<Rows> angles, sides;
    for (const RecordedStation& station : stations) {
        angles.push_back(StationAngles(session, station));
        sides.push_back(StationSides(session, station));
    }
    session.Report().ReportBegin();
    WriteTable(session, kAngles, std::move(angles));
    WriteTable(session, kSides, std::move(sides));
    session.Report().ReportEnd();
}

namespace {

// Nothing and the reason when there is no height difference between the two.
std::expected<QString, QString> HeightLine(Session& session, const RecordedStation& from, const RecordedStation& to) {
    if (from.nr.isEmpty() || to.nr.isEmpty()) return std::unexpected(QStringLiteral("Pusty numer stanowiska"));
    const auto there = MeanObservation(from, to.nr), back = MeanObservation(to, from.nr);
    const auto up = RiseOf(from, there), down = RiseOf(to, back);
    if (!up) return std::unexpected(NoRise(from, to.nr));
    const Formats& format = session.Format();
    const double dH1 = *up, dH2 = down ? -*down : dH1;
    const auto measuredBack = [&](double v) { return down ? format.FloatToStrH(v) : QString(); };
    const double L = there->distance.value_or(0), fdH = 0.15 * std::sqrt(L / 1000);
    return ReportFormat(u"| %10s| %10s| %9s| %9s| %9s| %9s| %9s| %9s|",
                        {from.nr, to.nr, format.FloatToStrH(dH1), measuredBack(dH2), measuredBack(dH1 - dH2),
                         format.FloatToStrH((dH1 + dH2) / 2), format.FloatToStrDist(L), format.FloatToStrH(fdH)});
}

}  // namespace

void PrintReferenceHeightJournal(Session& session, const std::vector<RecordedStation>& run) {
    if (run.size() < 2) return session.Mesg().error(QStringLiteral("Za mało stanowisk"));
    const QString frame = u'+' + QString(89, u'-') + u'+';
    Report& report = session.Report();
    report.ReportBegin();
    report.ReportLine({});
    report.ReportLine(QStringLiteral("Przewyższenia punktów nawiązania pomiaru tachimetrycznego"));
    report.ReportLine(frame);
    report.ReportLine(
        QStringLiteral("| Stanowisko|    Cel    |   dH1    |   dH2    |Róznica dH|Średnia dH|   L(m)   |  fdH(m)  |"));
    report.ReportLine(frame);
    QString missing;
    for (size_t k = 0; k + 1 < run.size() && missing.isEmpty(); ++k) {
        const auto line = HeightLine(session, run[k], run[k + 1]);
        if (line)
            report.ReportLine(*line, k + 2 == run.size());
        else
            missing = line.error();
    }
    report.ReportLine(u'+' + QString(92, u'-') + u'+');
    report.ReportEnd();
    if (!missing.isEmpty()) session.Mesg().error(missing);
}

}  // namespace fieldor
