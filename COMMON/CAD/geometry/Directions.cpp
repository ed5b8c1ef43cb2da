#include "COMMON/CAD/geometry/Directions.h"

#include <cmath>

namespace cad {
namespace {
constexpr double kPi = std::numbers::pi;
}

double NormalizeAngle(double angle, double period) {
    const double rest = std::fmod(angle, period);
    if (rest >= 0) return rest;
    return rest + period < period ? rest + period : 0;  // a tiny negative rest rounds up to the whole period
}

double NormalizeAngleAroundZero(double angle, double period) {
    const double rest = std::fmod(angle, period);
    if (rest > period / 2) return rest - period;
    return rest <= -period / 2 ? rest + period : rest;
}

TCadPoint3D PolarDelta(double angle, double distance) {
    return {distance * std::cos(angle), distance * std::sin(angle), 0};
}

double SweepAngleCCW(const TCadPoint3D& center, const TCadPoint3D& p1, const TCadPoint3D& p2) {
    const auto onCenter = [&](const TCadPoint3D& p) { return p.X == center.X && p.Y == center.Y; };
    if (onCenter(p1) || onCenter(p2)) return 2 * kPi;
    return NormalizeAngle(center.AzimuthTo(p2) - center.AzimuthTo(p1));
}

bool IsAngleInSweep(double angle, double start, double sweep) {
    return sweep >= 0 ? NormalizeAngle(angle - start) < sweep : NormalizeAngle(start - angle) < -sweep;
}

double MeanAngle(std::span<const double> angles) {
    double mean = 0;
    int count = 0;
    for (const double angle : angles) {
        const double turn = NormalizeAngleAroundZero(angle - mean);
        mean = NormalizeAngle(mean + turn / ++count);
    }
    return mean;
}

}  // namespace cad
