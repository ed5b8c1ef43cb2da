#pragma once
#include "COMMON/CAD/geometry/CadPoint.h"

namespace cad {

struct CenterLineRules {
    bool RunAlike = false;   // the lines are known to run the same way
    bool KeepClear = false;  // leave out places where one line bends closely round the way to the other
};

// The line midway between two lines, such as the banks of a ditch or the edges of a road, in the direction of the
// first, with the mean of their heights. Empty when either has fewer than two points.
TCadPoint3DArray PolylinesCenterLine(Vertices line, Vertices other, CenterLineRules rules = {});

}  // namespace cad
