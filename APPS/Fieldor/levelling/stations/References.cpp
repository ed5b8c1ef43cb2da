#include "APPS/Fieldor/levelling/stations/References.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/levelling/stations/FreeStation.h"
#include "APPS/Fieldor/levelling/stations/Series.h"

namespace fieldor {

bool ReferenceRules::Hold(int row, int count, const QString& item, const QString& kod, double distance) const {
    const QString nr = PktNrOf(item);
    const auto place = PktNrNum(nr);
    return (first && row == 0) || (second && row == 1) || (last && row == count - 1) ||
           (withoutDistance && distance == 0) || (code && (kod == *code || PktKodOf(item) == *code)) ||
           (range && place >= PktNrNum(range->first) && place <= PktNrNum(range->second)) ||
           (pattern && !pattern->isEmpty() && MatchPattern(nr, *pattern)) || (numbers && numbers->contains(nr));
}

bool MarkReferences(const StationTask& task, const ReferenceRules& rules) {
    platform::Table& rows = task.rows;
    const int count = rows.Count();
    int row = 0;
    bool has = false;
    task.ForEachRow([&] {
        if (!rules.Hold(row++, count, rows[u"Nr"].Text(), rows[u"Nr1"].Text(), rows[u"F2"].Number().value_or(0)))
            return;
        rows[u"Type"].Set(int(StationTask::kReference));
        rows.PostIfModified();
        has = true;
    });
    return has;
}

namespace {

struct SightsOfInstrument {
    SightSeries pickets, others;
    StationReferences places;                        // of the pickets
    std::map<QString, double> apart, apartInHeight;  // the least of each picket: it may have been read once more
    bool confirmHeight = false;                      // of the station, from a known point
};

SightsOfInstrument SightsWithoutReferences(const StationTask& task) {
    Points& points = task.session.Points();
    const TSetup& setup = task.session.Setup();
    const auto station = points.FindPlaced(task.Nr());
    const auto Hi = task.header[u"Nr4"].Text() == u"1" ? std::nullopt : task.header[u"F1"].Number();
    SightsOfInstrument sights;
    bool hasReferences = !station;
    const auto note = [](std::map<QString, double>& pickets, const QString& nr, double apart) {
        double& least = pickets.try_emplace(nr, apart).first->second;
        least = std::min(least, apart);
    };
    task.ForEachRow([&] {
        hasReferences = hasReferences || task.TypeOfRow() == StationTask::kReference;
        if (hasReferences) return;
        const TargetReading reading = task.Reading();
        const auto direction = GetObservedDirection(setup, reading);
        const auto distance = GetHorizontalDistance(setup, reading);
        const auto target = points.FindPlaced(task.rows[u"Nr"].Text());
        if (!direction || reading.IsTakenAsLevel() || !target || DistPkt(*station, *target) == 0) return;
        const auto isOfInstrument = [&](size_t part) {  // a row has it where two stations have measured it
            return points.IsOfInstrument(target->Nr, part) || points.IsPlacedBy(target->Nr, task.header.Id(), part);
        };
        const OrientingSight sight = SightOf(setup, *station, *target, 0, *direction, distance);
        const auto seen = PicketPoint(setup, {.point = *station, .Hi = Hi}, reading);
        std::optional<double> apartInHeight;
        if (seen && seen->HasHeight() && target->HasHeight()) apartInHeight = std::abs(seen->H - target->H);
        if (!isOfInstrument(kPartXY)) {
            sights.confirmHeight |= apartInHeight && *apartInHeight <= kBlunder;
            return sights.others.push_back(sight);
        }
        if (!distance) return;
        sights.pickets.push_back(sight);
        sights.places.push_back({target->X, target->Y, *distance, direction});
        note(sights.apart, target->Nr, std::abs(*distance - sight.length));
        if (apartInHeight && sight.fits && isOfInstrument(kPartH))
            note(sights.apartInHeight, target->Nr, *apartInHeight);
    });
    return hasReferences ? SightsOfInstrument() : sights;
}

// By so much most pickets lie elsewhere than they were read: in distance, and also aside when a known point orients the
// station, which may itself lie aside by `knownWithin`.
double Apart(const SightSeries& pickets, const OrientingSight* known = nullptr, double knownWithin = 0) {
    std::vector<double> apart;
    for (const OrientingSight& picket : pickets) {
        const double turn =
            known ? Between(picket.orientation, known->orientation).Radians() - knownWithin / known->length : 0;
        apart.push_back(std::hypot(*picket.distance - picket.length, std::max(turn, 0.0) * picket.length));
    }
    const auto middle = apart.begin() + (std::ssize(apart) - 1) / 2;
    std::ranges::nth_element(apart, middle);
    return *middle;
}

// Known points by which most pickets would lie elsewhere. One that agrees with them is enough.
QStringList SightsAgainstPickets(const SightsOfInstrument& sights) {
    QStringList targets;
    for (const OrientingSight& sight : sights.others) {
        const bool isAnother = sight.distance && std::abs(*sight.distance - sight.length) >= kOtherPlace;
        const bool isCircleSetSince = std::ranges::all_of(sights.pickets, [&](const OrientingSight& picket) {
            return Between(picket.orientation, sight.orientation) >= kSureTurn;
        });
        if (isAnother || isCircleSetSince) continue;
        const bool fits = sight.fits || !sight.distance;
        if (fits && Apart(sights.pickets, &sight) <= kBlunder) return {};
        if (Apart(sights.pickets, &sight, kBlunder) > kBlunder) targets << sight.target;  // a near one tells nothing
    }
    return targets;
}

// All pickets were placed from one point, but a known one confirms that the station is another.
bool WasToldAnotherPlace(const TSetup& setup, SightsOfInstrument& sights) {
    if (std::ranges::none_of(sights.others, &OrientingSight::fits)) return false;
    const auto told = ComputeStationByHelmert(setup, sights.places);
    return told && std::ranges::all_of(sights.places, [&](const StationReference& picket) {
               const double length = GroundDistPkt(setup, {{}, told->X, told->Y}, {{}, picket.X, picket.Y});
               return std::abs(length - picket.D) <= kBlunder;
           });
}

// The station's height was corrected since, or that of a prism, or a distance. Metres are an instrument's own heights,
// unless a known point confirms that of the station, or another picket.
QSet<QString> CorrectedPickets(const SightsOfInstrument& sights) {
    QSet<QString> pickets;
    for (const auto& [nr, apart] : sights.apart)
        if (apart > kBlunder && apart < kOtherPlace) pickets << nr;
    for (const auto& [nr, apart] : sights.apartInHeight)
        if (apart > kBlunder && (apart < kOtherPlace || sights.confirmHeight)) pickets << nr;
    return pickets;
}

}  // namespace

QStringList PointsAgainstInstrument(const StationTask& task) {
    SightsOfInstrument sights = SightsWithoutReferences(task);
    if (sights.pickets.empty()) return {};
    Points& points = task.session.Points();
    const double apart = Apart(sights.pickets);
    if (apart >= kOtherPlace && !WasToldAnotherPlace(task.session.Setup(), sights))
        return {};  // other pickets or another station, or a system of the instrument's own
    QStringList against;
    if (apart <= kBlunder) against = SightsAgainstPickets(sights);
    if (!against.isEmpty())  // pickets that the user has moved
        against.removeIf([left = points.WithGone()](const QString& nr) { return left.contains(nr); });
    QSet<QString> elsewhere = CorrectedPickets(sights);
    const bool isOfStation = apart > kBlunder || !elsewhere.isEmpty();
    if (apart > kBlunder || !against.isEmpty())
        for (const OrientingSight& picket : sights.pickets) elsewhere << picket.target;
    if (isOfStation) against << task.Nr();
    if (points.Use) points.Use->changed += elsewhere;
    return against;
}

}  // namespace fieldor
