#pragma once
#include "APPS/Fieldor/core/geometry/Plane.h"

// Standard errors that observations are given before anything is computed of them. The options hold either one for
// each kind (`WyrTypBledow` 0) or what they are computed from.
namespace fieldor {

double DistanceErrorAt(const TSetup& setup, double d);
Angle DirectionErrorAt(const TSetup& setup, double d);  // of a sight over d metres

// Of an angle and of an azimuth between points of the job. Those without a position have the constant error.
Angle AngleErrorAt(const TSetup& setup, const Punkt& station, const Punkt& left, const Punkt& right);
Angle AzimuthErrorAt(const TSetup& setup, const Punkt& from, const Punkt& to);

}  // namespace fieldor
