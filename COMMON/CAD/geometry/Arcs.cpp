#include "COMMON/CAD/geometry/Arcs.h"

#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/Polylines.h"

#include <algorithm>
#include <cmath>

namespace cad {
namespace {

constexpr double kPi = std::numbers::pi;
constexpr double kTouching = 1e-8;  // a line this near to a circle touches it: coordinates of 7 500 000 m allow no less
constexpr double kStraight = 1e-8;  // with a smaller bulge the arc leaves its chord by less than any survey can tell

bool IsFullCircle(double sweep) { return std::abs(sweep) >= 2 * kPi - 1e-12; }

}  // namespace

TCadPoint3D Arc::At(double angle) const { return PolarDelta(angle, Radius).Add(Center); }

TCadPoint3D BulgeArcMidPoint(const TCadPoint3D& p1, const TCadPoint3D& p2, double bulge) {
    const double dx = p2.X - p1.X, dy = p2.Y - p1.Y;
    return {p1.X + (dx + dy * bulge) / 2, p1.Y + (dy - dx * bulge) / 2, (p1.Z + p2.Z) / 2};
}

std::optional<Arc> ArcFromBulge(const TCadPoint3D& p1, const TCadPoint3D& p2, double bulge) {
    if (std::abs(bulge) < kStraight) return {};
    const double dx = p2.X - p1.X, dy = p2.Y - p1.Y;
    const double toCenter = (1 - bulge * bulge) / (4 * bulge);  // left of the chord, in chord lengths
    const TCadPoint3D center{p1.X + dx / 2 - dy * toCenter, p1.Y + dy / 2 + dx * toCenter, (p1.Z + p2.Z) / 2};
    const double radius = std::hypot(dx, dy) * (1 + bulge * bulge) / (4 * std::abs(bulge));
    return Arc{center, radius, NormalizeAngle(center.AzimuthTo(p1)), 4 * std::atan(bulge)};
}

std::optional<Arc> ArcFromThreePoints(const TCadPoint3D& start, const TCadPoint3D& middle, const TCadPoint3D& end) {
    const double toMiddle = start.DistanceHorizontal(middle);
    if (toMiddle < kZeroLength || middle.DistanceHorizontal(end) < kZeroLength) return {};
    if (start.DistanceHorizontal(end) < kZeroLength) {
        const TCadPoint3D center{(start.X + middle.X) / 2, (start.Y + middle.Y) / 2, start.Z};
        return Arc{center, toMiddle / 2, NormalizeAngle(center.AzimuthTo(start)), 2 * kPi};
    }
    const double side = StationOffset(middle, start, end).Offset;
    if (std::abs(side) < kZeroLength) return {};

    const double mx = middle.X - start.X, my = middle.Y - start.Y, ex = end.X - start.X, ey = end.Y - start.Y;
    const double mm = mx * mx + my * my, ee = ex * ex + ey * ey, twice = 2 * (mx * ey - my * ex);
    const double cx = (mm * ey - ee * my) / twice, cy = (ee * mx - mm * ex) / twice;
    const TCadPoint3D center{start.X + cx, start.Y + cy, start.Z};
    const double sweep = SweepAngleCCW(center, start, end);
    return Arc{center, std::hypot(cx, cy), NormalizeAngle(center.AzimuthTo(start)), side < 0 ? sweep : sweep - 2 * kPi};
}

std::pair<TCadPoint3D, TCadPoint3D> ArcBoundingBox(const Arc& arc) {
    TCadPoint3D min = arc.At(arc.Start), max = min;
    const auto include = [&](const TCadPoint3D& p) {
        min = {std::min(min.X, p.X), std::min(min.Y, p.Y), min.Z};
        max = {std::max(max.X, p.X), std::max(max.Y, p.Y), max.Z};
    };
    include(arc.At(arc.Start + arc.Sweep));
    const auto passes = [&](double angle) {
        return IsFullCircle(arc.Sweep) || IsAngleInSweep(angle, arc.Start, arc.Sweep);
    };
    if (passes(0)) include({arc.Center.X + arc.Radius, arc.Center.Y});
    if (passes(kPi / 2)) include({arc.Center.X, arc.Center.Y + arc.Radius});
    if (passes(kPi)) include({arc.Center.X - arc.Radius, arc.Center.Y});
    if (passes(kPi * 3 / 2)) include({arc.Center.X, arc.Center.Y - arc.Radius});
    return {min, max};
}

TCadPoint3DArray ArcToPolyline(const Arc& arc, double deviation) {
    const double r = arc.Radius, d = std::max(deviation, kZeroLength);
    const double sweep = arc.Sweep == 0 ? 2 * kPi : arc.Sweep;
    const double step = d < r ? std::min(kPi / 8, 2 * std::atan(std::sqrt(8 * d * r - 4 * d * d) / (2 * r))) : kPi / 8;
    constexpr double kMostChords = 1e5;  // also of an arc with senseless coordinates
    const int n = int(std::min(kMostChords, std::abs(sweep / step)) + 1);
    TCadPoint3DArray points;
    for (int i = 0; i <= n; ++i) points.push_back(arc.At(arc.Start + i * sweep / n));
    if (IsFullCircle(sweep)) points.back() = points.front();
    return points;
}

TCadPoint3DArray BulgeArcToPolyline(const TCadPoint3D& p1, const TCadPoint3D& p2, double bulge, double deviation) {
    const auto arc = ArcFromBulge(p1, p2, bulge);
    if (!arc) return {p1, p2};
    TCadPoint3DArray points = ArcToPolyline(*arc, deviation);
    for (std::size_t i = 0; i < points.size(); ++i)
        points[i].Z = std::lerp(p1.Z, p2.Z, double(i) / (points.size() - 1));
    points.front() = p1;
    points.back() = p2;
    return points;
}

TCadPoint3DArray PolyarcToPolyline(Vertices vertices, bool isClosed, const std::function<double(int)>& bulge,
                                   double deviation) {
    const Edges edges(vertices, isClosed);
    if (edges.Count() == 0) return {vertices.begin(), vertices.end()};
    TCadPoint3DArray points{vertices.front()};
    for (int i = 0; i < edges.Count(); ++i) {
        const auto arc = BulgeArcToPolyline(edges.Start(i), edges.End(i), bulge(i), deviation);
        points.insert(points.end(), arc.begin() + 1, arc.end());
    }
    if (isClosed) points.pop_back();
    return points;
}

TCadPoint3DArray CircleLineIntersections(const TCadPoint3D& center, double radius, const TCadPoint3D& p1,
                                         const TCadPoint3D& p2) {
    const auto [station, offset] = StationOffset(center, p1, p2);
    const double gap = std::abs(offset) - radius;
    if (p1.DistanceHorizontal(p2) < kZeroLength || gap > kTouching) return {};
    if (gap >= -kTouching) return {PointAtDistance(p1, p2, station)};
    const double half = std::sqrt((radius - offset) * (radius + offset));
    return {PointAtDistance(p1, p2, station - half), PointAtDistance(p1, p2, station + half)};
}

TCadPoint3DArray CircleSegmentIntersections(const TCadPoint3D& center, double radius, const TCadPoint3D& p1,
                                            const TCadPoint3D& p2) {
    TCadPoint3DArray crossings = CircleLineIntersections(center, radius, p1, p2);
    std::erase_if(crossings, [&](const TCadPoint3D& p) { return !IsOnSegment(p1, p2, p); });
    return crossings;
}

bool ArcCrossesSegment(const Arc& arc, const TCadPoint3D& p1, const TCadPoint3D& p2) {
    const TCadPoint3D first = arc.At(arc.Start), last = arc.At(arc.Start + arc.Sweep);
    return std::ranges::any_of(CircleSegmentIntersections(arc.Center, arc.Radius, p1, p2), [&](const TCadPoint3D& p) {
        return IsFullCircle(arc.Sweep) || IsAngleInSweep(arc.Center.AzimuthTo(p), arc.Start, arc.Sweep) ||
               first.DistanceHorizontal(p) < kZeroLength || last.DistanceHorizontal(p) < kZeroLength;
    });
}

bool ArcCrossesRect(const Arc& arc, const TCadPoint3D& corner1, const TCadPoint3D& corner2) {
    const TCadPoint3D corner12{corner1.X, corner2.Y}, corner21{corner2.X, corner1.Y};
    return ArcCrossesSegment(arc, corner1, corner12) || ArcCrossesSegment(arc, corner12, corner2) ||
           ArcCrossesSegment(arc, corner2, corner21) || ArcCrossesSegment(arc, corner21, corner1);
}

}  // namespace cad
