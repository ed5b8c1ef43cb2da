#include "APPS/Fieldor/exchange/recorder/InstrumentResults.h"

#include <QSet>
#include <cmath>

#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {

// Whoever types what a screen shows may round it.
bool IsSameHeight(double a, double b) { return std::abs(a - b) < 0.001; }

std::optional<double> KnownHeight(Points& points, const QString& nr) {
    Punkt known;
    return points.FindPkt(nr, known) && known.HasHeight() ? std::optional(known.H) : std::nullopt;
}

// Whether the line is closed on a height that was computed, from a total station say, is for the user to decide.
std::optional<double> EndHeight(Points& points, const Benchmarks& benchmarks, const ImportedLevelLine& line) {
    if (line.endHeight || !line.startHeight) return line.endHeight;
    if (line.end == line.start) return line.startHeight;
    if (benchmarks.contains(line.end)) return benchmarks[line.end];
    return points.IsComputed(line.end, kPartH) ? std::nullopt : KnownHeight(points, line.end);
}

void LeaveToTask(Points& points, const Punkt& computed) {
    Share share{computed};
    share.isGone = true;
    points.LeavePlaceOf(share);
}

// Tells coordinates that an instrument has computed: they came with the reading of their point, or behind it. Behind
// the reading of a reference or of a later station they may have been typed.
class Readings {
public:
    explicit Readings(const std::vector<ImportedStation>& stations) {
        for (const ImportedStation& station : stations) {
            fStations << station.nr;
            for (const ImportedSight& s : station.sights) {
                if (s.isReference) fReferences << s.nr;
                if (s.line <= 0 || s.reading.distance.value_or(0) <= 0) continue;
                fLines << s.line;
                if (!fFirst.contains(s.nr)) fFirst[s.nr] = s.line;
            }
        }
    }
    bool HaveGiven(const PointLine& point) const {
        const QString& nr = point.point.Nr;
        const auto first = fFirst.constFind(nr);
        if (first == fFirst.cend() || *first > point.line || fReferences.contains(nr)) return false;
        return !fStations.contains(nr) || fLines.contains(point.line);
    }

private:
    QHash<QString, int> fFirst;  // lines
    QSet<int> fLines;
    QSet<QString> fStations, fReferences;
};

}  // namespace

// As somebody has told them to the level, or else, where a line starts, as the job has them. To points that it has
// measured, the level has carried heights itself, also where a later line starts.
Benchmarks FindBenchmarks(Points& points, FieldImport& book) {
    Benchmarks benchmarks, first;
    for (const auto& [nr, H] : book.heights)
        if (!first.contains(nr)) first[nr] = H;
    QSet<QString> measured;
    for (ImportedLevelLine& line : book.levelLines) {
        const bool isMeasured = measured.contains(line.start);
        if (!line.startHeight && !isMeasured) line.startHeight = KnownHeight(points, line.start);
        const double H = line.startHeight.value_or(0);
        const bool isCarried = isMeasured && IsSameHeight(first.value(line.start), H);
        if (H != 0 && !isCarried && !benchmarks.contains(line.start)) benchmarks[line.start] = H;
        for (const StaffReading& row : line.readings) measured << row.nr;
    }
    for (const auto& [nr, H] : book.heights)
        if (!measured.contains(nr)) benchmarks[nr] = H;
    for (ImportedLevelLine& line : book.levelLines) line.endHeight = EndHeight(points, benchmarks, line);
    return benchmarks;
}

void StoreHeights(Points& points, const FieldImport& book, const Benchmarks& benchmarks) {
    for (const auto& [nr, H] : book.heights) {
        const bool isBenchmark = benchmarks.contains(nr);
        if (isBenchmark && benchmarks[nr] != H) continue;
        if (const auto known = KnownHeight(points, nr); known && (!isBenchmark || IsSameHeight(*known, H))) continue;
        points.SavePktH(nr, H);
        if (!isBenchmark) LeaveToTask(points, {.Nr = nr, .H = H});
    }
}

QStringList TakeComputedPoints(Session& session, FieldImport& book) {
    Points& points = session.Points();
    const bool staysWithTasks = session.Setup().kolizja != 4 && !book.isReadForPoints;
    const Readings readings(book.stations);
    QSet<QString> seen;
    QStringList computed;
    std::erase_if(book.points, [&](const PointLine& line) {
        const QString& nr = line.point.Nr;
        const bool isFirst = !seen.contains(nr);
        seen << nr;
        if (!readings.HaveGiven(line)) return false;
        if (Punkt known; points.FindPkt(nr, known)) return staysWithTasks && points.IsComputed(nr, kPartXY);
        if (isFirst) computed << nr;
        return false;
    });
    return computed;
}

void LeaveToTasks(Points& points, const QStringList& computed) {
    for (const QString& nr : computed)
        if (Punkt point; points.FindPkt(nr, point)) LeaveToTask(points, point);
}

}  // namespace fieldor
