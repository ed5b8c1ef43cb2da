#include "APPS/Fieldor/levelling/stations/Series.h"

#include <algorithm>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"

namespace fieldor {

Angle Between(Angle a, Angle b) { return Angle::FromRadians(std::abs(MeanAzimuth(a, b).difference.Radians())); }

std::vector<SightSeries> SeriesOf(SightSeries sights) {
    constexpr Angle kHalf = Angle::FromGon(200);
    const auto areOpposite = [&](const OrientingSight& a, const OrientingSight& b) {
        return kHalf - Between(a.orientation, b.orientation) <= kAngleBlunder;
    };
    std::vector<SightSeries> all;
    for (OrientingSight& sight : sights) {
        // Both faces, without V to tell them: the first sight of the series was made in face one.
        const auto isOtherFace = [&](const OrientingSight& s) {
            return s.target == sight.target && areOpposite(s, sight);
        };
        if (!all.empty() && areOpposite(all.back().front(), sight) && std::ranges::any_of(sights, isOtherFace))
            sight.orientation = sight.orientation + kHalf;
        if (all.empty() || Between(all.back().front().orientation, sight.orientation) >= kLeastTurn) all.emplace_back();
        all.back().push_back(sight);
    }
    // Two targets must agree on a turn. One alone may have been misread, or be another point: unless it lies as far
    // away as in another series.
    const auto isSure = [&](const SightSeries& series) {
        const OrientingSight& first = series.front();
        const auto isReadAgain = [&](const OrientingSight& other) {
            return other.target == first.target && Between(other.orientation, first.orientation) >= kLeastTurn &&
                   other.distance && first.distance && std::abs(*other.distance - *first.distance) <= kBlunder;
        };
        return std::ranges::any_of(series, [&](const OrientingSight& s) { return s.target != first.target; }) ||
               std::ranges::any_of(sights, isReadAgain);
    };
    if (!std::ranges::all_of(all, isSure)) return {std::move(sights)};
    return all;
}

AzimuthMean MeanOrientation(const SightSeries& series) {
    AzimuthMean mean{series.front().orientation, {}};
    for (const OrientingSight& sight : series) mean = MeanAzimuth(mean.mean, sight.orientation);
    return mean;
}

}  // namespace fieldor
