#include "APPS/Fieldor/stations/StationRun.h"

#include <algorithm>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

using platform::Value;

Value ToValue(std::optional<double> v) { return v ? Value(*v) : Value(); }
QString NoSight(const QString& from, const QString& to) {
    return QStringLiteral("Brak pomiaru z punktu %1 na %2").arg(from, to);
}
const QString kNoNumber = QStringLiteral("Pusty numer stanowiska");

// As if one had aimed at the height of the instrument.
void AddSight(const TSetup& setup, RowContents& row, const MeanSight& sight, const char* vertical, const char* slope) {
    const double v = VerticalReadingTo(setup, *sight.rise, *sight.distance);
    row[QString::fromLatin1(vertical)] = v;
    row[QString::fromLatin1(slope)] = SlopeDistance(setup, {.vertical = v}, *sight.distance);
}

// Only with a height, which needs a distance too.
std::optional<MeanSight> HeightSight(const RecordedStation& from, const QString& to) {
    const auto sight = MeanObservation(from, to);
    return sight && sight->rise && sight->distance ? sight : std::nullopt;
}

void Compare(RunTask& task, const QString& from, const QString& to, double apart) {
    if (std::abs(apart) > kBlunder)
        task.doubts << QStringLiteral("%1-%2 (%3 m)").arg(from, to, platform::FixedNumber(std::abs(apart), 3));
}

}  // namespace

RunTask TraverseOf(const TSetup& setup, const std::vector<RecordedStation>& run, const QString& start) {
    const QString kAngle = QStringLiteral("F1"), kSide = QStringLiteral("F2"), kRise = QStringLiteral("F4");
    RunTask task{start, {}, {}, {}};
    std::optional<double> side;  // of the row before, measured forward
    for (size_t k = 0; k < run.size(); ++k) {
        const RecordedStation& station = run[k];
        const bool last = k + 1 == run.size();
        const QString behind = k == 0 ? start : run[k - 1].nr;
        const QString ahead = last ? FindOtherReference(station, behind) : run[k + 1].nr;
        const auto stop = [&](const QString& missing) {
            task.missing = missing;
            return task;
        };
        if (station.nr.isEmpty() || behind.isEmpty() || (!last && ahead.isEmpty())) return stop(kNoNumber);
        const auto back = MeanObservation(station, behind), forward = MeanObservation(station, ahead);
        if (!back && !last) return stop(NoSight(station.nr, behind));
        if (!forward && !last) return stop(NoSight(station.nr, ahead));

        for (const auto& [to, sight] : {std::pair(behind, back), {ahead, forward}}) {
            if (!sight) continue;
            Compare(task, station.nr, to, sight->apart);
            const auto isSlope = [&](const RecordedSight& read) {
                return read.isTakenAsLevel && IsSamePoint(read.target, to);
            };
            const bool isSide = to == behind ? k > 0 : !last;
            if (isSide && std::ranges::any_of(station.sights, isSlope)) task.takenAsLevel << station.nr + u'-' + to;
            if (back && forward && sight->turned > kAngleBlunder)
                task.doubts << QStringLiteral("%1-%2 (Hz %3)")
                                   .arg(station.nr, to, platform::FixedNumber(RadToAngle(setup, sight->turned), 4));
        }
        if (k > 0 && back && back->distance) {
            if (side) Compare(task, behind, station.nr, *side - *back->distance);
            task.rows.back()[kSide] = side ? (*side + *back->distance) / 2 : *back->distance;
        }
        RowContents& row = task.rows.emplace_back();
        row[QStringLiteral("Nr")] = station.nr;
        if (back && forward) {
            row[kAngle] = RadToAngle(setup, FullCircle(forward->direction - back->direction));
            if (last) task.end = ahead;
        }
        if (last) break;
        side = forward->distance;
        row[kSide] = ToValue(side);
        row[kRise] = ToValue(RiseOf(station, forward));
    }
    return task;
}

RunTask TrigLineOf(const TSetup& setup, const std::vector<RecordedStation>& run) {
    RunTask task{run.front().nr, {}, {}, {}};
    for (size_t k = 0; k + 1 < run.size(); ++k) {
        const RecordedStation &from = run[k], &to = run[k + 1];
        const auto there = HeightSight(from, to.nr), back = HeightSight(to, from.nr);
        if (from.nr.isEmpty() || to.nr.isEmpty())
            task.missing = kNoNumber;
        else if (!RiseOf(from, there))
            task.missing = NoRise(from, to.nr);
        if (!task.missing.isEmpty()) return task;
        Compare(task, from.nr, to.nr, there->apart);
        if (back) Compare(task, to.nr, from.nr, back->apart);
        RowContents row{
            {QStringLiteral("Nr1"), to.nr}, {QStringLiteral("F3"), *from.Hi}, {QStringLiteral("F5"), *from.Hi}};
        AddSight(setup, row, *there, "F1", "F2");
        if (const auto rise = RiseOf(to, back)) {
            row[QStringLiteral("F6")] = -*rise;
            task.bothWays = true;
        }
        task.rows.push_back(std::move(row));
    }
    task.end = run.back().nr;
    return task;
}

RunTask TrigLineFromMiddle(const TSetup& setup, const std::vector<RecordedStation>& run) {
    RunTask task;
    QString behind;
    for (size_t k = 0; k < run.size(); ++k) {
        const RecordedStation& station = run[k];
        const bool last = k + 1 == run.size();
        const QString ahead = last ? FindOtherReference(station, behind) : FindCommonTarget(station, run[k + 1]);
        if (ahead.isEmpty() && !last)
            task.missing = QStringLiteral("Brak wspólnego pomiaru ze stanowisk %1 i %2").arg(station.nr, run[k + 1].nr);
        if (!task.missing.isEmpty()) return task;
        if (k == 0) task.start = behind = FindOtherReference(station, ahead);

        const auto back = HeightSight(station, behind), forward = HeightSight(station, ahead);
        if (station.nr.isEmpty())
            task.missing = kNoNumber;
        else if (!back || !forward)
            task.missing = NoRise(station, back ? ahead : behind);
        if (!task.missing.isEmpty()) return task;
        Compare(task, station.nr, behind, back->apart);
        Compare(task, station.nr, ahead, forward->apart);
        RowContents row{{QStringLiteral("Nr1"), ahead}};
        for (const char* height : {"F3", "F5", "Y"}) row[QString::fromLatin1(height)] = station.Hi.value_or(0);
        AddSight(setup, row, *back, "F1", "F2");
        AddSight(setup, row, *forward, "F6", "X");
        task.rows.push_back(std::move(row));
        behind = ahead;
    }
    task.end = behind;
    return task;
}

}  // namespace fieldor
