#include "APPS/Fieldor/stations/TargetReading.h"

#include <cmath>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/stations/StationBook.h"

namespace fieldor {

namespace book = station_book;

TargetReading ReadTarget(platform::Table& station, platform::Table& row) {
    return {.isHorizontal = StationHeader(station).IsHorizontal(),
            .isHeightDifference = StationHeader(station).HasHeightDifferences(),
            .direction = row[book::kDirection].Number(),
            .distance = row[book::kDistance].Number(),
            .vertical = row[book::kVertical].Number(),
            .targetHeight = row[book::kTargetHeight].Number(),
            .aside = row[book::kAside].Number().value_or(0),
            .along = row[book::kAlong].Number().value_or(0)};
}

bool TargetReading::IsImpossible() const {
    return isHeightDifference && !isHorizontal && distance > 0.0 && std::abs(vertical.value_or(0)) > *distance;
}

bool TargetReading::IsTakenAsLevel() const { return !isHorizontal && !vertical && distance.value_or(0) > 0; }

std::optional<double> GetHorizontalDistance(const TSetup& setup, const TargetReading& r) {
    double d = r.distance.value_or(0);
    if (d <= 0 || r.IsImpossible()) return {};
    if (!r.isHorizontal && r.vertical)
        d = r.isHeightDifference ? std::sqrt(d * d - *r.vertical * *r.vertical)
                                 : d * std::cos(VertAngleToElev(setup, *r.vertical).Radians());
    d += r.along;
    if (d <= 0) return {};
    return std::hypot(d, r.aside);
}

std::optional<Angle> GetObservedDirection(const TSetup& setup, const TargetReading& r) {
    if (!r.direction) return {};
    Angle direction = AngleToRad(setup, *r.direction);
    if (!r.isHeightDifference && r.vertical && IsFaceTwo(setup, *r.vertical))
        direction = FullCircle(direction - Angle::FromGon(200));
    if (const auto d = GetHorizontalDistance(setup, r))
        direction = direction + Angle::FromRadians(std::asin(r.aside / *d));
    return direction;
}

std::optional<double> GetObservedHeightDifference(const TSetup& setup, const TargetReading& r) {
    const auto d = GetHorizontalDistance(setup, r);
    if (!r.vertical || !d) return {};
    if (r.isHeightDifference) return r.vertical;
    const Angle elevation = VertAngleToElev(setup, *r.vertical);
    // Straight up or down, as a circle that reads 0 says, only the slope itself tells the height.
    if (std::abs(std::cos(elevation.Radians())) < 1e-9 && *d > 1e-6) return {};
    return *d * std::tan(elevation.Radians()) + CurvRefrCorr(setup, elevation, *d);
}

TargetReading InFaceOne(const TSetup& setup, TargetReading r) {
    if (r.isHeightDifference || !r.vertical || !IsFaceTwo(setup, *r.vertical)) return r;
    r.vertical = ElevToVertAngle(setup, VertAngleToElev(setup, *r.vertical));
    if (r.direction) r.direction = RadToAngle(setup, FullCircle(AngleToRad(setup, *r.direction) - Angle::FromGon(200)));
    return r;
}

TargetReading ToThePoint(const TSetup& setup, const TargetReading& r) {
    if (r.aside == 0 && r.along == 0) return r;
    TargetReading direct = InFaceOne(setup, r);
    direct.aside = direct.along = 0;
    if (const auto direction = GetObservedDirection(setup, r))
        direct.direction = RadToAngle(setup, FullCircle(*direction));
    if (const auto d = GetHorizontalDistance(setup, r))
        direct.distance = r.isHorizontal ? *d : SlopeDistance(setup, r, *d);
    return direct;
}

double VerticalReadingTo(const TSetup& setup, double dh, double d) {
    Angle elevation = Angle::FromRadians(std::atan2(dh, d));
    // The correction is millimetres, and hardly depends on the angle.
    for (int i = 0; i < 3; ++i) elevation = Angle::FromRadians(std::atan2(dh - CurvRefrCorr(setup, elevation, d), d));
    return ElevToVertAngle(setup, elevation);
}

double SlopeDistance(const TSetup& setup, const TargetReading& r, double d) {
    if (!r.vertical) return d;
    return r.isHeightDifference ? std::hypot(d, *r.vertical)
                                : d / std::cos(VertAngleToElev(setup, *r.vertical).Radians());
}

bool GivesHeight(const TSetup& setup, const TargetReading& r) {
    return r.targetHeight && (*r.targetHeight != 0 || setup.ObliczHt0);
}

PicketErrors ComputePicketErrors(const TSetup& setup, double d, double dh) {
    // Over 10 km the centring error, which the point shares with its station, doesn't count.
    const double md = DistanceErrorAt(setup, d), mk = DirectionErrorAt(setup, 10000).Radians();
    const double elevation = std::atan2(dh, d);
    const double fromLength = md * std::sin(elevation), fromAngle = d * std::cos(elevation) * kVerticalError.Radians();
    return {std::hypot(md, mk * d),
            std::hypot(std::hypot(fromLength, fromAngle), kInstrumentHeightError, kTargetHeightError)};
}

}  // namespace fieldor
