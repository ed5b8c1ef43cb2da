#include "APPS/Fieldor/stations/RecordedStation.h"

#include <algorithm>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/stations/StationBook.h"

namespace fieldor {

Angle AngleApart(Angle a, Angle b) { return Angle::FromRadians(std::abs(MeanAzimuth(a, b).difference.Radians())); }

std::vector<const RecordedSight*> KeepCircleStill(std::vector<RecordedSight>& sights) {
    constexpr Angle kLeastTurn = Angle::FromGon(1), kHalf = Angle::FromGon(200);
    QHash<QString, Angle> first;  // the directions of references
    Angle turn;
    std::vector<const RecordedSight*> shown;
    for (RecordedSight& sight : sights) {
        sight.turn = turn;
        if (!sight.direction) continue;
        if (sight.type == StationTask::kReference && !sight.target.isEmpty()) {
            const QString nr = sight.target.toUpper();
            const Angle now = *sight.direction - first.value(nr, *sight.direction - turn);
            const Angle apart = AngleApart(turn, now);
            if (kHalf - apart <= kLeastTurn) {  // face two, which no vertical reading tells
                sight.turn = turn + kHalf;
            } else if (apart > kLeastTurn) {
                sight.turn = turn = now;
                shown.push_back(&sight);
            }
            if (!first.contains(nr)) first.insert(nr, *sight.direction - turn);
        }
        sight.direction = FullCircle(*sight.direction - sight.turn);
    }
    return shown;
}

void TellTurns(Session& session, const QStringList& turns) {
    session.Mesg().warning(
        u"Koło Hz obrócono, więc dalsze kierunki liczone są od tych nawiązań. Jeżeli go nie ruszano, popraw odczyt",
        turns);
}

RecordedStation ReadStation(const StationTask& task) {
    const TSetup setup = task.Setup();
    RecordedStation station{task.Nr(), StationHeader(task.header).Hi(), {}};
    task.ForEachRow([&] {
        const TargetReading reading = task.Reading();
        const QString target = PktNrOf(task.rows[station_book::kTarget].Text());
        const auto type = task.TypeOfRow();
        RecordedSight sight{
            .target = target,
            .type = type == StationTask::kReference && target.isEmpty() ? StationTask::kCheckPoint : type,
            .faceTwo = !reading.isHeightDifference && reading.vertical && IsFaceTwo(setup, *reading.vertical),
            .reading = reading.direction ? std::optional(AngleToRad(setup, *reading.direction)) : std::nullopt,
            .measured = reading.distance,
            .direction = GetObservedDirection(setup, reading),
            .distance = GetHorizontalDistance(setup, reading),
            .isTakenAsLevel = reading.IsTakenAsLevel()};
        const auto dh = GetObservedHeightDifference(setup, reading);
        if (dh && reading.targetHeight) sight.rise = *dh + station.Hi.value_or(0) - *reading.targetHeight;
        sight.givesHeight = sight.rise && GivesHeight(setup, reading);
        station.sights.push_back(std::move(sight));
    });
    for (const RecordedSight* sight : KeepCircleStill(station.sights))
        station.turns << QStringLiteral("%1-%2 (Hz %3)")
                             .arg(station.nr, sight->target, task.Format().FloatToStrAngle(FullCircle(sight->turn)));
    return station;
}

std::vector<RecordedStation> ReadStations(Session& session, const std::vector<std::int64_t>& ids) {
    Job& job = session.Job();
    std::vector<RecordedStation> stations;
    QStringList turns;
    for (const std::int64_t id : ids) {
        if (!job.TabSt.GoTo(id)) continue;
        const StationTask task{session, job.TabSt, job.TabObs};
        task.ForEachRow([&] { task.CheckedReading(); });
        stations.push_back(ReadStation(task));
        turns << stations.back().turns;
    }
    TellTurns(session, turns);
    return stations;
}

QStringList SightsTakenAsLevel(const RecordedStation& station, bool all) {
    QStringList named;
    for (const RecordedSight& sight : station.sights)
        if (sight.isTakenAsLevel && (all || sight.type == StationTask::kReference))
            named << station.nr + u'-' + sight.target;
    return named;
}

void TellTakenAsLevel(Session& session, QStringList targets) {
    targets.removeDuplicates();
    session.Mesg().warning(
        u"Odległości skośne bez kąta V przyjęto jako poziome. Wpisz kąt V albo zaznacz odległości poziome", targets);
}

bool IsSamePoint(const QString& a, const QString& b) { return !a.isEmpty() && a.compare(b, Qt::CaseInsensitive) == 0; }

QString FindOtherReference(const RecordedStation& station, const QString& nr) {
    for (const RecordedSight& sight : station.sights)
        if (sight.type == StationTask::kReference && !sight.target.isEmpty() && !IsSamePoint(sight.target, nr))
            return sight.target;
    return {};
}

QString FindCommonTarget(const RecordedStation& a, const RecordedStation& b) {
    for (const bool references : {true, false}) {
        const auto counts = [&](const RecordedSight& sight) {
            return !references || sight.type == StationTask::kReference;
        };
        for (const RecordedSight& sight : b.sights)
            if (counts(sight) && std::ranges::any_of(a.sights, [&](const RecordedSight& other) {
                    return counts(other) && IsSamePoint(other.target, sight.target);
                }))
                return sight.target;
    }
    return {};
}

void MeanDirection::Add(Angle direction) {
    ++fCount;
    if (fCount == 1) {
        fMean = direction;
        return;
    }
    fDifference = MeanAzimuth(fMean, direction).difference;
    fMean = FullCircle(fMean + fDifference * (1.0 / fCount));
}

namespace {

std::optional<double> Mean(const std::vector<double>& values) {
    if (values.empty()) return {};
    double sum = 0;
    for (const double v : values) sum += v;
    return sum / double(values.size());
}

double Spread(const std::vector<double>& values) {
    if (values.empty()) return 0;
    const auto [least, most] = std::ranges::minmax(values);
    return most - least;
}

std::optional<MeanSight> MeanOfType(const RecordedStation& station, const QString& nr, StationTask::RowType type) {
    constexpr int kMost = 9;
    MeanDirection direction;
    std::vector<double> distances, rises;
    std::optional<Angle> first;
    Angle turned;
    for (const RecordedSight& sight : station.sights) {
        if (sight.type != type || !sight.direction || !IsSamePoint(sight.target, nr)) continue;
        if (direction.Count() == kMost) break;
        direction.Add(*sight.direction);
        if (!first) first = sight.direction;
        turned = std::max(turned, AngleApart(*first, *sight.direction));
        if (sight.distance) distances.push_back(*sight.distance);
        if (sight.rise) rises.push_back(*sight.rise);
    }
    if (direction.Count() == 0) return {};
    return MeanSight{FullCircle(direction.Mean()), Mean(distances), Mean(rises),
                     std::max(Spread(distances), Spread(rises)), turned};
}

}  // namespace

std::optional<MeanSight> MeanObservation(const RecordedStation& station, const QString& nr) {
    const auto mean = MeanOfType(station, nr, StationTask::kReference);
    return mean ? mean : MeanOfType(station, nr, StationTask::kPicket);
}

bool IsOnePoint(const MeanSight& mean) {
    const bool isTurned =
        mean.distance ? mean.turned.Radians() * *mean.distance > kBlunder : mean.turned > kAngleBlunder;
    return !isTurned && mean.apart <= kBlunder;
}

std::optional<double> RiseOf(const RecordedStation& station, const std::optional<MeanSight>& sight) {
    return station.Hi && sight ? sight->rise : std::nullopt;
}

QString NoRise(const RecordedStation& station, const QString& nr) {
    const auto sight = MeanObservation(station, nr);
    if (sight && sight->rise && !station.Hi)
        return QStringLiteral("Stanowisko %1 nie ma wysokości instrumentu").arg(station.nr);
    return (sight ? QStringLiteral("Pomiar z punktu %1 na %2 nie ma odległości, kąta V lub wysokości celu")
                  : QStringLiteral("Brak pomiaru z punktu %1 na %2"))
        .arg(station.nr, nr);
}

}  // namespace fieldor
