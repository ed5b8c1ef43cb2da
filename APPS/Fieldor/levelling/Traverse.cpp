#include "APPS/Fieldor/levelling/Traverse.h"

#include <cmath>
#include <numbers>

#include "APPS/Fieldor/core/geometry/Estimators.h"

namespace fieldor {
namespace {

const Angle kHalfCircle = Angle::FromRadians(std::numbers::pi);
const Angle kAllowed = Angle::FromDegrees(30.0 / 3600);

}  // namespace

std::optional<RowFault> FindMissing(std::span<const TraverseRow> rows, TraverseTie tie, bool heights) {
    const int last = int(rows.size()) - 1;
    for (int i = 0; i <= last; ++i) {
        const bool leadsOn = i < last || tie == TraverseTie::EndPoint;
        const bool oriented = tie == TraverseTie::PointsOnly ? i > 0 && i < last : leadsOn;
        if ((oriented || tie == TraverseTie::BothEnds) && !rows[i].left)
            return RowFault{i, QStringLiteral("Nie wprowadzono kąta"), traverse_row::kTurn};
        if (leadsOn && rows[i].side.value_or(0) <= 0)
            return RowFault{i, QStringLiteral("Nie wprowadzono boku"), traverse_row::kSide};
        if (leadsOn && heights && !rows[i].dH)
            return RowFault{i, QStringLiteral("Nie wprowadzono przewyższenia dH"), traverse_row::kRise};
    }
    return {};
}

TraversePath WalkTraverse(PointXY start, Angle azimuth, const TraverseLegs& legs) {
    TraversePath path{{start}, azimuth};
    for (const TraverseLeg& leg : legs) {
        path.azimuth = FullCircle(path.azimuth + leg.left - kHalfCircle);
        const PointXY from = path.points.back();
        path.points.push_back(
            {from.X + leg.d * std::cos(path.azimuth.Radians()), from.Y + leg.d * std::sin(path.azimuth.Radians())});
    }
    return path;
}

TraverseLegs WithAnglesCorrected(TraverseLegs legs, Angle misclosure, double last) {
    double sum = last > 0 ? 1 / last : 0;
    for (const TraverseLeg& leg : legs) sum += 1 / leg.d;
    for (TraverseLeg& leg : legs) leg.left = leg.left + misclosure * (1 / (leg.d * sum));
    return legs;
}

void CloseOn(PointXY end, std::vector<PointXY>& points, std::span<const double> sides) {
    const double fx = end.X - points.back().X, fy = end.Y - points.back().Y;
    double length = 0, way = 0;
    for (double side : sides) length += side;
    for (size_t i = 0; i < sides.size(); ++i) {
        way += sides[i];
        points[i + 1].X += fx * way / length;
        points[i + 1].Y += fy * way / length;
    }
}

bool FitBetweenEnds(PointXY end, std::vector<PointXY>& points) {
    const PointXY from = points.front(), to = points.back();
    if (std::min(DistXY(from.X, from.Y, to.X, to.Y), DistXY(from.X, from.Y, end.X, end.Y)) < 0.001) return false;
    const auto fit = FitSimilarityTransform(std::array{from, to}, std::array{from, end});
    for (PointXY& point : points) point = ApplySimilarityTransform(*fit, point);
    return true;
}

std::vector<double> HeightCorrections(int points, double misclosure, double step) {
    std::vector<double> corrections;
    for (double given = 0; int(corrections.size()) < points;) {
        if (std::abs(misclosure - given) >= std::abs(step) - 1e-9) given += step;
        corrections.push_back(given);
    }
    if (points > 0) corrections.back() = misclosure;
    return corrections;
}

Angle AllowedAngleMisclosure(int angles, double length) {
    return kAllowed * ((length > 1200 ? 1 : 2) * std::sqrt(angles));
}

double AllowedLinearMisclosure(int sides, double length) {
    if (sides <= 0) return 0;
    const double n = sides, across = kAllowed.Radians() * length;
    return std::sqrt(across * across * (n + 1) * (n + 2) / (12 * n) + 3.481e-5 * length + 0.01);
}

}  // namespace fieldor
