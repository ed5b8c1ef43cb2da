#pragma once
#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/geometry/Segments.h"

#include <optional>

namespace cad {

// The segments of a polyline: edge i runs from vertex i to the next one, the last of a closed line back to vertex 0.
class Edges {
public:
    Edges(Vertices vertices, bool isClosed) : fVertices(vertices), fIsClosed(isClosed) {}

    int Count() const { return fVertices.size() < 2 ? 0 : int(fVertices.size()) - (fIsClosed ? 0 : 1); }
    const TCadPoint3D& Start(int i) const { return fVertices[i]; }
    const TCadPoint3D& End(int i) const { return fVertices[i + 1 == int(fVertices.size()) ? 0 : i + 1]; }
    double Length(int i) const { return Start(i).DistanceHorizontal(End(i)); }
    BoxTree Tree() const;

private:
    Vertices fVertices;
    bool fIsClosed;
};

// Calls `test(i, j)` for the edges of two lines that are near each other, until it returns true.
template <class Test>
bool AnyNearEdges(const Edges& a, const Edges& b, Test&& test) {
    const bool aIsShorter = a.Count() <= b.Count();
    const Edges &few = aIsShorter ? a : b, &many = aIsShorter ? b : a;
    const BoxTree tree = few.Tree();
    const auto pair = [&](int i, int k) { return aIsShorter ? test(i, k) : test(k, i); };
    for (int k = 0; k < many.Count(); ++k)
        if (tree.AnyOf(Box::Around(many.Start(k), many.End(k), kZeroLength), [&](int i) { return pair(i, k); }))
            return true;
    return false;
}

// A place on a polyline. Segments count from 1, as their end vertices do; -1 when there is no such place.
struct PolylinePoint {
    int Index = -1;
    TCadPoint3D Point;
};

enum class Side { Any, Right, Left };  // of the line, looking along it; a point on the line is on both sides

double PolylineLength(Vertices line);

PolylinePoint NearestPointOnPolyline(Vertices line, const TCadPoint3D& p, Side side = Side::Any);
// Among the segments that `p` lies beside (its foot falls on them) the nearest; -1 when there is none.
int NearestSegmentIndex(Vertices line, const TCadPoint3D& p, Side side = Side::Any);
int NearestVertexIndex(Vertices line, const TCadPoint3D& p);  // from 1

// Station and offset of a point along a whole polyline. Before its start and beyond its end the first and the last
// segment are prolonged; at an inner corner the offset is the distance to the vertex. Index -1 without a segment.
struct PolylineStation {
    int Index = -1;
    double Station = 0, Offset = 0;
};
PolylineStation PolylineStationOffset(Vertices line, const TCadPoint3D& p);

// Length along the line to a point that lies on it.
std::optional<double> ChainageOfPointOnPolyline(Vertices line, const TCadPoint3D& p);
// The inverse. Off the line it gives the nearer end, with the index -1.
PolylinePoint PointAtChainage(Vertices line, double chainage);

// Whether two lines run the same way: the feet of the vertices of `line` mostly advance along `other`.
bool PolylinesRunAlike(Vertices line, Vertices other);
// Whether `line` lies mostly on the right of `other`, the latter taken in the direction of `line`.
bool IsPolylineRightOf(Vertices line, Vertices other);

// Where the line through `p` in a direction (counter-clockwise from +x) meets the polyline, from the first segment to
// the last. A crossing at a vertex counts once; a segment that runs along the line gives none.
// A ray starts at `p`.
std::vector<PolylinePoint> LinePolylineIntersections(Edges line, const TCadPoint3D& p, double direction, bool isRay);
std::optional<TCadPoint3D> NearestLineIntersection(Edges line, const TCadPoint3D& p, double direction, bool isRay);

}  // namespace cad
