#pragma once
#include "COMMON/CAD/geometry/CadPoint.h"

#include <numbers>

namespace cad {

// Into [0, period); with a period of 360 or 400 for angles in degrees or gon.
double NormalizeAngle(double angle, double period = 2 * std::numbers::pi);
// Into (-period/2, period/2].
double NormalizeAngleAroundZero(double angle, double period = 2 * std::numbers::pi);

// The step from a point in a direction.
TCadPoint3D PolarDelta(double angle, double distance);

// Counter-clockwise angle at the centre from p1 to p2, in [0, 2 pi); 2 pi when either lies on the centre.
double SweepAngleCCW(const TCadPoint3D& center, const TCadPoint3D& p1, const TCadPoint3D& p2);
// Whether a direction lies on the arc from `start` over `sweep` (negative: clockwise), the arc's end excluded.
bool IsAngleInSweep(double angle, double start, double sweep);

// Mean direction in [0, 2 pi), also of angles on both sides of zero.
double MeanAngle(std::span<const double> angles);

}  // namespace cad
