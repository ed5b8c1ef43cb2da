#include "APPS/Fieldor/levelling/stations/Series.h"

#include <algorithm>
#include <functional>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/geometry/Reductions.h"

namespace fieldor {

Angle Between(Angle a, Angle b) { return Angle::FromRadians(std::abs(MeanAzimuth(a, b).difference.Radians())); }

OrientingSight SightOf(const TSetup& setup, const Punkt& station, const Punkt& target, std::int64_t row,
                       Angle direction, std::optional<double> distance) {
    const double length = GroundDistPkt(setup, station, target);
    const bool fits = distance && std::abs(*distance - length) <= kBlunder;
    return {row, target.Nr, distance, length, AzimuthPkt(station, target) - direction, fits};
}

bool HasOneTarget(const SightSeries& series) {
    return std::ranges::all_of(series, [&](const OrientingSight& s) { return s.target == series.front().target; });
}

static constexpr Angle kHalf = Angle::FromGon(200);

// Neither side needs a target of the other one: two on each lie as far away as they were measured.
static bool IsSurelyTurned(const SightSeries& before, const SightSeries& now) {
    const auto haveTwo = [](const SightSeries& series) {
        const auto one = std::ranges::find_if(series, &OrientingSight::fits);
        return std::any_of(one, series.end(), [&](const auto& s) { return s.fits && s.target != one->target; });
    };
    const Angle turn = Between(before.front().orientation, now.front().orientation);
    const bool isOtherFace = kHalf - turn < kLeastTurn;
    return turn >= kSureTurn && !isOtherFace && haveTwo(before) && haveTwo(now);
}

std::vector<SightSeries> SeriesOf(SightSeries sights) {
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
    if (std::ranges::adjacent_find(all, std::not_fn(IsSurelyTurned)) == all.end()) return all;
    // Else one of them must have been read anew, or the station just lies elsewhere. And two must agree: one alone may
    // have been misread, or be another point, unless it was read after others, as far away as before.
    const auto isReadAnew = [&](const OrientingSight& sight, bool isAlone) {
        return std::ranges::any_of(sights, [&](const OrientingSight& other) {
            const Angle turn = other.target == sight.target ? Between(other.orientation, sight.orientation) : Angle();
            if (turn < kLeastTurn) return false;
            return !isAlone || (other.distance && sight.distance && turn.Radians() * *sight.distance > kBlunder &&
                                std::abs(*other.distance - *sight.distance) <= kBlunder);
        });
    };
    for (size_t i = 0; i < all.size(); ++i) {
        const bool isAlone = HasOneTarget(all[i]);
        const bool isAfterOthers = i == 0 || all[i].front().row - all[i - 1].back().row > 1;
        const auto showsTurn = [&](const OrientingSight& sight) { return isReadAnew(sight, isAlone); };
        if ((isAlone && !isAfterOthers) || std::ranges::none_of(all[i], showsTurn)) return {std::move(sights)};
    }
    return all;
}

AzimuthMean MeanOrientation(const SightSeries& series) {
    AzimuthMean mean{series.front().orientation, {}};
    for (const OrientingSight& sight : series) mean = MeanAzimuth(mean.mean, sight.orientation);
    return mean;
}

}  // namespace fieldor
