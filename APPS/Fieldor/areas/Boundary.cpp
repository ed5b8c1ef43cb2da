#include "APPS/Fieldor/areas/Boundary.h"

#include <algorithm>
#include <map>

#include "APPS/Fieldor/core/geometry/EnclosedArea.h"

namespace fieldor {
namespace {

// Positive when c lies to the right of the way from a to b.
double Turn(const Punkt& a, const Punkt& b, const Punkt& c) {
    return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);
}

bool Opposite(double a, double b) { return (a > 0 && b < 0) || (a < 0 && b > 0); }

constexpr double kNoWidth = 0.02, kNoLength = 0.2;  // metres, for rounded corners

// Of the side that leaves a corner forwards (step 1) or backwards (-1). Further corners may stand on it.
const Punkt& EndOfSide(const std::vector<Punkt>& loop, size_t corner, int step) {
    const auto next = [&](size_t i) { return (i + loop.size() + step) % loop.size(); };
    const Punkt& from = loop[corner];
    size_t end = next(corner);
    for (size_t i = next(end); i != corner; end = i, i = next(i))
        if (!SnapToSegment(loop[end].X, loop[end].Y, from.X, from.Y, loop[i].X, loop[i].Y, kNoWidth)) break;
    return loop[end];
}

// To a corner and the same way back, as to one that has become the neighbour's. The tip of a wedge opens steadily.
bool GoesBack(const std::vector<Punkt>& loop, size_t corner) {
    const Punkt &a = EndOfSide(loop, corner, -1), &b = loop[corner], &c = EndOfSide(loop, corner, 1);
    const auto [shorter, longer] = std::minmax({DistPkt(a, b), DistPkt(b, c)});
    const bool isSharp = (a.X - b.X) * (c.X - b.X) + (a.Y - b.Y) * (c.Y - b.Y) > 0;
    return isSharp && shorter > kNoLength && std::abs(Turn(a, b, c)) < kNoWidth * longer;
}

}  // namespace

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
static bool SidesCross(const std::vector<std::vector<Punkt>>& loops) {
    struct Side {
        const Punkt *from, *to;
        double south, north;
    };
    std::vector<Side> sides;
    for (const std::vector<Punkt>& loop : loops)
        for (size_t i = 0; i < loop.size(); ++i) {
            const Punkt &from = loop[i], &to = loop[(i + 1) % loop.size()];
            sides.push_back({&from, &to, std::min(from.X, to.X), std::max(from.X, to.X)});
        }
    std::ranges::sort(sides, {}, &Side::south);
    for (size_t i = 0; i < sides.size(); ++i)
        for (size_t j = i + 1; j < sides.size() && sides[j].south <= sides[i].north; ++j)
            if (SegmentsCross(*sides[i].from, *sides[i].to, *sides[j].from, *sides[j].to)) return true;
    return false;
}

bool PolygonSelfIntersects(std::span<const Punkt> ring) { return SidesCross({std::vector(ring.begin(), ring.end())}); }

bool PlotSelfIntersects(std::span<const Punkt> ring) {
    const std::vector<std::vector<Punkt>> loops = LoopsOf(ring);
    for (const std::vector<Punkt>& loop : loops)
        for (size_t i = 0; i < loop.size(); ++i)
            if (GoesBack(loop, i)) return true;
    return SidesCross(loops);
}

}  // namespace fieldor
