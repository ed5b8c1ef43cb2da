#pragma once
#include "COMMON/CAD/geometry/Polylines.h"

namespace cad {

// NearestPointOnPolyline() for many points beside one line, which stays as it is.
class PolylineFinder {
public:
    explicit PolylineFinder(Vertices line) : fEdges(line, false), fTree(fEdges.Tree()) {}
    PolylinePoint Nearest(const TCadPoint3D& p, Side side = Side::Any) const;

private:
    const Edges fEdges;
    const BoxTree fTree;
};

}  // namespace cad
