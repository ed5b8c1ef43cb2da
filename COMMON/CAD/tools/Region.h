#pragma once
#include "COMMON/CAD/geometry/Polygons.h"

namespace cad {

using Rings = std::vector<TCadPoint3DArray>;  // an outline and its holes, closed from the last point to the first

// An area to be asked many questions.
class Region {
public:
    explicit Region(Rings rings);
    Region(Region&&) = default;

    const Rings& Outlines() const { return fRings; }
    bool Contains(const TCadPoint3D& p) const;  // on an edge by the rule of PointInPolygon()
    bool IsOnEdge(const TCadPoint3D& p) const;
    double HeightNear(const TCadPoint3D& p) const;  // of the nearest place on an edge

    // Where the segment meets edges, as distances from `a`, in order and without those at its own ends.
    std::vector<double> Cuts(const TCadPoint3D& a, const TCadPoint3D& b) const;
    bool MeetsEdgesOf(const Region& other) const;

private:
    struct Edge {
        TCadPoint3D Start, End;
    };
    static std::vector<Edge> EdgesOf(const Rings& rings);
    static BoxTree TreeOf(const std::vector<Edge>& edges);

    Rings fRings;
    std::vector<PolygonTester> fTesters;  // of the rings
    std::vector<Edge> fEdges;
    BoxTree fTree;
};

// A point well inside an area, away from its holes.
TCadPoint3D PointInside(const Rings& rings);

}  // namespace cad
