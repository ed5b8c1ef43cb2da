#pragma once
#include "COMMON/CAD/geometry/Arcs.h"

namespace cad {

struct BulgeVertex {
    TCadPoint3D Point;
    double Bulge = 0;  // of the segment that begins here
};

struct PolyarcSegment {
    TCadPoint3D A, B;
    std::optional<Arc> Curve;

    TCadPoint3D At(double share) const;               // 0 is A, 1 is B
    double ShareNearest(const TCadPoint3D& p) const;  // of its point that is nearest in plan
};

// Without those that have no length.
std::vector<PolyarcSegment> SegmentsOf(const std::vector<BulgeVertex>& line, bool isClosed);

// Where the lines and the full circles on which the two lie cross or touch in plan. None where they coincide.
TCadPoint3DArray ProlongedCrossings(const PolyarcSegment& one, const PolyarcSegment& two);

}  // namespace cad
