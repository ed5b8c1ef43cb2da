#include "COMMON/CAD/geometry/Segments.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace cad {
namespace {

double Cross(const TCadPoint3D& from, const TCadPoint3D& a, const TCadPoint3D& b) {
    return (a.X - from.X) * (b.Y - from.Y) - (a.Y - from.Y) * (b.X - from.X);
}

TCadPoint3D Between(const TCadPoint3D& a, const TCadPoint3D& b, double share) {
    return {std::lerp(a.X, b.X, share), std::lerp(a.Y, b.Y, share), std::lerp(a.Z, b.Z, share)};
}

bool SameInPlan(const TCadPoint3D& a, const TCadPoint3D& b) { return a.X == b.X && a.Y == b.Y; }

// How far a stored coordinate may stand from the number that was meant.
double Rounding(std::initializer_list<TCadPoint3D> points) {
    double largest = 0;
    for (const TCadPoint3D& p : points) largest = std::max({largest, std::abs(p.X), std::abs(p.Y)});
    return 4 * std::numeric_limits<double>::epsilon() * largest;
}

bool RangesMeet(double a1, double a2, double b1, double b2) {
    return std::max(a1, a2) >= std::min(b1, b2) - kZeroLength && std::max(b1, b2) >= std::min(a1, a2) - kZeroLength;
}

// Whether both ends of the segment lie clearly on one side of the line through a and b.
bool OnOneSide(const TCadPoint3D& a, const TCadPoint3D& b, const TCadPoint3D& p, const TCadPoint3D& q) {
    if (SameInPlan(a, b)) return false;
    const double length = a.DistanceHorizontal(b);
    const double sideP = Cross(a, b, p) / length, sideQ = Cross(a, b, q) / length;
    return std::min(sideP, sideQ) > kZeroLength || std::max(sideP, sideQ) < -kZeroLength;
}

}  // namespace

StationAndOffset StationOffset(const TCadPoint3D& p, const TCadPoint3D& a, const TCadPoint3D& b) {
    const double length = a.DistanceHorizontal(b);
    if (length == 0) return {0, a.DistanceHorizontal(p)};
    const double along = (p.X - a.X) * (b.X - a.X) + (p.Y - a.Y) * (b.Y - a.Y);
    return {along / length, Cross(a, b, p) / length};
}

TCadPoint3D PointFromStationOffset(const TCadPoint3D& a, const TCadPoint3D& b, double station, double offset) {
    const double length = a.DistanceHorizontal(b);
    if (length == 0) return a;
    const double ux = (b.X - a.X) / length, uy = (b.Y - a.Y) / length;
    return {a.X + station * ux - offset * uy, a.Y + station * uy + offset * ux, a.Z + (b.Z - a.Z) * station / length};
}

TCadPoint3D PointAtDistance(const TCadPoint3D& a, const TCadPoint3D& b, double distance) {
    const double length = a.DistanceHorizontal(b);
    return length < kZeroLength ? a : Between(a, b, distance / length);
}

TCadPoint3D MidPoint(const TCadPoint3D& a, const TCadPoint3D& b) { return Between(a, b, 0.5); }

TCadPoint3D ClosestOnSegment(const TCadPoint3D& p, const TCadPoint3D& a, const TCadPoint3D& b) {
    const double length = a.DistanceHorizontal(b);
    if (length == 0) return a;
    return Between(a, b, std::clamp(StationOffset(p, a, b).Station / length, 0.0, 1.0));
}

bool IsOnSegment(const TCadPoint3D& a, const TCadPoint3D& b, const TCadPoint3D& p) {
    return ClosestOnSegment(p, a, b).DistanceHorizontal(p) < kZeroLength;
}

LineCrossing IntersectLines(const TCadPoint3D& p1, const TCadPoint3D& p2, const TCadPoint3D& p3,
                            const TCadPoint3D& p4) {
    const double dx1 = p2.X - p1.X, dy1 = p2.Y - p1.Y, dx2 = p4.X - p3.X, dy2 = p4.Y - p3.Y;
    const double length1 = std::hypot(dx1, dy1), length2 = std::hypot(dx2, dy2);
    const double determinant = dx1 * dy2 - dy1 * dx2;
    if (std::abs(determinant) <= Rounding({p1, p2, p3, p4}) * (length1 + length2)) return {};

    for (const TCadPoint3D& end : {p1, p2})
        if (SameInPlan(end, p3) || SameInPlan(end, p4)) return {CrossingCode::OnBoth, end};

    const double share1 = ((p3.X - p1.X) * dy2 - (p3.Y - p1.Y) * dx2) / determinant;
    const double share2 = ((p3.X - p1.X) * dy1 - (p3.Y - p1.Y) * dx1) / determinant;
    const auto within = [](double share, double length) {
        return share * length > -kZeroLength && (share - 1) * length < kZeroLength;
    };
    const bool on1 = within(share1, length1), on2 = within(share2, length2);
    const CrossingCode code = on1 && on2 ? CrossingCode::OnBoth
                              : on1      ? CrossingCode::OnFirst
                              : on2      ? CrossingCode::OnSecond
                                         : CrossingCode::OnNeither;
    return {code, Between(p1, p2, share1)};
}

bool SegmentsIntersect(const TCadPoint3D& p1, const TCadPoint3D& p2, const TCadPoint3D& p3, const TCadPoint3D& p4) {
    return RangesMeet(p1.X, p2.X, p3.X, p4.X) && RangesMeet(p1.Y, p2.Y, p3.Y, p4.Y) && !OnOneSide(p1, p2, p3, p4) &&
           !OnOneSide(p3, p4, p1, p2);
}

bool SegmentCrossesRect(const TCadPoint3D& p1, const TCadPoint3D& p2, const TCadPoint3D& corner1,
                        const TCadPoint3D& corner2) {
    const std::array<TCadPoint3D, 4> corners{
        {{corner1.X, corner1.Y}, {corner1.X, corner2.Y}, {corner2.X, corner2.Y}, {corner2.X, corner1.Y}}};
    for (int i = 0; i < 4; ++i)
        if (SegmentsIntersect(p1, p2, corners[i], corners[(i + 1) % 4])) return true;
    return false;
}

double InterpolateZOnSegment(const TCadPoint3D& p, const TCadPoint3D& a, const TCadPoint3D& b) {
    return PointFromStationOffset(a, b, StationOffset(p, a, b).Station, 0).Z;
}

double InterpolateLinear(double p, double p1, double v1, double p2, double v2) {
    return p1 == p2 ? (v1 + v2) / 2 : std::lerp(v1, v2, (p - p1) / (p2 - p1));
}

}  // namespace cad
