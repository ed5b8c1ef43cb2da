#include "COMMON/CAD/geometry/PolyarcSegments.h"

#include <algorithm>
#include <cmath>

#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/Segments.h"

namespace cad {

TCadPoint3D PolyarcSegment::At(double share) const {
    if (Curve && share > 0 && share < 1) return Curve->At(Curve->Start + share * Curve->Sweep);
    return {std::lerp(A.X, B.X, share), std::lerp(A.Y, B.Y, share), std::lerp(A.Z, B.Z, share)};
}

double PolyarcSegment::ShareNearest(const TCadPoint3D& p) const {
    if (!Curve) return std::clamp(StationOffset(p, A, B).Station / A.DistanceHorizontal(B), 0.0, 1.0);
    const double fromMiddle = NormalizeAngleAroundZero(Curve->Center.AzimuthTo(p) - Curve->Start - Curve->Sweep / 2);
    return std::clamp(0.5 + fromMiddle / Curve->Sweep, 0.0, 1.0);
}

std::vector<PolyarcSegment> SegmentsOf(const std::vector<BulgeVertex>& line, bool isClosed) {
    std::vector<PolyarcSegment> segments;
    for (std::size_t i = 0; i + (isClosed ? 0 : 1) < line.size(); ++i) {
        const TCadPoint3D &a = line[i].Point, &b = line[(i + 1) % line.size()].Point;
        if (a.DistanceHorizontal(b) > kZeroLength) segments.push_back({a, b, ArcFromBulge(a, b, line[i].Bulge)});
    }
    return segments;
}

TCadPoint3DArray ProlongedCrossings(const PolyarcSegment& one, const PolyarcSegment& two) {
    if (!one.Curve && !two.Curve) {
        const LineCrossing crossing = IntersectLines(one.A, one.B, two.A, two.B);
        return crossing.Code == CrossingCode::Parallel ? TCadPoint3DArray{} : TCadPoint3DArray{crossing.Point};
    }
    if (!one.Curve) return CircleLineIntersections(two.Curve->Center, two.Curve->Radius, one.A, one.B);
    if (!two.Curve) return CircleLineIntersections(one.Curve->Center, one.Curve->Radius, two.A, two.B);

    // Both circles cross where one of them crosses the line of equal power.
    const Arc &a = *one.Curve, &b = *two.Curve;
    const double apart = a.Center.DistanceHorizontal(b.Center), direction = a.Center.AzimuthTo(b.Center);
    if (apart < kZeroLength) return {};
    const double toLine = (apart * apart + a.Radius * a.Radius - b.Radius * b.Radius) / (2 * apart);
    const TCadPoint3D foot = PolarDelta(direction, toLine).Add(a.Center);
    const TCadPoint3D across = PolarDelta(direction + std::numbers::pi / 2, a.Radius).Add(foot);
    return CircleLineIntersections(a.Center, a.Radius, foot, across);
}

}  // namespace cad
