#include "APPS/Fieldor/core/geometry/AprioriErrors.h"

#include <cmath>

namespace fieldor {

double DistanceErrorAt(const TSetup& setup, double d) {
    if (setup.WyrTypBledow == 0 || d == 0) return setup.md;
    return std::hypot(setup.WyrMCentr, setup.WyrMD1, d / 1000 * setup.WyrMD2);
}

Angle DirectionErrorAt(const TSetup& setup, double d) {
    const bool constant = setup.WyrTypBledow == 0 || d == 0;
    return Angle::FromRadians(constant ? setup.mk : std::hypot(setup.WyrMKier, setup.WyrMCentr / d));
}

}  // namespace fieldor
