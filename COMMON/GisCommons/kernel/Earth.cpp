/*
 * Converts between geodetic, geocentric and isometric positions on a given ellipsoid. The
 * geocentric pair carries the height along; the isometric pair drops it and returns 0.
 */
#include "COMMON/GisCommons/kernel/Earth.h"

namespace gis {

Geocentric ToGeocentric(const Ellipsoid& ellipsoid, const Geodetic& point) {
    const Real e2 = ellipsoid.SquaredEccentricity();
    const Real sine = std::sin(point.latitude), cosine = std::cos(point.latitude);
    const Real normal = ellipsoid.a / std::sqrt(1 - e2 * sine * sine);
    const Real fromAxis = (normal + point.height) * cosine;
    return {fromAxis * std::cos(point.longitude), fromAxis * std::sin(point.longitude),
            (normal * (1 - e2) + point.height) * sine};
}

std::expected<Geodetic, GeoError> ToGeodetic(const Ellipsoid& ellipsoid, const Geocentric& point) {
    const Real a = ellipsoid.a, b = a * (1 - ellipsoid.f), e2 = ellipsoid.SquaredEccentricity();
    const Real fromAxis = std::hypot(point.x, point.y), radius = std::hypot(fromAxis, point.z);
    // Written as a negation so that NaN is refused too.
    if (!(radius > a / 2 && radius < 1e9L)) return std::unexpected(GeoError::OutsideArea);

    // Bowring's formula. Each pass shrinks the error some thousandfold; near the surface the first leaves a micrometre.
    Real latitude = 0, reduced = std::atan2(point.z * a, fromAxis * b);
    for (int pass = 0; pass < 4; ++pass) {
        latitude = std::atan2(point.z + e2 / (1 - e2) * b * std::pow(std::sin(reduced), 3),
                              fromAxis - e2 * a * std::pow(std::cos(reduced), 3));
        reduced = std::atan2(b * std::sin(latitude), a * std::cos(latitude));
    }
    const Real sine = std::sin(latitude), cosine = std::cos(latitude);
    // This form of the height has no division by the cosine and so holds at the poles: there
    // fromAxis is 0, z is b, and a · sqrt(1 - e2) is b as well, which gives 0.
    return Geodetic{latitude, std::atan2(point.y, point.x),
                    fromAxis * cosine + point.z * sine - a * std::sqrt(1 - e2 * sine * sine)};
}

// At a pole the isometric latitude is infinite, so callers have to exclude it beforehand.
Complex ToIsometric(const Ellipsoid& ellipsoid, const Geodetic& point) {
    return {IsometricLatitude(ellipsoid, point.latitude), point.longitude};
}

Geodetic FromIsometric(const Ellipsoid& ellipsoid, Complex point) {
    return {GeodeticLatitude(ellipsoid, point.real()), point.imag()};
}

}  // namespace gis
