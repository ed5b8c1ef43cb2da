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

// To b and the same way back, as to a corner that has become the neighbour's.
bool GoesBack(const Punkt& a, const Punkt& b, const Punkt& c) {
    constexpr double kNoWidth = 0.02, kNoLength = 0.2;  // metres, for rounded corners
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
            if (GoesBack(from, to, loop[(i + 2) % loop.size()])) return true;
            sides.push_back({&from, &to, std::min(from.X, to.X), std::max(from.X, to.X)});
        }
    std::ranges::sort(sides, {}, &Side::south);
    for (size_t i = 0; i < sides.size(); ++i)
        for (size_t j = i + 1; j < sides.size() && sides[j].south <= sides[i].north; ++j)
            if (SegmentsCross(*sides[i].from, *sides[i].to, *sides[j].from, *sides[j].to)) return true;
    return false;
}

bool PolygonSelfIntersects(std::span<const Punkt> ring) { return SidesCross({std::vector(ring.begin(), ring.end())}); }
bool PlotSelfIntersects(std::span<const Punkt> ring) { return SidesCross(LoopsOf(ring)); }

}  // namespace fieldor
