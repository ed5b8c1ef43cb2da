#pragma once
#include <array>
#include <cmath>

#include "APPS/Fieldor/core/geometry/Plane.h"

// A position from observations: resection, least squares and the similarity between two sets of points.
namespace fieldor {

// What was observed says a·dX + b·dY = l about the corrections of an approximate position. All three are divided by
// the observation's a-priori error.
struct PointEquation {
    double a, b, l;
};
struct PointCorrection {
    double dX, dY;
    double m0;      // unit-weight error
    double mx, my;  // errors of the coordinates
    double Mp() const { return std::hypot(mx, my); }
};
// Nothing when the equations leave the point free to move.
std::optional<PointCorrection> LeastSquares(std::span<const PointEquation> equations);

struct Sight {
    double X, Y;  // of a known point
    Angle direction;
};
// The point from which three known points are seen in these directions, read clockwise from any zero. Nothing when two
// points or two directions are the same, or when the new point lies on the circle through the three: from all its
// points they are seen alike.
std::optional<PointXY> Resection(const std::array<Sight, 3>& sights);

// Shifts, turns and scales a plane.
struct SimilarityParams {
    PointXY from, to;  // the centres of the two sets of points
    double a, b;       // scale times cosine and sine of the turn
};
// Takes `local` as near to `reference` as it gets. Nothing for fewer than two different points.
std::optional<SimilarityParams> FitSimilarityTransform(std::span<const PointXY> local,
                                                       std::span<const PointXY> reference);
PointXY ApplySimilarityTransform(const SimilarityParams& params, PointXY point);

}  // namespace fieldor
