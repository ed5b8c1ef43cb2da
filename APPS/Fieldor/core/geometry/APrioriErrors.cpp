#include "APPS/Fieldor/core/geometry/APrioriErrors.h"

#include <cmath>

namespace fieldor {
namespace {

Angle ConstantError(const TSetup& setup) { return Angle::FromRadians(setup.mk); }

// Over d metres, with the centring error. 0: the length isn't known.
Angle SightError(const TSetup& setup, double pointing, double d) {
    if (setup.WyrTypBledow == 0 || d == 0) return ConstantError(setup);
    return Angle::FromRadians(std::hypot(pointing, setup.WyrMCentr / d));
}

double KnownDistance(const std::optional<Punkt>& p1, const std::optional<Punkt>& p2) {
    return p1 && p2 ? DistPkt(*p1, *p2) : 0;
}

}  // namespace

double DistanceErrorAt(const TSetup& setup, double d) {
    if (setup.WyrTypBledow == 0 || d == 0) return setup.md;
    return std::hypot(setup.WyrMCentr, setup.WyrMD1, d / 1000 * setup.WyrMD2);
}

Angle DirectionErrorAt(const TSetup& setup, double d) { return SightError(setup, setup.WyrMKier, d); }

Angle AngleErrorAt(const TSetup& setup, const std::optional<Punkt>& station, const std::optional<Punkt>& left,
                   const std::optional<Punkt>& right) {
    const double d1 = KnownDistance(station, left), d2 = KnownDistance(station, right);
    if (setup.WyrTypBledow == 0 || d1 == 0 || d2 == 0) return ConstantError(setup);
    const double cosine = std::cos(AnglePkt(*station, *left, *right).Radians());
    const double centring = (1 / (d1 * d1) + 1 / (d2 * d2) - cosine / (d1 * d2)) * setup.WyrMCentr * setup.WyrMCentr;
    return Angle::FromRadians(std::sqrt(centring + 2 * setup.WyrMKier * setup.WyrMKier));
}

Angle AzimuthErrorAt(const TSetup& setup, const std::optional<Punkt>& from, const std::optional<Punkt>& to) {
    return SightError(setup, setup.WyrMAz, KnownDistance(from, to));
}

}  // namespace fieldor
