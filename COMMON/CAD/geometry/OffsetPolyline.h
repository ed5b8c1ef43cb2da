#pragma once
#include "COMMON/CAD/geometry/CadPoint.h"

#include <optional>

namespace cad {

// The parallel of an open polyline or a closed outline (its first vertex not repeated), in plan. A positive distance
// lies to the right of the direction of travel: inside a clockwise outline. Corners stay sharp however far they reach;
// edges too short for the distance disappear. A vertex keeps its height; where several become one, they get the mean.
//
// None if nothing is left at that distance, or if the line would cross itself or come nearer to the original than
// asked, as where an outline falls apart. Only behind the ends of an open line it may.
std::optional<TCadPoint3DArray> OffsetPolyline(Vertices line, bool isClosed, double distance);

// Whether a parallel neither crosses itself nor comes nearer to its line than the distance. Behind the ends of an open
// line it may.
bool KeepsDistance(Vertices parallel, Vertices line, bool isClosed, double distance);

}  // namespace cad
