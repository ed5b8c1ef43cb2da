/*
 * Subtracts and averages two points coordinate by coordinate; a value missing on one side leaves
 * its results empty, except that Hsr falls back on the one known height.
 */
#include "APPS/Fieldor/measurements/Comparison.h"

#include <cmath>

#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

using Value = std::optional<double>;

Value Difference(const Value& first, const Value& second, int decimals) {
    if (!first || !second) return {};
    return platform::RoundAsShown(*second, decimals) - platform::RoundAsShown(*first, decimals);
}

Value Mean(const Value& a, const Value& b) { return a && b ? Value((*a + *b) / 2) : Value(); }

}  // namespace

Comparison Compare(const TSetup& setup, const ComparedPoint& first, const ComparedPoint& second) {
    Comparison result;
    result.Dx = Difference(first.X, second.X, setup.ndig);
    result.Dy = Difference(first.Y, second.Y, setup.ndig);
    result.Dh = Difference(first.H, second.H, setup.ndigh);
    if (result.Dx && result.Dy) result.Dp = std::hypot(*result.Dx, *result.Dy);
    result.Xsr = Mean(first.X, second.X);
    result.Ysr = Mean(first.Y, second.Y);
    result.Hsr = first.H && second.H ? Mean(first.H, second.H) : first.H ? first.H : second.H;
    return result;
}

// A length of 0.0999999 still reaches a limit of 0.1.
bool Reaches(double length, double limit) { return length >= limit - 1e-6; }

}  // namespace fieldor
