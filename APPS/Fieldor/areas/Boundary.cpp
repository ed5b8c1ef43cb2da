#include "APPS/Fieldor/areas/Boundary.h"

#include <algorithm>
#include <map>

namespace fieldor {
namespace {

// Positive when c lies to the right of the way from a to b.
double Turn(const Punkt& a, const Punkt& b, const Punkt& c) {
    return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);
}

bool Opposite(double a, double b) { return (a > 0 && b < 0) || (a < 0 && b > 0); }

// Counts the sides north of the point.
bool IsInside(const Punkt& point, std::span<const Punkt> loop) {
    bool inside = false;
    for (size_t i = 0; i < loop.size(); ++i) {
        const Punkt &from = loop[i], &to = loop[(i + 1) % loop.size()];
        const bool passes = (from.Y > point.Y) != (to.Y > point.Y);
        if (passes && (Turn(from, to, point) > 0) == (to.Y > from.Y)) inside = !inside;
    }
    return inside;
}

// What the boundary walks round each time before it comes back to a corner. The ways between are none.
std::vector<std::vector<Punkt>> LoopsOf(std::span<const Punkt> ring) {
    std::vector<std::vector<Punkt>> loops;
    std::vector<Punkt> way;
    const auto walkTo = [&](const Punkt& corner) {
        const auto before =
            std::ranges::find_if(way, [&](const Punkt& p) { return p.X == corner.X && p.Y == corner.Y; });
        if (way.end() - before > 2) loops.emplace_back(before, way.end());
        way.erase(before, way.end());
        way.push_back(corner);
    };
    std::ranges::for_each(ring, walkTo);
    if (!ring.empty()) walkTo(ring.front());
    return loops;
}

}  // namespace

double EnclosedArea(std::span<const Punkt> ring) {
    const std::vector<std::vector<Punkt>> loops = LoopsOf(ring);
    double area = 0;
    for (const std::vector<Punkt>& loop : loops) {
        const Punkt onSide = {{}, (loop[1].X + loop[2].X) / 2, (loop[1].Y + loop[2].Y) / 2};  // off the common corner
        const auto around = std::ranges::count_if(
            loops, [&](const std::vector<Punkt>& other) { return &other != &loop && IsInside(onSide, other); });
        area += (around % 2 == 0 ? 1 : -1) * std::abs(PolygonAreaPkt(loop));
    }
    return area;
}

double BoundaryArea(const TSetup& setup, std::span<const Punkt> ring) {
    std::vector<Punkt> printed(ring.begin(), ring.end());
    RoundVertices(printed, setup.ndig);
    const PointXY middle = MeanVertexPkt(printed);
    return GridToGroundArea(setup, EnclosedArea(printed), middle.X, middle.Y);
}

double BoundaryPerimeter(const TSetup& setup, std::span<const Punkt> ring) {
    std::map<BoundarySide, double> sides;
    for (size_t i = 0; i < ring.size(); ++i) {
        const Punkt &from = ring[i], &to = ring[(i + 1) % ring.size()];
        const BoundarySide side = SideOf(from.Nr, to.Nr);
        // The way to an enclave is walked back again.
        if (from.Nr != to.Nr && sides.erase(side) == 0) sides[side] = GroundDistPkt(setup, from, to);
    }
    double sum = 0;
    for (const auto& [side, length] : sides) sum += length;
    return sum;
}

bool SegmentsCross(const Punkt& p1, const Punkt& p2, const Punkt& p3, const Punkt& p4) {
    return Opposite(Turn(p1, p2, p3), Turn(p1, p2, p4)) && Opposite(Turn(p3, p4, p1), Turn(p3, p4, p2));
}

// From south to north: only sides that overlap in X are compared.
bool PolygonSelfIntersects(std::span<const Punkt> ring) {
    struct Side {
        const Punkt *from, *to;
        double south, north;
    };
    std::vector<Side> sides;
    for (size_t i = 0; i < ring.size(); ++i) {
        const Punkt &from = ring[i], &to = ring[(i + 1) % ring.size()];
        sides.push_back({&from, &to, std::min(from.X, to.X), std::max(from.X, to.X)});
    }
    std::ranges::sort(sides, {}, &Side::south);
    for (size_t i = 0; i < sides.size(); ++i)
        for (size_t j = i + 1; j < sides.size() && sides[j].south <= sides[i].north; ++j)
            if (SegmentsCross(*sides[i].from, *sides[i].to, *sides[j].from, *sides[j].to)) return true;
    return false;
}

}  // namespace fieldor
