#pragma once
#include <optional>

#include "APPS/Fieldor/core/services/Setup.h"

namespace fieldor {

struct ComparedPoint {
    std::optional<double> X, Y, H;
};

// What one point has and the other lacks gives no difference.
struct Comparison {
    std::optional<double> Dx, Dy, Dh, Dp;  // the second less the first, and their distance, of values as they are shown
    std::optional<double> Xsr, Ysr;        // the point between them
    std::optional<double> Hsr;             // the mean of the known heights
};
Comparison Compare(const TSetup& setup, const ComparedPoint& first, const ComparedPoint& second);

// Whether a length that was computed from coordinates is at least as long as a limit, though rounding has shortened it.
bool Reaches(double length, double limit);

}  // namespace fieldor
