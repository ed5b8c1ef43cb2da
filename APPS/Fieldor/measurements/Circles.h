#pragma once
#include <array>
#include <expected>

#include "APPS/Fieldor/core/geometry/Reductions.h"

// Points on circles. Radii are terrain lengths. Left and right are those of somebody who looks the way that is told.
namespace fieldor {

// Where a line meets a circle: first the point ahead in the line's direction. Nothing when it passes by.
std::optional<std::array<PointXY, 2>> LineCircleXY(double X0, double Y0, Angle A, double Xc, double Yc, double R);

// Where a line touches both circles (map lengths). The point on a circle with a positive radius lies left of the way
// from the first centre to the second, with a negative one right of it. Nothing when there is no such line.
std::optional<std::array<PointXY, 2>> CommonTangent(const PointXY& centre1, double r1, const PointXY& centre2,
                                                    double r2);

// What the windows compute. All fail with a word for the user.
struct Circle {
    std::optional<PointXY> centre;
    double radius = 0;
};
using TwoPoints = std::expected<std::array<PointXY, 2>, QString>;

// Ahead in the line's direction, and behind.
TwoPoints LineMeetsCircle(const TSetup& setup, const LineFields& line, const Circle& circle);
// Left of the way from the first centre to the second, and right of it.
TwoPoints CirclesMeet(const TSetup& setup, const Circle& first, const Circle& second);

std::expected<Circle, QString> CircleThrough(const TSetup& setup, const std::array<std::optional<PointXY>, 3>& points);

// The circle between two lines, in the angle that both directions open, and where it touches them.
struct FittedCircle {
    PointXY centre, touching1, touching2;
};
std::expected<FittedCircle, QString> CircleBetween(const TSetup& setup, const LineFields& line1,
                                                   const LineFields& line2, double radius);

// Left of the way from the centre to the point, and right of it.
TwoPoints TangentsFrom(const TSetup& setup, const std::optional<PointXY>& point, const Circle& circle);
// Right of the line's direction, and left of it.
TwoPoints TangentsAlong(const TSetup& setup, const LineFields& line, const Circle& circle);
// On the first circle and on the second one; the signs of the radii choose the sides, as in CommonTangent.
TwoPoints TangentOfBoth(const TSetup& setup, const Circle& first, const Circle& second);

}  // namespace fieldor
