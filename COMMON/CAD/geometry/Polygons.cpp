#include "COMMON/CAD/geometry/Polygons.h"

#include <cmath>
#include <numbers>

namespace cad {
namespace {

// Whether the ray from `p` towards +x crosses the edge. It is worked out from the lower end, so that both neighbours
// of a shared edge get the same answer.
bool IsLeftOfEdge(const TCadPoint3D& p, const TCadPoint3D& a, const TCadPoint3D& b) {
    const TCadPoint3D &low = a.Y < b.Y ? a : b, &high = a.Y < b.Y ? b : a;
    return low.Y <= p.Y && p.Y < high.Y && p.X < low.X + (high.X - low.X) * (p.Y - low.Y) / (high.Y - low.Y);
}

}  // namespace

bool PointInPolygon(Vertices polygon, const TCadPoint3D& p) {
    const Edges edges(polygon, true);
    bool inside = false;
    for (int i = 0; i < edges.Count(); ++i) inside ^= IsLeftOfEdge(p, edges.Start(i), edges.End(i));
    return inside;
}

PolygonTester::PolygonTester(Vertices polygon) : fEdges(polygon, true), fTree(fEdges.Tree()) {}

bool PolygonTester::Contains(const TCadPoint3D& p) const {
    bool inside = false;
    fTree.AnyOf({p.X, p.Y, std::numeric_limits<double>::infinity(), p.Y}, [&](int i) {
        inside ^= IsLeftOfEdge(p, fEdges.Start(i), fEdges.End(i));
        return false;
    });
    return inside;
}

bool PolygonTester::ContainsOrHasVertex(const TCadPoint3D& p) const {
    const auto startsHere = [&](int i) { return fEdges.Start(i).X == p.X && fEdges.Start(i).Y == p.Y; };
    return Contains(p) || fTree.AnyOf(Box::Around(p, p), startsHere);
}

bool PolygonsOverlap(Vertices polygon, Vertices other) {
    if (polygon.empty() || other.empty()) return false;
    const Edges a(polygon, true), b(other, true);
    return PointInPolygon(other, polygon.front()) || PointInPolygon(polygon, other.front()) ||
           AnyNearEdges(a, b, [&](int i, int j) {
               return IntersectLines(a.Start(i), a.End(i), b.Start(j), b.End(j)).Code == CrossingCode::OnBoth;
           });
}

std::optional<TCadPoint3D> PolygonCentroid(Vertices polygon) {
    if (polygon.empty()) return {};
    const TCadPoint3D first = polygon.front();
    if (polygon.size() == 2) return MidPoint(first, polygon.back());
    // Triangles from the first vertex; those outside a hollow outline count negative.
    double area = 0, x = 0, y = 0;
    for (std::size_t i = 1; i + 1 < polygon.size(); ++i) {
        const double ax = polygon[i].X - first.X, ay = polygon[i].Y - first.Y;
        const double bx = polygon[i + 1].X - first.X, by = polygon[i + 1].Y - first.Y;
        const double triangle = ax * by - ay * bx;
        area += triangle;
        x += triangle * (ax + bx) / 3;
        y += triangle * (ay + by) / 3;
    }
    if (area == 0) return first;
    return TCadPoint3D{first.X + x / area, first.Y + y / area, first.Z};
}

std::optional<TCadPoint3D> PolygonLabelPoint(Vertices polygon) {
    const auto centroid = PolygonCentroid(polygon);
    if (!centroid) return {};
    return LabelPointNear(polygon, *centroid);
}

TCadPoint3D LabelPointNear(Vertices polygon, const TCadPoint3D& wanted) {
    if (polygon.size() <= 2 || PointInPolygon(polygon, wanted)) return wanted;
    TCadPoint3DArray ring(polygon.begin(), polygon.end());
    ring.push_back(polygon.front());
    const TCadPoint3D nearest = NearestPointOnPolyline(ring, wanted).Point;
    for (int turn = 0; turn < 8; ++turn) {
        const double direction = wanted.AzimuthTo(nearest) + turn * std::numbers::pi / 4;
        if (const auto chord = LineChordInPolygon(polygon, wanted, direction, true))
            return MidPoint(chord->first, chord->second);
    }
    return nearest;
}

std::optional<std::pair<TCadPoint3D, TCadPoint3D>> LineChordInPolygon(Vertices polygon, const TCadPoint3D& p,
                                                                      double direction, bool isRay) {
    const double ux = std::cos(direction), uy = std::sin(direction);
    const auto station = [&](const TCadPoint3D& q) { return (q.X - p.X) * ux + (q.Y - p.Y) * uy; };
    TCadPoint3DArray crossings;
    for (const PolylinePoint& crossing : LinePolylineIntersections({polygon, true}, p, direction, isRay))
        crossings.push_back(crossing.Point);
    std::ranges::sort(crossings, {}, station);

    std::optional<std::pair<TCadPoint3D, TCadPoint3D>> best;
    double least = std::numeric_limits<double>::infinity();
    for (std::size_t i = 1; i < crossings.size(); ++i) {
        const TCadPoint3D &from = crossings[i - 1], &to = crossings[i];
        const double distance = std::max({station(from), -station(to), 0.0});
        if (distance < least && PointInPolygon(polygon, MidPoint(from, to))) {
            least = distance;
            best = {from, to};
        }
    }
    return best;
}

bool IsRectangularQuad(std::span<const TCadPoint3D, 4> quad, double tolerancePercent) {
    const auto agree = [&](int a1, int a2, int b1, int b2) {
        const double a = quad[a1].DistanceHorizontal(quad[a2]), b = quad[b1].DistanceHorizontal(quad[b2]);
        return std::abs(a - b) < (a + b) * tolerancePercent / 200;
    };
    return agree(0, 1, 2, 3) && agree(1, 2, 3, 0) && agree(0, 2, 1, 3);
}

}  // namespace cad
