#pragma once
#include "APPS/Fieldor/core/geometry/Plane.h"

namespace fieldor {

// Where a point stands by a route: metres along its axis, and from it to the right of the way.
struct RoutePosition {
    double along = 0, offset = 0;
};

enum class Turn { Right, Left };

// A piece of a route's axis: a straight, a circular arc, or a clothoid that begins without curvature. Everything is in
// metres on the map plane, counted from the piece's start.
class AlignmentElement {
public:
    static AlignmentElement Straight(PointXY from, PointXY to);
    static AlignmentElement Arc(PointXY centre, PointXY start, Turn turn);
    // `towards` lies on the tangent at the start, `radius` is reached after `length`; both are greater than 0.
    static AlignmentElement Clothoid(PointXY start, PointXY towards, double length, double radius, Turn turn);

    // Also before the start and beyond the end.
    PointXY PointAt(const RoutePosition& position) const;
    // By the nearest point of the axis. A straight has no ends here, an arc is a whole circle from its start on, and
    // beside the ends of a clothoid the offset is the distance from the end.
    RoutePosition Project(PointXY point) const;

private:
    struct Local {
        double x, y;    // along the tangent at the start, and to its right
        double course;  // radians from that tangent to the right
    };
    AlignmentElement(PointXY start, Angle azimuth) : fStart(start), fAzimuth(azimuth.Radians()) {}
    Local AxisAt(double along) const;
    RoutePosition ProjectOntoArc(double x, double y) const;
    RoutePosition ProjectOntoClothoid(double x, double y) const;

    PointXY fStart;
    double fAzimuth;
    double fCurvature = 0, fGrowth = 0;  // 1/m, and its change in 1/m²; to the right is positive
    double fLength = 0;                  // of a clothoid
};

}  // namespace fieldor
