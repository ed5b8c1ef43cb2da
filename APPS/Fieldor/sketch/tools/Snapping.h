#pragma once
#include <QPointF>
#include <optional>
#include <span>

#include "APPS/Fieldor/core/geometry/Plane.h"

namespace fieldor {

class T_Line;
class T_Viewport;

// The nearest vertex less than 4 pixels from a canvas position; without one, and if wanted, the nearest point of a line
// within 5 pixels.
std::optional<PointXY> Snap_Line_Point(std::span<const T_Line* const> lines, const T_Viewport& view, QPointF position,
                                       bool toLines);

struct Circle {
    PointXY centre;
    double radius;
};
// Nothing when the points lie on one line.
std::optional<Circle> CircleThrough(const PointXY& P1, const PointXY& P2, const PointXY& P3);

}  // namespace fieldor
