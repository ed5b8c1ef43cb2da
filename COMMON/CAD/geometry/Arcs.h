#pragma once
#include "COMMON/CAD/geometry/CadPoint.h"

#include <functional>
#include <optional>
#include <utility>

namespace cad {

struct Arc {
    TCadPoint3D Center;
    double Radius = 0;
    double Start = 0;  // direction from the centre to the first point
    double Sweep = 0;  // positive counter-clockwise; 2 pi is a full circle

    TCadPoint3D At(double angle) const;  // the point of the circle in that direction
};

// The bulge of a polyline segment is the tangent of a quarter of its arc's included angle, positive when the
// arc turns counter-clockwise from p1 to p2.
TCadPoint3D BulgeArcMidPoint(const TCadPoint3D& p1, const TCadPoint3D& p2, double bulge);
// None for a segment that is straight, or as good as that.
std::optional<Arc> ArcFromBulge(const TCadPoint3D& p1, const TCadPoint3D& p2, double bulge);
// The arc from `start` through `middle` to `end`; a full circle when start and end coincide, `middle` then being
// opposite them. None when the points lie on a line.
std::optional<Arc> ArcFromThreePoints(const TCadPoint3D& start, const TCadPoint3D& middle, const TCadPoint3D& end);

std::pair<TCadPoint3D, TCadPoint3D> ArcBoundingBox(const Arc& arc);  // lowest and highest coordinates

// Points along the arc, both ends included, so close that no chord strays from it by more than `deviation`;
// at least 16 to a circle. A sweep of 0 means a full circle, which ends on its first point.
TCadPoint3DArray ArcToPolyline(const Arc& arc, double deviation);
// The same for a polyline's segment: it starts and ends exactly on p1 and p2, its heights run evenly between them.
TCadPoint3DArray BulgeArcToPolyline(const TCadPoint3D& p1, const TCadPoint3D& p2, double bulge, double deviation);
// And for a whole line, `bulge(i)` being that of the segment from vertex i. A closed one does not repeat its first
// point.
TCadPoint3DArray PolyarcToPolyline(Vertices vertices, bool isClosed, const std::function<double(int)>& bulge,
                                   double deviation);

// Crossings of a circle with the line or the segment p1-p2, in its direction: none, one where it touches, or two.
TCadPoint3DArray CircleLineIntersections(const TCadPoint3D& center, double radius, const TCadPoint3D& p1,
                                         const TCadPoint3D& p2);
TCadPoint3DArray CircleSegmentIntersections(const TCadPoint3D& center, double radius, const TCadPoint3D& p1,
                                            const TCadPoint3D& p2);
bool ArcCrossesSegment(const Arc& arc, const TCadPoint3D& p1, const TCadPoint3D& p2);
// Whether the arc meets an edge of the upright rectangle.
bool ArcCrossesRect(const Arc& arc, const TCadPoint3D& corner1, const TCadPoint3D& corner2);

}  // namespace cad
