#pragma once
#include "COMMON/CAD/geometry/CadPointList.h"

#include <optional>

// Plane geometry over vertex lists; heights count only where they are named. Polygons are closed from their last vertex
// to the first, which may stand at the end again.
namespace cad::TPointListTools {

// Measures
TCadPoint3D CenterOfMass(Vertices points);                            // the mean; zero for an empty list
std::optional<TCadPoint3D> Centroid(Vertices polygon);                // the mean, or a point near it that lies inside
std::pair<TCadPoint3D, TCadPoint3D> GetBoundingBox(Vertices points);  // lowest, highest; (+inf, -inf) when empty
// Signed: positive for a clockwise outline (x east, y north), negative for a counter-clockwise one.
double Area(Vertices polygon);
double LengthHorizontal(Vertices points, bool isClosed);
double SegmentLengthHorizontal(Vertices points, int segmentFromOne);

// Comparisons
int PointIndex(Vertices points, double x, double y);  // of the first point exactly there, or -1
int PointIndex(Vertices points, double x, double y, double z);
bool Equals(Vertices points, Vertices other, bool ignoreDirection);  // within the tolerance of SameCadPoint3D
bool HasUniformZ(Vertices points);
bool IsClosed(Vertices points);  // first and last point exactly equal, or within a range
bool IsClosed(Vertices points, double range);

// Containment. A point that is a vertex of the polygon counts as inside.
bool IsPointsInPolygon(Vertices polygon, Vertices points);
bool IsSomePointsInPolygon(Vertices polygon, Vertices points);
bool IsPolylineInPolygon(Vertices polygon, Vertices polyline);  // without touching an edge
bool IsSomePolylineInPoligon(Vertices polygon, Vertices polyline, bool polylineIsClosed);

// Crossings. Lines that touch or overlap intersect.
bool IsIntersectRect(Vertices polyline, double x1, double y1, double x2, double y2, bool isClosed);
bool IsIntersectVector(Vertices polyline, double x1, double y1, double x2, double y2, bool isClosed);
bool PolylinesIntersect(Vertices polyline1, Vertices polyline2, bool isClosed1, bool isClosed2);
// The crossing points, along the first line; stretches where the lines overlap give none.
TCadPoint3DArray PolylinesIntersections(Vertices polyline1, Vertices polyline2, bool isClosed1, bool isClosed2);

// Nearest places
struct ProjectedPoint {
    TCadPoint3D Point;
    double DistanceFromBegin = 0, DistanceFromSegmentBegin = 0;
    double DistanceFromRef = 0;
    int SegmentIndex = 0;  // from 1; for a vertex the one after the segment that ends there, 0 for the first vertex
    bool Is_Projected = false;  // a foot inside a segment, not a vertex
};
std::optional<ProjectedPoint> GetHorizontalClosestProjectedPoint(Vertices points, const TCadPoint3D& reference,
                                                                 bool isClosed);
// The middle of the segment whose middle is nearest; zero for an empty list.
TCadPoint3D GetHorizontalClosestCenterPoint(Vertices points, const TCadPoint3D& reference, bool isClosed);

struct ChainagePoint {
    TCadPoint3D Point;
    int SegmentIndex = -1;  // from 0
};
// The point at a length above 0 along the line; none outside it.
std::optional<ChainagePoint> GetHorizontalProjectedPoint(Vertices points, double distanceFromBegin, bool isClosed);

// The centre line of an elongated outline such as a road or a ditch, from one narrow end to the other; empty when none
// is found that lies inside.
TPointList ComputeCenterLine(Vertices polygon);

// Changes to a list; those that remove points tell whether they did.
void Translate(TPointList& points, const TCadPoint3D& by);
void Multiply(TPointList& points, const TCadPoint3D& by);
void Rotate(TPointList& points, const TCadPoint3D& base, double rotation);
void Scale(TPointList& points, const TCadPoint3D& base, double factor);
// Removes vertices as long as none of them lies farther than the tolerance from the line that is left. The first
// vertex stays, and the last one of an open line.
bool SimplifyPolyline(TPointList& polyline, bool isClosed, double tolerance);
bool RemoveDuplicates(TPointList& points);      // exactly equal ones, wherever they stand; the first stays
bool RemoveNestDuplicates(TPointList& points);  // neighbours that are the same within the tolerance

// "x y z x y z ...", with a decimal point (a comma is read too); an incomplete last triple is left out.
// False, and nothing is added, if something in it is no number.
bool AddXYZSpaceSeparatedText(TPointList& points, const QString& text);
QString ToXYZSpaceSeparatedText(Vertices points);

}  // namespace cad::TPointListTools
