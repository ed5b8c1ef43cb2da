#pragma once
#include <QString>
#include <optional>
#include <vector>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/core/points/Punkt.h"

// What the sights to known points tell of the horizontal circle, which may be moved while a station is measured.
namespace fieldor {

constexpr Angle kLeastTurn = Angle::FromGon(1);  // less is the instrument's error, or a target that was moved
constexpr Angle kSureTurn = Angle::FromGon(20);  // so much no wrong place of the station does, with fitting distances

Angle Between(Angle a, Angle b);  // whichever is the first

struct OrientingSight {
    std::int64_t row;  // the place among all rows of the station
    QString target;
    std::optional<double> distance;
    double length;      // the same from the known points
    Angle orientation;  // turns a direction into an azimuth
    bool fits;          // both agree
};
OrientingSight SightOf(const TSetup& setup, const Punkt& station, const Punkt& target, std::int64_t row,
                       Angle direction, std::optional<double> distance);
using SightSeries = std::vector<OrientingSight>;

// The circle was surely moved between any two of them. All sights in one: it stood still, or nobody can tell.
std::vector<SightSeries> SeriesOf(SightSeries sights);
bool HasOneTarget(const SightSeries& series);  // which may have been misread

// The last sight weighs most. The difference is that of this one from those before.
AzimuthMean MeanOrientation(const SightSeries& series);

}  // namespace fieldor
