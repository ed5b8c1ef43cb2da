#pragma once
#include "COMMON/CAD/model/ICadModel.h"

namespace cad {

struct SplitParts {
    Ref<ICadModelPolylineEntity> Part1, Part2;  // the second is null where a closed line became one open one
};

// Splits a polyline at its point nearest to `refPoint`, which both parts get, with its height on the line; a vertex
// less than a millimetre away takes its place. A closed line becomes one open line from there all the way round. The
// parts are drawn as the line was and keep its attributes, but have no handle and no holes.
//
// None at an end of an open line, and for a polyarc with arcs.
std::optional<SplitParts> SplitPolylineAtPoint(const ICadModelPolylineEntity& polyline, const TCadPoint3D& refPoint);

}  // namespace cad
