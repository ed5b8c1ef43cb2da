#pragma once
#include <cmath>

#include "PLATFORM/text/Numbers.h"

namespace fieldor {

// In what areas are given, as the options number it: 0 square metres, 1 ares, 2 hectares.
struct AreaScale {
    int unit = 0, decimals = 0;

    double SquareMetres(double inUnit) const { return inUnit * (unit == 1 ? 100 : unit == 2 ? 10000 : 1); }
    double InUnit(double squareMetres) const { return std::abs(squareMetres) / SquareMetres(1); }
    double RoundArea(double inUnit) const { return platform::RoundAsShown(inUnit, decimals); }
};

}  // namespace fieldor
