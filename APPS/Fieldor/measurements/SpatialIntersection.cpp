#include "APPS/Fieldor/measurements/SpatialIntersection.h"

#include "APPS/Fieldor/core/geometry/Reductions.h"

namespace fieldor {
namespace {

std::optional<double> RiseTo(const TSetup& setup, const PointXY& point, const SpatialSight& sight, Rise rise) {
    if (!sight.rise || rise == Rise::HeightDifference) return sight.rise;
    const Angle elevation = VertAngleToElev(setup, *sight.rise);
    const double distance = GroundDistXY(setup, point.X, point.Y, sight.station->X, sight.station->Y);
    constexpr double kUpright = 1e-5;  // there a sight tells no height
    if (distance == 0 || std::abs(std::cos(elevation.Radians())) < kUpright) return {};
    return distance * std::tan(elevation.Radians()) + CurvRefrCorr(setup, elevation, distance);
}

std::optional<double> HeightFrom(const TSetup& setup, const PointXY& point, const SpatialSight& sight, Rise rise) {
    const auto measured = RiseTo(setup, point, sight, rise);
    if (!sight.height || !measured || !sight.instrument) return {};
    const double height = *sight.height + *measured + *sight.instrument;
    return height == 0 ? std::nullopt : std::optional(height);  // points know no height of 0
}

}  // namespace

std::expected<SpatialPoint, QString> SpatialIntersection(const TSetup& setup, const SpatialSight& left,
                                                         const SpatialSight& right, Rise rise) {
    for (const SpatialSight* sight : {&left, &right})
        if (!sight->station || !sight->toNew || !sight->toOther)
            return std::unexpected(QStringLiteral("Za mało danych"));
    if (DistXY(left.station->X, left.station->Y, right.station->X, right.station->Y) <= 0)
        return std::unexpected(QStringLiteral("Punkty osnowy pokrywają się"));
    const auto direction = [&](const std::optional<double>& reading) { return AngleToRad(setup, *reading); };
    const auto point = CrossSights(*left.station, *right.station, direction(left.toOther) - direction(left.toNew),
                                   direction(right.toNew) - direction(right.toOther));
    if (!point) return std::unexpected(QStringLiteral("Zadanie nierozwiązywalne"));

    const auto fromLeft = HeightFrom(setup, *point, left, rise), fromRight = HeightFrom(setup, *point, right, rise);
    if (fromLeft && fromRight)
        return SpatialPoint{*point, (*fromLeft + *fromRight) / 2, std::abs(*fromLeft - *fromRight)};
    return SpatialPoint{*point, fromLeft ? fromLeft : fromRight};
}

}  // namespace fieldor
