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
    // Two targets must agree on a turn. One alone may have been misread, or be another point: unless it was read anew
    // after others, and lies as far away as in another series.
    const auto isReadAnew = [&](const OrientingSight& sight) {
        return std::ranges::any_of(sights, [&](const OrientingSight& other) {
            return other.target == sight.target && Between(other.orientation, sight.orientation) >= kLeastTurn &&
                   other.distance && sight.distance && std::abs(*other.distance - *sight.distance) <= kBlunder;
        });
    };
    for (size_t i = 0; i < all.size(); ++i) {
        const OrientingSight& first = all[i].front();
        const bool isAfterOthers = i == 0 || first.row - all[i - 1].back().row > 1;
        const auto isOther = [&](const OrientingSight& s) { return s.target != first.target; };
        if (std::ranges::none_of(all[i], isOther) && !(isAfterOthers && isReadAnew(first))) return {std::move(sights)};
    }
    return all;
}

AzimuthMean MeanOrientation(const SightSeries& series) {
    AzimuthMean mean{series.front().orientation, {}};
    for (const OrientingSight& sight : series) mean = MeanAzimuth(mean.mean, sight.orientation);
    return mean;
}

}  // namespace fieldor
