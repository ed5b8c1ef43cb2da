#include "COMMON/CAD/standin/core/Joining.h"

#include "COMMON/CAD/model/VertexEntities.h"
#include "COMMON/CAD/standin/core/Geometry.h"

namespace cad::standin {
namespace {

struct Corner {
    TCadPoint3D point;
    double bulge;  // of the side that begins there
};
using Corners = std::vector<Corner>;

Corners CornersOf(const Record& line, bool backwards) {
    const std::vector<Outline> outlines = OwnOutlinesOf(line);
    if (outlines.empty()) throw HostError("no line");
    const CmPolyarcEntity& outline = *outlines.front();
    const int last = outline.CoordinatesCount() - 1;
    Corners corners;
    for (int i = 0; i <= last; ++i) {
        const double bulge = i == last ? 0 : backwards ? -outline.GetBulge(last - i - 1) : outline.GetBulge(i);
        corners.push_back({outline.Get_Vertex(backwards ? last - i : i), bulge});
    }
    return corners;
}

}  // namespace

void JoinLines(Record& line, const Record& other, bool close) {
    std::vector<std::pair<Corners, Corners>> ways;
    for (const bool first : {false, true})
        for (const bool second : {false, true}) ways.emplace_back(CornersOf(line, first), CornersOf(other, second));
    const auto gap = [](const auto& way) {
        return way.first.back().point.DistanceHorizontal(way.second.front().point);
    };
    const auto nearest = std::ranges::min(ways, {}, gap);
    Corners corners = nearest.first;
    if (gap(nearest) < kSamePointTolerance) corners.pop_back();
    corners.insert(corners.end(), nearest.second.begin(), nearest.second.end());

    line.kind = "LWPOLYLINE";
    line.parts.clear();
    for (const int code : {10, 11, 40, 41, 42, 66, 90, 100}) line.Remove(code);
    line.Set(70, int(close));
    for (const auto& [point, bulge] : corners) {
        line.groups.push_back({10, HostArray{point.X, point.Y}});
        if (bulge != 0) line.groups.push_back({42, bulge});
    }
}

}  // namespace cad::standin
