#include "PLATFORM/text/DecimalRound.h"

#include <cmath>
#include <cstdlib>

namespace platform {
namespace {

constexpr double kRelativeError = 5.481726184209375e-16;

long double PowerOfTen(int n) {
    long double p = 1;
    for (int i = 0; i < n; ++i) p *= 10;
    return p;
}

bool IsOdd(long double whole) { return std::fmod(whole, 2.0L) != 0; }

}  // namespace

double DecimalRound(int decimals, double value) {
    if (!std::isfinite(value)) return value;
    const long double unit = PowerOfTen(std::abs(decimals));
    const long double scaled = decimals >= 0 ? value * unit : value / unit;
    const long double allowance = std::abs(scaled * kRelativeError);
    if (allowance >= 0.5) return value;  // it has no such digits
    long double whole = std::nearbyint(scaled - allowance);
    if (IsOdd(whole)) whole = std::nearbyint(scaled + allowance);
    return static_cast<double>(decimals >= 0 ? whole / unit : whole * unit);
}

}  // namespace platform
