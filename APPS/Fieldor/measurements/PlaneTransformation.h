#pragma once
#include "APPS/Fieldor/core/geometry/Estimators.h"

// Between two plane systems that have points in common.
namespace fieldor {

struct FitPoint {
    PointXY primary, secondary;  // the same point in both systems
};

// xt = X0 + x·A1 + y·A2, yt = Y0 + y·A3 + x·A4
struct AffineParams {
    double X0, Y0, A1, A2, A3, A4;
};

std::optional<SimilarityParams> FitSimilarity(std::span<const FitPoint> points);  // as FitSimilarityTransform
std::optional<AffineParams> FitAffine(std::span<const FitPoint> points);          // nothing for points on one line
PointXY ApplyAffine(const AffineParams& params, PointXY point);

// The transformation error m of that many points with that sum of squared residuals; 0 when none is left over.
double FitError(double sumOfSquares, int points);

// The point with Hausbrandt's correction: the residuals of all fit points, weighted by the squares of their distances.
PointXY HausbrandtCorrection(const SimilarityParams& params, std::span<const FitPoint> fit, PointXY point);

}  // namespace fieldor
