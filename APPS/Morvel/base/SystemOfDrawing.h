#pragma once
#include "COMMON/CAD/geometry/CadPoint.h"
#include "COMMON/Misc/projections/ProjectionData.h"

namespace morvel {

// The enabled coordinate system that holds the most of these points of the host's drawing (x east, y north). Where
// several do, a zone of 2000 wins; without one the user is asked, once for each drawing. Empty when none holds any.
misc::TProjectionData SystemOfDrawing(std::span<const cad::TCadPoint3D> points);

}  // namespace morvel
