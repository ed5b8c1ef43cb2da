#pragma once
#include <cmath>

#include "APPS/Fieldor/core/points/PointParts.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {

// The list of points rounds positions to centimetres or millimetres: such a unit if that has made `stored` of `exact`,
// else 0.
inline double RoundedTo(const Punkt& exact, const Punkt& stored) {
    const auto gives = [](double exact, double stored, int decimals) {
        return std::abs(platform::RoundAsShown(exact, decimals) - stored) < 1e-7;
    };
    if (kPointParts[0].Agree(exact, stored)) return 0;
    for (const int decimals : {2, 3})
        if (gives(exact.X, stored.X, decimals) && gives(exact.Y, stored.Y, decimals)) return std::pow(10, -decimals);
    return 0;
}

}  // namespace fieldor
