#pragma once
#include <array>
#include <complex>
#include <expected>
#include <numbers>
#include <utility>

// Positions on the earth. Angles are in radians and lengths in metres; 80-bit numbers where the machine has them.
namespace gis {

using Real = long double;
using Complex = std::complex<Real>;

enum class GeoError {
    OutsideArea,  // no number, no place on the earth, or too far from the zone
    NoSystem,     // the coordinate system is not known
};

struct Geodetic {
    Real latitude = 0, longitude = 0, height = 0;
};
struct Geocentric {
    Real x = 0, y = 0, z = 0;
};

struct Ellipsoid {
    Real a;  // semi-major axis
    Real f;  // flattening
    constexpr Real SquaredEccentricity() const { return f * (2 - f); }
    constexpr Real ThirdFlattening() const { return f / (2 - f); }
};
inline constexpr Ellipsoid kGrs80{6378137, 1 / 298.257222101L};
inline constexpr Ellipsoid kWgs84{6378137, 1 / 298.257223563L};
inline constexpr Ellipsoid kKrasovsky{6378245, 1 / 298.3L};

constexpr Real FromDegrees(Real degrees) { return degrees * std::numbers::pi_v<Real> / 180; }
constexpr Real ToDegrees(Real radians) { return radians * 180 / std::numbers::pi_v<Real>; }

Geocentric ToGeocentric(const Ellipsoid& ellipsoid, const Geodetic& point);

// The longitude is in [-π, π]. Fails near the centre of the earth, where no latitude is defined.
std::expected<Geodetic, GeoError> ToGeodetic(const Ellipsoid& ellipsoid, const Geocentric& point);

// c[0] sin 2v + c[1] sin 4v + … : the form of all series between the latitudes of an ellipsoid and its sphere.
template <class Value>
Value SineSeries(const std::array<Real, 4>& c, Value v) {
    Value sine, cosine;
    if constexpr (std::is_same_v<Value, Complex>) {  // half the work of std::sin and std::cos
        const Real s = std::sin(2 * v.real()), c2 = std::cos(2 * v.real());
        const Real grown = std::exp(2 * v.imag()) / 2, shrunk = 0.25L / grown;
        sine = {s * (grown + shrunk), c2 * (grown - shrunk)};
        cosine = {c2 * (grown + shrunk), -s * (grown - shrunk)};
    } else {
        sine = std::sin(2 * v);
        cosine = std::cos(2 * v);
    }
    Value next = 0, afterNext = 0;
    for (std::size_t k = c.size(); k-- > 0;)
        afterNext = std::exchange(next, c[k] + Real(2) * cosine * next - afterNext);
    return next * sine;
}

// The isometric latitude and the longitude as one complex number. Every conformal map of the ellipsoid is an analytic
// function of it. The latitude must lie between the poles.
Complex ToIsometric(const Ellipsoid& ellipsoid, const Geodetic& point);
Geodetic FromIsometric(const Ellipsoid& ellipsoid, Complex point);

// The latitude alone, as a function that also takes complex numbers.
template <class Value>
Value IsometricLatitude(const Ellipsoid& ellipsoid, Value latitude) {
    const Real e = std::sqrt(ellipsoid.SquaredEccentricity());
    const Value sine = std::sin(latitude);
    return std::atanh(sine) - e * std::atanh(e * sine);
}
template <class Value>
Value GeodeticLatitude(const Ellipsoid& ellipsoid, Value isometric) {
    const Real n = ellipsoid.ThirdFlattening(), n2 = n * n, n3 = n2 * n, n4 = n3 * n;
    const std::array<Real, 4> fromConformal{
        2 * n - 2 * n2 / 3 - 2 * n3 + 116 * n4 / 45,
        7 * n2 / 3 - 8 * n3 / 5 - 227 * n4 / 45,
        56 * n3 / 15 - 136 * n4 / 35,
        4279 * n4 / 630,
    };
    const Value conformal = std::atan(std::sinh(isometric));
    return conformal + SineSeries(fromConformal, conformal);
}

}  // namespace gis
