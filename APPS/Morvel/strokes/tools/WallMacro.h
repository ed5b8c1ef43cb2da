#pragma once
#include "COMMON/CAD/bridge/Code.h"

namespace morvel {

// The macro by which the user of MicroStation draws pairs of strokes across a retaining wall, until he ends it.
cad::Basic RetainingWallMacro(double spacing);

}  // namespace morvel
