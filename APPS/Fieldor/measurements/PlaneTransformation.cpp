#include "APPS/Fieldor/measurements/PlaneTransformation.h"

namespace fieldor {

std::optional<SimilarityParams> FitSimilarity(std::span<const FitPoint> points) {
    std::vector<PointXY> primary, secondary;
    for (const FitPoint& point : points) {
        primary.push_back(point.primary);
        secondary.push_back(point.secondary);
    }
    return FitSimilarityTransform(primary, secondary);
}

std::optional<AffineParams> FitAffine(std::span<const FitPoint> points) {
    const double n = double(points.size());
    PointXY from, to;
    for (const auto& [p, s] : points) {
        from = {from.X + p.X / n, from.Y + p.Y / n};
        to = {to.X + s.X / n, to.Y + s.Y / n};
    }
    double xx = 0, yy = 0, xy = 0, xX = 0, yY = 0, xY = 0, yX = 0;
    for (const auto& [p, s] : points) {
        const double x = p.X - from.X, y = p.Y - from.Y, X = s.X - to.X, Y = s.Y - to.Y;
        xx += x * x, yy += y * y, xy += x * y;
        xX += x * X, yY += y * Y, xY += x * Y, yX += y * X;
    }
    const double D = xx * yy - xy * xy;
    constexpr double kOnALine = 1e-12;  // of the area that the points would span if they stood across each other
    if (!(D > kOnALine * (xx + yy) * (xx + yy))) return {};
    AffineParams a{.A1 = (xX * yy - yX * xy) / D,
                   .A2 = (xx * yX - xy * xX) / D,
                   .A3 = (xx * yY - xy * xY) / D,
                   .A4 = (xY * yy - yY * xy) / D};
    a.X0 = to.X - from.X * a.A1 - from.Y * a.A2;
    a.Y0 = to.Y - from.Y * a.A3 - from.X * a.A4;
    return a;
}

PointXY ApplyAffine(const AffineParams& a, PointXY p) {
    return {a.X0 + p.X * a.A1 + p.Y * a.A2, a.Y0 + p.Y * a.A3 + p.X * a.A4};
}

double FitError(double sumOfSquares, int points) { return points > 2 ? std::sqrt(sumOfSquares / (2 * points - 4)) : 0; }

PointXY HausbrandtCorrection(const SimilarityParams& params, std::span<const FitPoint> fit, PointXY point) {
    const PointXY plain = ApplySimilarityTransform(params, point);
    double weights = 0, dX = 0, dY = 0;
    for (const auto& [primary, secondary] : fit) {
        const double d = DistXY(plain.X, plain.Y, secondary.X, secondary.Y);
        if (d == 0) return plain;
        const PointXY computed = ApplySimilarityTransform(params, primary);
        const double w = 1 / (d * d);
        weights += w;
        dX += w * (secondary.X - computed.X);
        dY += w * (secondary.Y - computed.Y);
    }
    if (weights == 0) return plain;
    return {plain.X + dX / weights, plain.Y + dY / weights};
}

}  // namespace fieldor
