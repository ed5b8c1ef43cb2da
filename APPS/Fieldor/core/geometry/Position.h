#pragma once
#include <array>
#include <optional>
#include <span>

#include "APPS/Fieldor/core/geometry/Plane.h"

// A new point from measurements between it and known ones.
namespace fieldor {

// Where these three points were sighted from in these directions: clockwise, with any zero. Nothing when they don't
// tell it: from everywhere on the circle through the three the angles are the same.
std::optional<PointXY> Resection(const std::array<PointXY, 3>& points, const std::array<Angle, 3>& directions);

// What one measurement says of the corrections dX and dY of an approximate position: a·dX + b·dY = l, with its standard
// error. Metres or radians.
struct PositionEquation {
    double a, b, l, error;
};
struct PositionCorrection {
    double dX, dY;
    double mX, mY;  // standard errors, from how well the measurements agree; 0 for two of them, which always do
};
// By least squares. Nothing when the measurements don't fix the position.
std::optional<PositionCorrection> CorrectPosition(std::span<const PositionEquation> equations);

}  // namespace fieldor
