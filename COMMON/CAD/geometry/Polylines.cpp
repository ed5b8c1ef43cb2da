#include "COMMON/CAD/geometry/Polylines.h"

#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/PolylineFinder.h"

#include <cmath>

namespace cad {
namespace {

constexpr double kNone = std::numeric_limits<double>::infinity();

bool IsOnSide(double offset, Side side) {
    return side == Side::Any || (side == Side::Right ? offset <= 0 : offset >= 0);
}

// Distance to edge i, or infinite if it lies on the wrong side.
double DistanceToEdge(const Edges& edges, int i, const TCadPoint3D& p, Side side) {
    if (!IsOnSide(StationOffset(p, edges.Start(i), edges.End(i)).Offset, side)) return kNone;
    return ClosestOnSegment(p, edges.Start(i), edges.End(i)).DistanceHorizontal(p);
}

// Distance to edge i, or infinite if `p` lies before its start or beyond its end.
double DistanceBesideEdge(const Edges& edges, int i, const TCadPoint3D& p, Side side) {
    const auto [station, offset] = StationOffset(p, edges.Start(i), edges.End(i));
    const bool beside = station >= -kZeroLength && station <= edges.Length(i) + kZeroLength;
    return beside && IsOnSide(offset, side) ? std::abs(offset) : kNone;
}

template <class DistanceOf>
int FirstNearest(int count, DistanceOf&& distance) {
    int best = -1;
    double least = kNone;
    for (int i = 0; i < count; ++i)
        if (const double d = distance(i); d < least) least = d, best = i;
    return best;
}

// How far each edge starts from the beginning of the line.
std::vector<double> Chainages(const Edges& edges) {
    std::vector<double> chainages(edges.Count() + 1);
    for (int i = 0; i < edges.Count(); ++i) chainages[i + 1] = chainages[i] + edges.Length(i);
    return chainages;
}

int Sign(double value, double tolerance) { return value > tolerance ? 1 : value < -tolerance ? -1 : 0; }

bool IsLeftOfCorner(const TCadPoint3D& previous, const TCadPoint3D& corner, const TCadPoint3D& next,
                    const TCadPoint3D& p) {
    return SweepAngleCCW(corner, next, p) < SweepAngleCCW(corner, next, previous);
}

}  // namespace

BoxTree Edges::Tree() const {
    std::vector<Box> boxes;
    for (int i = 0; i < Count(); ++i) boxes.push_back(Box::Around(Start(i), End(i)));
    return BoxTree(std::move(boxes));
}

double PolylineLength(Vertices line) { return Chainages({line, false}).back(); }

PolylinePoint NearestPointOnPolyline(Vertices line, const TCadPoint3D& p, Side side) {
    const Edges edges(line, false);
    const int i = FirstNearest(edges.Count(), [&](int k) { return DistanceToEdge(edges, k, p, side); });
    if (i < 0) return {};
    return {i + 1, ClosestOnSegment(p, edges.Start(i), edges.End(i))};
}

PolylinePoint PolylineFinder::Nearest(const TCadPoint3D& p, Side side) const {
    const int i = fTree.Nearest(p, [&](int k) { return DistanceToEdge(fEdges, k, p, side); });
    if (i < 0) return {};
    return {i + 1, ClosestOnSegment(p, fEdges.Start(i), fEdges.End(i))};
}

int NearestSegmentIndex(Vertices line, const TCadPoint3D& p, Side side) {
    const Edges edges(line, false);
    const int i = FirstNearest(edges.Count(), [&](int k) { return DistanceBesideEdge(edges, k, p, side); });
    return i < 0 ? -1 : i + 1;
}

int NearestVertexIndex(Vertices line, const TCadPoint3D& p) {
    const int i = FirstNearest(int(line.size()), [&](int k) { return line[k].DistanceHorizontal(p); });
    return i < 0 ? -1 : i + 1;
}

PolylineStation PolylineStationOffset(Vertices line, const TCadPoint3D& p) {
    const Edges edges(line, false);
    if (edges.Count() == 0) return {};
    const std::vector<double> chainages = Chainages(edges);
    const auto along = [&](int edge) {
        const auto [station, offset] = StationOffset(p, edges.Start(edge), edges.End(edge));
        return PolylineStation{edge + 1, chainages[edge] + station, offset};
    };

    const int beside = NearestSegmentIndex(line, p) - 1, vertex = NearestVertexIndex(line, p) - 1;
    const double toVertex = line[vertex].DistanceHorizontal(p);
    if (beside >= 0 && std::abs(along(beside).Offset) <= toVertex) return along(beside);
    if (vertex == 0) return along(0);
    if (vertex == edges.Count()) return along(edges.Count() - 1);
    const bool isLeft = IsLeftOfCorner(line[vertex - 1], line[vertex], line[vertex + 1], p);
    return {vertex + 1, chainages[vertex], isLeft ? toVertex : -toVertex};
}

std::optional<double> ChainageOfPointOnPolyline(Vertices line, const TCadPoint3D& p) {
    const Edges edges(line, false);
    double chainage = 0;
    for (int i = 0; i < edges.Count(); ++i) {
        if (DistanceBesideEdge(edges, i, p, Side::Any) < kZeroLength)
            return chainage + StationOffset(p, edges.Start(i), edges.End(i)).Station;
        chainage += edges.Length(i);
    }
    return {};
}

PolylinePoint PointAtChainage(Vertices line, double chainage) {
    if (line.empty()) return {};
    if (chainage < -kZeroLength) return {-1, line.front()};
    const Edges edges(line, false);
    double start = 0;
    for (int i = 0; i < edges.Count(); ++i) {
        const double length = edges.Length(i);
        if (chainage <= start + length) return {i + 1, PointAtDistance(edges.Start(i), edges.End(i), chainage - start)};
        start += length;
    }
    return {edges.Count() > 0 && chainage < start + kZeroLength ? edges.Count() : -1, line.back()};
}

bool PolylinesRunAlike(Vertices line, Vertices other) {
    const Edges edges(other, false);
    if (edges.Count() == 0) return false;
    const BoxTree tree = edges.Tree();
    const std::vector<double> chainages = Chainages(edges);
    const auto foot = [&](const TCadPoint3D& p) {
        const int i = std::max(0, tree.Nearest(p, [&](int k) { return DistanceToEdge(edges, k, p, Side::Any); }));
        return chainages[i] + edges.Start(i).DistanceHorizontal(ClosestOnSegment(p, edges.Start(i), edges.End(i)));
    };
    int advances = 0;
    double last = line.empty() ? 0 : foot(line.front());
    for (const TCadPoint3D& p : line) {
        const double now = foot(p);
        advances += Sign(now - last, kZeroLength);
        last = now;
    }
    return advances > 0;
}

bool IsPolylineRightOf(Vertices line, Vertices other) {
    const Edges edges(other, false);
    if (edges.Count() == 0) return false;
    const BoxTree tree = edges.Tree();
    // +1 for a vertex on the right of the edge that `distance` finds for it.
    const auto vote = [&](const TCadPoint3D& p, auto distance) {
        const int i = tree.Nearest(p, [&](int k) { return distance(edges, k, p, Side::Any); });
        return i < 0 ? 0 : -Sign(StationOffset(p, edges.Start(i), edges.End(i)).Offset, 0);
    };
    int sum = 0, counted = 0;
    for (const TCadPoint3D& p : line) {
        const int v = vote(p, DistanceBesideEdge);
        sum += v;
        counted += v != 0;
    }
    if (2 * counted < int(line.size()))
        for (const TCadPoint3D& p : line) sum += vote(p, DistanceToEdge);
    return PolylinesRunAlike(line, other) ? sum > 0 : sum < 0;
}

std::vector<PolylinePoint> LinePolylineIntersections(Edges line, const TCadPoint3D& p, double direction, bool isRay) {
    const TCadPoint3D unit = PolarDelta(direction, 1);
    const auto across = [&](const TCadPoint3D& q) { return unit.X * (q.Y - p.Y) - unit.Y * (q.X - p.X); };
    const auto along = [&](const TCadPoint3D& q) { return unit.X * (q.X - p.X) + unit.Y * (q.Y - p.Y); };
    std::vector<PolylinePoint> crossings;
    const auto isNew = [&](const TCadPoint3D& point) {
        return crossings.empty() || (crossings.back().Point.DistanceHorizontal(point) >= kZeroLength &&
                                     crossings.front().Point.DistanceHorizontal(point) >= kZeroLength);
    };
    for (int i = 0; i < line.Count(); ++i) {
        const double from = across(line.Start(i));
        const double to = across(line.End(i));
        if (std::min(from, to) > kZeroLength || std::max(from, to) < -kZeroLength) continue;
        if (std::abs(to - from) < kZeroLength) continue;
        const double length = line.Length(i);
        const TCadPoint3D point =
            PointAtDistance(line.Start(i), line.End(i), std::clamp(from / (from - to), 0.0, 1.0) * length);
        if (isRay && along(point) < -kZeroLength) continue;
        if (isNew(point)) crossings.push_back({i + 1, point});
    }
    return crossings;
}

std::optional<TCadPoint3D> NearestLineIntersection(Edges line, const TCadPoint3D& p, double direction, bool isRay) {
    const auto crossings = LinePolylineIntersections(line, p, direction, isRay);
    const int i = FirstNearest(int(crossings.size()), [&](int k) { return crossings[k].Point.DistanceHorizontal(p); });
    if (i < 0) return {};
    return crossings[i].Point;
}

}  // namespace cad
