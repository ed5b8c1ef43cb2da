#pragma once
#include "APPS/Fieldor/core/geometry/Angles.h"

namespace fieldor {

// The standard errors to be expected of a measurement, as the options tell: constant ones, or computed from those of
// the instrument and its centring over a sight of `d` metres.
double DistanceErrorAt(const TSetup& setup, double d);  // metres
Angle DirectionErrorAt(const TSetup& setup, double d);

}  // namespace fieldor
