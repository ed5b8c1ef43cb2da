#pragma once
#include "COMMON/CAD/geometry/Polylines.h"

#include <utility>

namespace cad {

// Polygons are closed from their last vertex to the first, which may stand at the end again.

// Points on a left or lower edge are inside, those on a right or upper edge outside: of two polygons that share an
// edge, a point on it lies in exactly one.
bool PointInPolygon(Vertices polygon, const TCadPoint3D& p);

// The same for many points.
class PolygonTester {
public:
    explicit PolygonTester(Vertices polygon);
    bool Contains(const TCadPoint3D& p) const;
    bool ContainsOrHasVertex(const TCadPoint3D& p) const;  // a vertex by its exact X and Y

private:
    Edges fEdges;
    BoxTree fTree;
};

// Polygons that only touch overlap too.
bool PolygonsOverlap(Vertices polygon, Vertices other);

// The centre of gravity; the first vertex if the polygon has no area. None for an empty polygon.
std::optional<TCadPoint3D> PolygonCentroid(Vertices polygon);
// A place for a label inside the polygon: its centroid, or the middle of a chord near it.
std::optional<TCadPoint3D> PolygonLabelPoint(Vertices polygon);
// `wanted` if it lies inside, or the middle of a chord near it.
TCadPoint3D LabelPointNear(Vertices polygon, const TCadPoint3D& wanted);

// The part nearest to `p` of the line through it (or of the ray from it) that runs inside the polygon.
std::optional<std::pair<TCadPoint3D, TCadPoint3D>> LineChordInPolygon(Vertices polygon, const TCadPoint3D& p,
                                                                      double direction, bool isRay = false);

// Whether opposite sides and the diagonals of a quadrilateral are equal within a percentage of their mean.
bool IsRectangularQuad(std::span<const TCadPoint3D, 4> quad, double tolerancePercent);

}  // namespace cad
