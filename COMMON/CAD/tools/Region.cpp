#include "COMMON/CAD/tools/Region.h"

#include <algorithm>

namespace cad {

Region::Region(Rings rings)
    : fRings(std::move(rings)),
      fTesters(fRings.begin(), fRings.end()),
      fEdges(EdgesOf(fRings)),
      fTree(TreeOf(fEdges)) {}

std::vector<Region::Edge> Region::EdgesOf(const Rings& rings) {
    std::vector<Edge> all;
    for (const TCadPoint3DArray& ring : rings) {
        const Edges edges(ring, true);
        for (int i = 0; i < edges.Count(); ++i) all.push_back({edges.Start(i), edges.End(i)});
    }
    return all;
}

BoxTree Region::TreeOf(const std::vector<Edge>& edges) {
    std::vector<Box> boxes;
    for (const Edge& edge : edges) boxes.push_back(Box::Around(edge.Start, edge.End));
    return BoxTree(std::move(boxes));
}

bool Region::Contains(const TCadPoint3D& p) const {
    return std::ranges::count_if(fTesters, [&](const PolygonTester& ring) { return ring.Contains(p); }) % 2 == 1;
}

bool Region::IsOnEdge(const TCadPoint3D& p) const {
    return fTree.AnyOf(Box::Around(p, p, kZeroLength),
                       [&](int i) { return IsOnSegment(fEdges[i].Start, fEdges[i].End, p); });
}

double Region::HeightNear(const TCadPoint3D& p) const {
    const auto nearest = [&](int i) { return ClosestOnSegment(p, fEdges[i].Start, fEdges[i].End); };
    return nearest(fTree.Nearest(p, [&](int i) { return nearest(i).DistanceHorizontal(p); })).Z;
}

std::vector<double> Region::Cuts(const TCadPoint3D& a, const TCadPoint3D& b) const {
    std::vector<double> cuts;
    const double length = a.DistanceHorizontal(b);
    const auto add = [&](const TCadPoint3D& p) {
        const double station = StationOffset(p, a, b).Station;
        if (station > kZeroLength && station < length - kZeroLength) cuts.push_back(station);
    };
    fTree.AnyOf(Box::Around(a, b, kZeroLength), [&](int i) {
        const auto& [start, end] = fEdges[i];
        const LineCrossing crossing = IntersectLines(a, b, start, end);
        if (crossing.Code == CrossingCode::OnBoth) add(crossing.Point);
        if (crossing.Code == CrossingCode::Parallel)
            for (const TCadPoint3D& p : {start, end})
                if (IsOnSegment(a, b, p)) add(p);
        return false;
    });
    std::ranges::sort(cuts);
    const auto same = [](double one, double next) { return next - one < kZeroLength; };
    cuts.erase(std::unique(cuts.begin(), cuts.end(), same), cuts.end());
    return cuts;
}

bool Region::MeetsEdgesOf(const Region& other) const {
    return std::ranges::any_of(other.fEdges, [&](const Edge& edge) {
        return fTree.AnyOf(Box::Around(edge.Start, edge.End, kZeroLength), [&](int i) {
            return SegmentsIntersect(fEdges[i].Start, fEdges[i].End, edge.Start, edge.End);
        });
    });
}

// Level with the middle of the largest step from one vertex to the next higher one, no edge is near to being level.
// There the area is crossed from edge to edge, and the longest way leads farthest from them.
TCadPoint3D PointInside(const Rings& rings) {
    std::vector<double> levels;
    for (const TCadPoint3DArray& ring : rings)
        for (const TCadPoint3D& p : ring) levels.push_back(p.Y);
    std::ranges::sort(levels);
    double level = levels.front(), step = 0;
    for (std::size_t i = 1; i < levels.size(); ++i)
        if (levels[i] - levels[i - 1] > step) {
            step = levels[i] - levels[i - 1];
            level = levels[i - 1] + step / 2;
        }

    std::vector<double> crossings;
    for (const TCadPoint3DArray& ring : rings) {
        const Edges edges(ring, true);
        for (int i = 0; i < edges.Count(); ++i) {
            const TCadPoint3D &a = edges.Start(i), &b = edges.End(i);
            if ((a.Y > level) != (b.Y > level)) crossings.push_back(std::lerp(a.X, b.X, (level - a.Y) / (b.Y - a.Y)));
        }
    }
    std::ranges::sort(crossings);
    TCadPoint3D inside = rings.front().front();
    double longest = 0;
    for (std::size_t i = 0; i + 1 < crossings.size(); i += 2)
        if (crossings[i + 1] - crossings[i] > longest) {
            longest = crossings[i + 1] - crossings[i];
            inside = {crossings[i] + longest / 2, level};
        }
    return inside;
}

}  // namespace cad
