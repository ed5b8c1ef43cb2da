#pragma once

namespace fieldor {

// Where a route's slope changes: a parabola that touches both slopes. Grades are ratios, rising ones positive;
// distances are horizontal and in metres.
struct VerticalCurve {
    double startHeight;
    double gradeBefore, gradeAfter;
    double radius;

    double TangentLength() const;   // from either end to the vertex of the slopes
    double VertexOrdinate() const;  // between that vertex and the curve
    // On the curve, or on the slopes before and beyond it.
    double HeightAt(double fromStart) const;
};

}  // namespace fieldor
