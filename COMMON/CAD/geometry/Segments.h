#pragma once
#include "COMMON/CAD/geometry/CadPoint.h"

namespace cad {

// Everything here works in plan; points that are computed get their height by interpolation along the line.

// Shorter than this a length counts as zero, and points coincide.
inline constexpr double kZeroLength = 1e-5;

// Where a point lies seen from a directed line A-B.
struct StationAndOffset {
    double Station = 0;  // along the line from A, negative behind it
    double Offset = 0;   // across it, positive on the left
};
// When A = B: station 0, and the distance as the offset.
StationAndOffset StationOffset(const TCadPoint3D& p, const TCadPoint3D& a, const TCadPoint3D& b);
// The inverse. A itself when A = B.
TCadPoint3D PointFromStationOffset(const TCadPoint3D& a, const TCadPoint3D& b, double station, double offset);
// From A towards B, also beyond B or (negative) behind A. A itself when the two coincide.
TCadPoint3D PointAtDistance(const TCadPoint3D& a, const TCadPoint3D& b, double distance);
TCadPoint3D MidPoint(const TCadPoint3D& a, const TCadPoint3D& b);

// The point of the segment that is nearest to `p`.
TCadPoint3D ClosestOnSegment(const TCadPoint3D& p, const TCadPoint3D& a, const TCadPoint3D& b);
bool IsOnSegment(const TCadPoint3D& a, const TCadPoint3D& b, const TCadPoint3D& p);

enum class CrossingCode { Parallel = -3, OnSecond = -2, OnFirst = -1, OnNeither = 0, OnBoth = 1 };
struct LineCrossing {
    CrossingCode Code = CrossingCode::Parallel;
    TCadPoint3D Point;  // with the height of the first line; not set for parallel lines
};
// Where the lines through two segments cross. Ends belong to their segments.
// Segments that overlap along one line are parallel: they have no single crossing.
LineCrossing IntersectLines(const TCadPoint3D& p1, const TCadPoint3D& p2, const TCadPoint3D& p3, const TCadPoint3D& p4);

// Whether two segments have a point in common: crossing, touching or overlapping.
bool SegmentsIntersect(const TCadPoint3D& p1, const TCadPoint3D& p2, const TCadPoint3D& p3, const TCadPoint3D& p4);
// Whether a segment meets an edge of the upright rectangle; one that lies inside does not.
bool SegmentCrossesRect(const TCadPoint3D& p1, const TCadPoint3D& p2, const TCadPoint3D& corner1,
                        const TCadPoint3D& corner2);

double InterpolateZOnSegment(const TCadPoint3D& p, const TCadPoint3D& a, const TCadPoint3D& b);
// v1 at p1, v2 at p2; their mean when p1 = p2.
double InterpolateLinear(double p, double p1, double v1, double p2, double v2);

}  // namespace cad
