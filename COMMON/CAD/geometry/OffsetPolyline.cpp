#include "COMMON/CAD/geometry/OffsetPolyline.h"

#include "COMMON/CAD/geometry/Polylines.h"

#include <cmath>
#include <queue>

namespace cad {
namespace {

constexpr double kSameVertex = 1e-4;
constexpr double kTurnsBack = 1e-8;  // 1 + the cosine of a turn that leaves no corner to move

double Dot(const TCadPoint3D& a, const TCadPoint3D& b) { return a.X * b.X + a.Y * b.Y; }

// The line on its way outwards. All edges move sideways at the same speed, their corners along the bisectors, and the
// edges that have shrunk to nothing leave the line in the order in which that happens.
class MovingLine {
public:
    MovingLine(const TCadPoint3DArray& line, bool isClosed, double side) {
        const Edges edges(line, isClosed);
        const int count = edges.Count();
        for (int i = 0; i < count; ++i) {
            const double length = edges.Length(i);
            const TCadPoint3D along{(edges.End(i).X - edges.Start(i).X) / length,
                                    (edges.End(i).Y - edges.Start(i).Y) / length};
            fEdges.push_back({.Along = along,
                              .Outwards = {along.Y * side, -along.X * side},
                              .Previous = i > 0      ? i - 1
                                          : isClosed ? count - 1
                                                     : -1,
                              .Next = i + 1 < count ? i + 1
                                      : isClosed    ? 0
                                                    : -1,
                              .Start = {edges.Start(i)},
                              .End = {edges.End(i)}});
        }
        fLeft = count;
        for (int i = 0; i < count; ++i) Meet(fEdges[i].Previous, i, line[i], 0);
        if (!isClosed) Meet(count - 1, -1, line.back(), 0);
    }

    void MoveTo(double distance) {
        while (!fEvents.empty() && fEvents.top().Time <= distance) {
            const Event event = fEvents.top();
            fEvents.pop();
            const Edge& edge = fEdges[event.Edge];
            if (edge.IsGone || edge.Changes != event.Changes) continue;
            const TCadPoint3D point = MidPoint(edge.Start.At(event.Time), edge.End.At(event.Time));
            Remove(event.Edge);
            Meet(edge.Previous, edge.Next, point, event.Time);
        }
    }

    TCadPoint3DArray At(double distance) const {
        TCadPoint3DArray line;
        const auto add = [&](const TCadPoint3D& p) {
            if (line.empty() || line.back().DistanceHorizontal(p) >= kSameVertex) line.push_back(p);
        };
        for (const Edge& edge : fEdges) {
            if (edge.IsGone) continue;
            add(edge.Start.At(distance));
            if (edge.Next < 0) add(edge.End.At(distance));
        }
        return line;
    }

private:
    struct Corner {
        TCadPoint3D Point;  // where it was at the time
        double Time = 0;
        TCadPoint3D Speed;

        TCadPoint3D At(double time) const {
            const double passed = time - Time;
            return {Point.X + passed * Speed.X, Point.Y + passed * Speed.Y, Point.Z};
        }
    };
    struct Edge {
        TCadPoint3D Along, Outwards;  // unit vectors
        int Previous, Next;           // -1 at the ends of an open line
        Corner Start, End;
        int Changes = 0;
        bool IsGone = false;
    };
    struct Event {  // an edge has shrunk to nothing
        double Time;
        int Edge, Changes;
        bool operator<(const Event& other) const { return Time > other.Time; }  // the earliest on top
    };

    void Remove(int i) {
        Edge& edge = fEdges[i];
        edge.IsGone = true;
        --fLeft;
        if (edge.Previous >= 0) fEdges[edge.Previous].Next = edge.Next;
        if (edge.Next >= 0) fEdges[edge.Next].Previous = edge.Previous;
    }

    // From now on edge `a` ends, and edge `b` starts, at `point`.
    void Meet(int a, int b, const TCadPoint3D& point, double time) {
        if (fLeft == 0) return;
        if (a < 0 || b < 0) return Place(a, b, {point, time, fEdges[std::max(a, b)].Outwards});
        const TCadPoint3D &one = fEdges[a].Outwards, &two = fEdges[b].Outwards;
        const double bend = 1 + Dot(one, two);
        if (bend < kTurnsBack) return RemoveSpike(a, b, point, time);
        Place(a, b, {point, time, {(one.X + two.X) / bend, (one.Y + two.Y) / bend}});
    }

    // Edge `b` runs back over edge `a`: what they have in common encloses nothing any more.
    void RemoveSpike(int a, int b, const TCadPoint3D& tip, double time) {
        const TCadPoint3D start = fEdges[a].Start.At(time), end = fEdges[b].End.At(time);
        const double difference = start.DistanceHorizontal(tip) - end.DistanceHorizontal(tip);
        const int previous = fEdges[a].Previous, next = fEdges[b].Next;
        if (difference < kSameVertex) Remove(a);
        if (difference > -kSameVertex && !fEdges[b].IsGone) Remove(b);
        if (fEdges[a].IsGone && fEdges[b].IsGone)
            return Meet(previous == b ? -1 : previous, next == a ? -1 : next, end, time);
        fEdges[a].IsGone ? Meet(previous, b, start, time) : Meet(a, next, end, time);
    }

    void Place(int a, int b, const Corner& corner) {
        if (a >= 0) fEdges[a].End = corner;
        if (b >= 0) fEdges[b].Start = corner;
        if (a >= 0) Foresee(a, corner.Time);
        if (b >= 0 && b != a) Foresee(b, corner.Time);
    }

    void Foresee(int i, double now) {
        Edge& edge = fEdges[i];
        ++edge.Changes;
        const TCadPoint3D start = edge.Start.At(now), end = edge.End.At(now);
        const double length = Dot(edge.Along, {end.X - start.X, end.Y - start.Y});
        const double growth =
            Dot(edge.Along, {edge.End.Speed.X - edge.Start.Speed.X, edge.End.Speed.Y - edge.Start.Speed.Y});
        if (growth < 0) fEvents.push({now + std::max(0.0, length / -growth), i, edge.Changes});
    }

    std::vector<Edge> fEdges;
    std::priority_queue<Event> fEvents;
    int fLeft = 0;
};

TCadPoint3DArray WithoutRepeats(Vertices line, bool isClosed) {
    TCadPoint3DArray kept;
    for (const TCadPoint3D& p : line)
        if (kept.empty() || kept.back().DistanceHorizontal(p) >= kZeroLength) kept.push_back(p);
    while (isClosed && kept.size() > 1 && kept.back().DistanceHorizontal(kept.front()) < kSameVertex) kept.pop_back();
    return kept;
}

bool TurnsBack(const Edges& edges, bool isClosed) {
    for (int i = isClosed ? 0 : 1; i < edges.Count(); ++i) {
        const int previous = i > 0 ? i - 1 : edges.Count() - 1;
        const TCadPoint3D &corner = edges.Start(i), &back = edges.Start(previous), &ahead = edges.End(i);
        const double turn = back.AzimuthTo(corner) - corner.AzimuthTo(ahead);
        if (1 + std::cos(turn) < kTurnsBack) return true;
    }
    return false;
}

bool CrossesItself(const Edges& edges) {
    const BoxTree tree = edges.Tree();
    const int count = edges.Count();
    for (int i = 0; i < count; ++i) {
        const auto crosses = [&](int k) {
            const bool areNeighbours = k <= i + 1 || (i == 0 && k == count - 1);
            return !areNeighbours && SegmentsIntersect(edges.Start(i), edges.End(i), edges.Start(k), edges.End(k));
        };
        if (tree.AnyOf(Box::Around(edges.Start(i), edges.End(i), kZeroLength), crosses)) return true;
    }
    return false;
}

struct Segment {
    TCadPoint3D A, B;

    double Distance(const TCadPoint3D& p) const { return ClosestOnSegment(p, A, B).DistanceHorizontal(p); }
    double Distance(const Segment& other) const {
        if (SegmentsIntersect(A, B, other.A, other.B)) return 0;
        return std::min({Distance(other.A), Distance(other.B), other.Distance(A), other.Distance(B)});
    }
};

// What is left of a segment between two stations of the line through an edge.
std::optional<Segment> PartBetween(const Segment& segment, const Segment& edge, double from, double to) {
    const double start = StationOffset(segment.A, edge.A, edge.B).Station;
    const double end = StationOffset(segment.B, edge.A, edge.B).Station;
    if (std::max(start, end) < from || std::min(start, end) > to) return {};
    const auto pointAt = [&](double station) {
        if (start == end) return segment.A;
        const double share = (std::clamp(station, from, to) - start) / (end - start);
        return TCadPoint3D{std::lerp(segment.A.X, segment.B.X, share), std::lerp(segment.A.Y, segment.B.Y, share)};
    };
    return Segment{pointAt(start), start == end ? segment.B : pointAt(end)};
}

}  // namespace

bool KeepsDistance(Vertices parallel, Vertices line, bool isClosed, double distance) {
    constexpr double kAnywhere = std::numeric_limits<double>::infinity();
    const Edges moved(parallel, isClosed), edges(line, isClosed);
    const BoxTree tree = moved.Tree();
    for (int i = 0; i < edges.Count(); ++i) {
        const Segment edge{edges.Start(i), edges.End(i)};
        const double from = i > 0 || isClosed ? -kAnywhere : 0;
        const double to = i + 1 < edges.Count() || isClosed ? kAnywhere : edges.Length(i);
        const auto isTooNear = [&](int k) {
            const auto part = PartBetween({moved.Start(k), moved.End(k)}, edge, from, to);
            return part && part->Distance(edge) < distance;
        };
        if (tree.AnyNearer(Box::Around(edge.A, edge.B), distance, isTooNear)) return false;
    }
    return !CrossesItself(moved);
}

std::optional<TCadPoint3DArray> OffsetPolyline(Vertices line, bool isClosed, double distance) {
    const std::size_t least = isClosed ? 3 : 2;
    if (line.size() < least) return {};
    if (distance == 0) return TCadPoint3DArray(line.begin(), line.end());
    const TCadPoint3DArray start = WithoutRepeats(line, isClosed);
    if (start.size() < least || TurnsBack({start, isClosed}, isClosed)) return {};

    MovingLine moving(start, isClosed, distance > 0 ? 1 : -1);
    moving.MoveTo(std::abs(distance));
    const TCadPoint3DArray moved = WithoutRepeats(moving.At(std::abs(distance)), isClosed);
    if (moved.size() < least || !KeepsDistance(moved, start, isClosed, std::abs(distance) - kSameVertex)) return {};
    return moved;
}

}  // namespace cad
