#include "APPS/Fieldor/levelling/stations/RecordedStation.h"

#include <algorithm>
#include <unordered_map>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/levelling/stations/FreeStation.h"
#include "APPS/Fieldor/levelling/stations/Series.h"

namespace fieldor {

void KeepCircleStill(std::vector<RecordedSight>& sights) {
    constexpr Angle kHalf = Angle::FromGon(200);
    std::unordered_map<QString, size_t> firstOf;  // the first sight of each target
    Angle turn;                                   // of the circle since the first sight
    size_t turnedAt = 0;                          // the sight that showed it
    size_t before = 0;                            // the last one with a direction
    bool confirmed = true;
    std::vector<RecordedSight> still = sights;
    const auto isReadAgain = [&](size_t i) {
        return std::any_of(sights.begin() + i + 1, sights.end(),
                           [&](const RecordedSight& later) { return IsSamePoint(later.target, sights[i].target); });
    };
    for (size_t i = 0; i < still.size(); ++i) {
        RecordedSight& sight = still[i];
        if (!sight.direction) continue;
        const QString nr = sight.target.toUpper();
        const size_t earlier = nr.isEmpty() ? i : firstOf.try_emplace(nr, i).first->second;
        const RecordedSight& first = still[earlier];
        // Pickets at other distances are other points with that number.
        if (earlier < i && (sight.type != StationTask::kPicket || !sight.distance || !first.distance ||
                            std::abs(*sight.distance - *first.distance) <= kBlunder)) {
            const auto changed = [&] { return Between(turn, *sight.direction - *first.direction); };
            if (kHalf - changed() <= kAngleBlunder)  // face two, read without V
                sight.direction = sights[i].direction = FullCircle(*sight.direction - kHalf);
            if (changed() > kAngleBlunder) {
                // What was read just before must be read again, or nobody knows on which side of the turn it stands.
                if (!confirmed || changed() < kLeastTurn || !isReadAgain(before)) return;
                turn = *sight.direction - *first.direction;
                turnedAt = i;
                confirmed = false;
            } else if (earlier < turnedAt && !IsSamePoint(nr, sights[turnedAt].target)) {
                confirmed = true;
            }
        }
        sight.direction = FullCircle(*sight.direction - turn);
        before = i;
    }
    if (confirmed) sights = std::move(still);
}

RecordedStation ReadStation(const StationTask& task) {
    const OwnSetup own(task.session.Setup(), task.header);
    const TSetup& setup = task.session.Setup();
    RecordedStation station{task.Nr(), task.header[u"F1"].Number(), {}};
    task.ForEachRow([&] {
        const TargetReading reading = task.Reading();
        const QString target = PktNrOf(task.rows[u"Nr"].Text());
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
        station.sights.push_back(std::move(sight));
    });
    KeepCircleStill(station.sights);
    KeepCircleStill(task, station.sights);
    return station;
}

std::vector<RecordedStation> ReadStations(Session& session, const std::vector<std::int64_t>& ids) {
    Job& job = session.Job();
    std::vector<RecordedStation> stations;
    for (const std::int64_t id : ids) {
        if (!job.TabSt.GoTo(id)) continue;
        const StationTask task{session, job.TabSt, job.TabObs};
        task.ForEachRow([&] { task.CheckedReading(); });
        stations.push_back(ReadStation(task));
    }
    return stations;
}

static QStringList NameSights(const RecordedStation& station, bool all, bool (*which)(const RecordedSight& sight)) {
    QStringList named;
    for (const RecordedSight& sight : station.sights)
        if (which(sight) && (all || sight.type == StationTask::kReference)) named << station.nr + u'-' + sight.target;
    return named;
}

QStringList DoubtfulSights(const RecordedStation& station, bool all) {
    return NameSights(station, all, [](const RecordedSight& sight) { return sight.doubt > Angle(); });
}

QStringList SightsTakenAsLevel(const RecordedStation& station, bool all) {
    return NameSights(station, all, [](const RecordedSight& sight) { return sight.isTakenAsLevel; });
}

void TellDoubtful(Session& session, const QStringList& sights) {
    session.Mesg().warning(u"Sprawdź kierunki, bo koło mogło się obrócić już przed nimi", sights);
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
        turned = std::max({turned, sight.isPlaceInDoubt ? Angle() : sight.doubt, Between(*first, *sight.direction)});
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
