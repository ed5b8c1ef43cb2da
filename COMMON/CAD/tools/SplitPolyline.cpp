#include "COMMON/CAD/tools/SplitPolyline.h"

#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityKinds.h"

namespace cad {
namespace {

bool IsAt(const TCadPoint3D& vertex, const TCadPoint3D& p) { return vertex.DistanceHorizontal(p) <= 0.001; }

struct Place {
    TCadPoint3D Point;
    int Next;  // the vertex there, or else the one after it
};
Place PlaceOn(const TCadPoint3DArray& points, const TCadPoint3D& refPoint) {
    const auto foot = TPointListTools::GetHorizontalClosestProjectedPoint(points, refPoint, false);
    if (!foot->Is_Projected) return {foot->Point, std::max(foot->SegmentIndex - 1, 0)};
    const int next = foot->SegmentIndex;
    for (const int vertex : {next - 1, next})
        if (IsAt(points[vertex], foot->Point)) return {points[vertex], vertex};
    return {foot->Point, next};
}

Ref<ICadModelPolylineEntity> PartOf(const ICadModelPolylineEntity& polyline, const TCadPoint3DArray& points) {
    const auto part = PolylineCopyWithPoints(polyline, points);
    part->Set_Handle({});
    return part;
}

}  // namespace

std::optional<SplitParts> SplitPolylineAtPoint(const ICadModelPolylineEntity& polyline, const TCadPoint3D& refPoint) {
    TCadPoint3DArray points(polyline.Coordinates().begin(), polyline.Coordinates().end());
    if (points.size() < 2 || !IsStraightPolyline(polyline)) return {};
    if (polyline.Get_Closed()) points.push_back(points.front());

    const auto [p, next] = PlaceOn(points, refPoint);
    if (!polyline.Get_Closed() && (IsAt(points.front(), p) || IsAt(points.back(), p))) return {};
    TCadPoint3DArray before(points.begin(), points.begin() + next), after(points.begin() + next, points.end());
    before.push_back(p);
    if (after.front() != p) after.insert(after.begin(), p);
    if (!polyline.Get_Closed()) return SplitParts{PartOf(polyline, before), PartOf(polyline, after)};
    after.insert(after.end(), before.begin() + 1, before.end());
    return SplitParts{PartOf(polyline, after), nullptr};
}

}  // namespace cad
