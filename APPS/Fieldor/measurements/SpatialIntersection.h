#pragma once
#include "APPS/Fieldor/measurements/Intersections.h"

namespace fieldor {

// What was measured at a known point. Angles are readings in the unit of the options.
struct SpatialSight {
    std::optional<PointXY> station;
    std::optional<double> height;          // of the point
    std::optional<double> toNew, toOther;  // directions to the new point and to the other known one
    std::optional<double> instrument;      // its height above the point
    std::optional<double> rise;            // to the new point
};
enum class Rise { HeightDifference, VerticalCircle };

struct SpatialPoint {
    PointXY point;
    std::optional<double> height;
    double apart = 0;  // how far the heights from both sides are
};

// A new point from the sights of two known ones. Its height is the mean of those that both sides tell; a side without
// a known height or without a measured rise tells none. Fails with a word for the user.
std::expected<SpatialPoint, QString> SpatialIntersection(const TSetup& setup, const SpatialSight& left,
                                                         const SpatialSight& right, Rise rise);

}  // namespace fieldor
