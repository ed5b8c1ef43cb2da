#pragma once
#include "COMMON/CAD/geometry/CadPoint.h"

#include <cstdint>
#include <unordered_map>

namespace cad {

// Gives points numbers. Points within a tenth of a millimetre get the same one, and the place of the first of them.
class NodeTable {
public:
    int At(const TCadPoint3D& p);
    const TCadPoint3D& operator[](int node) const { return fPoints[node]; }
    int Count() const { return int(fPoints.size()); }

private:
    TCadPoint3DArray fPoints;
    std::vector<int> fNextInCell;
    std::unordered_map<std::uint64_t, int> fLastInCell;
};

// Straight lines between nodes that meet only at nodes: whatever crosses, touches or overlaps is cut there. Lines with
// a free end are gone.
class PlanarGraph {
public:
    struct Line {
        int From, To;
    };
    // The nodes round a face, with the face on the left. The outer side of a connected part is a face too, its area
    // is the only one that runs clockwise.
    using Face = std::vector<int>;

    PlanarGraph(NodeTable nodes, std::vector<Line> lines);

    const TCadPoint3D& Place(int node) const { return fNodes[node]; }
    std::vector<Face> Faces() const;  // in the order of their first lines
    std::vector<int> Parts() const;   // for every node a number that it shares with the nodes connected to it

private:
    void DropRepeated();
    bool CutWhereTheyMeet();  // tells whether it cut any
    void DropFreeEnds();

    NodeTable fNodes;
    std::vector<Line> fLines;
};

}  // namespace cad
