#include "APPS/Fieldor/levelling/StadiaReading.h"

#include <cmath>

namespace fieldor {

double StadiaReading::Distance() const {
    if (upper && lower) return (*upper - *lower) * 100 / 1000;
    if (upper && middle) return (*upper - *middle) * 200 / 1000;
    if (middle && lower) return (*middle - *lower) * 200 / 1000;
    return 0;
}

double StadiaReading::SlopeDistance(platform::Angle elevation) const {
    return Distance() * std::cos(elevation.Radians());
}

}  // namespace fieldor
