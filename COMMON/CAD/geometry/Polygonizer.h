#pragma once
#include "COMMON/CAD/geometry/CadPointList.h"
#include "COMMON/CAD/geometry/PlanarGraph.h"

#include <memory>

namespace cad {

// Turns loose segments into the closed polygons that they form. They may cross, touch, overlap, have free ends or miss
// each other by a tenth of a millimetre.
class TNvPolygonizer {
public:
    struct Polygon {
        TPointList Outline;                 // counter-clockwise, the first vertex not repeated, heights 0
        std::vector<const Polygon*> Holes;  // the polygons directly inside, which stand in the result themselves
    };
    using Polygons = std::vector<std::unique_ptr<Polygon>>;

    // Coordinates are rounded to 4 decimals.
    void AddVector(const TCadPoint3D& p1, const TCadPoint3D& p2);
    void AddVectors(Vertices vertices, bool isClosed);
    // Adds a closed outline, except that an edge which is there already, in either direction, is taken away instead: of
    // neighbours that are added so, the common edges disappear.
    void AddVectorsOrSubstarctIfExists(Vertices outline);

    void CreatePolygons();
    void CreateJoinPolygons();  // the same, with neighbours joined into one
    const Polygons& ResultPolygonsList() const { return fResult; }
    void DeletePolygon(int index);

private:
    int NodeAt(const TCadPoint3D& p);
    void FindHoles(const std::vector<int>& parts);  // the part of the drawing that each polygon belongs to

    NodeTable fNodes;
    std::vector<PlanarGraph::Line> fSources;
    std::unordered_multimap<std::uint64_t, int> fSourceOf;  // by the nodes at both ends; the first fIndexed of them
    int fIndexed = 0;
    Polygons fResult;
};

// Whether the point lies in the polygon; with `checkHoles` not in one of its holes.
bool PolygonWithHolesContains(const TNvPolygonizer::Polygon& polygon, bool checkHoles, double x, double y);

}  // namespace cad
