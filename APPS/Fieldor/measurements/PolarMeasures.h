#pragma once
#include "APPS/Fieldor/core/geometry/Reductions.h"

namespace fieldor {

// A station whose circle reads `reading` towards the reference.
struct OrientedStation {
    Punkt station, reference;
    Angle reading;
    double instrumentHeight = 0;  // 0: points are sighted as if from the ground
};

// What to turn the instrument to, and how far to go, to set a point out.
struct PolarMeasures {
    Angle direction;                 // reading of the circle, in [0, 2π)
    double distance;                 // level, in the terrain
    std::optional<Angle> elevation;  // of the target; nothing when a height isn't known, or straight above
};
PolarMeasures MeasuresTo(const TSetup& setup, const OrientedStation& from, const Punkt& point, double targetHeight);

// Where a point stands that was measured like this.
PointXY MeasuredPoint(const TSetup& setup, const OrientedStation& from, Angle direction, double distance);

}  // namespace fieldor
