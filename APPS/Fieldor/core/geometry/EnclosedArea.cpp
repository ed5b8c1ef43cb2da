#include "APPS/Fieldor/core/geometry/EnclosedArea.h"

#include <algorithm>
#include <cmath>

namespace fieldor {
namespace {

using Loop = std::vector<PointXY>;

// Counts the sides north of the point.
bool IsInside(const PointXY& point, const Loop& loop) {
    bool inside = false;
    for (size_t i = 0; i < loop.size(); ++i) {
        const PointXY &from = loop[i], &to = loop[(i + 1) % loop.size()];
        if ((from.Y > point.Y) == (to.Y > point.Y)) continue;
        if (point.X < from.X + (to.X - from.X) * (point.Y - from.Y) / (to.Y - from.Y)) inside = !inside;
    }
    return inside;
}

// What the boundary walks round each time before it comes back to a corner. The ways between are none.
std::vector<Loop> LoopsOf(std::span<const PointXY> ring) {
    std::vector<Loop> loops;
    Loop way;
    const auto walkTo = [&](const PointXY& corner) {
        const auto before =
            std::ranges::find_if(way, [&](const PointXY& p) { return p.X == corner.X && p.Y == corner.Y; });
        if (way.end() - before > 2) loops.emplace_back(before, way.end());
        way.erase(before, way.end());
        way.push_back(corner);
    };
    std::ranges::for_each(ring, walkTo);
    if (!ring.empty()) walkTo(ring.front());
    return loops;
}

}  // namespace

double EnclosedArea(std::span<const PointXY> ring) {
    const std::vector<Loop> loops = LoopsOf(ring);
    double area = 0;
    for (const Loop& loop : loops) {
        const PointXY onSide{(loop[1].X + loop[2].X) / 2, (loop[1].Y + loop[2].Y) / 2};  // off the common corner
        const auto around =
            std::ranges::count_if(loops, [&](const Loop& other) { return &other != &loop && IsInside(onSide, other); });
        area += (around % 2 == 0 ? 1 : -1) * std::abs(PolygonAreaXY(loop));
    }
    return area;
}

double EnclosedArea(std::span<const Punkt> ring) {
    std::vector<PointXY> corners;
    for (const Punkt& p : ring) corners.push_back({p.X, p.Y});
    return EnclosedArea(corners);
}

}  // namespace fieldor
