/*
 * Holds the table of national systems and converts between geodetic places and map coordinates. A
 * place becomes an isometric one, then a transverse Mercator map of the sphere, then one of the
 * ellipsoid by Krüger's series, and for some systems a stereographic map on top; the way back
 * undoes these steps in reverse. The two analytic functions check nothing, while ToPlane and
 * FromPlane add the limits and Convert joins them through a change of datum.
 */
#include "COMMON/GisCommons/kernel/PlaneSystem.h"

#include <algorithm>

namespace gis {
namespace {

// Zone 5 has its axis at 15° and the false easting 5500000, so the leading digit of an easting
// tells the zone.
constexpr PlaneSystem Zone2000(int zone) { return {Datum::Wgs84, zone * 3.0L, 0.999923L, 0, zone * 1e6L + 5e5L}; }
// The number is given apart from the axis because it depends on the width of the zones: the axis
// 15° belongs to zone 5 of 3° but to zone 3 of 6°.
constexpr PlaneSystem Zone1942(Real axis, int zone) { return {Datum::Pulkovo1942, axis, 1, 0, zone * 1e6L + 5e5L}; }

constexpr struct {
    std::string_view name;
    PlaneSystem system;
} kSystems[] = {
    {"2000/5", Zone2000(5)},
    {"2000/6", Zone2000(6)},
    {"2000/7", Zone2000(7)},
    {"2000/8", Zone2000(8)},
    {"1992", {Datum::Wgs84, 19, 0.9993L, -5300000, 500000}},
    {"1965/1", {Datum::Pulkovo1942, 21 + 5 / 60.0L, 0.9998L, 5467000, 4637000, 6382390.1649837L, 5610467.5770417L}},
    {"1965/2", {Datum::Pulkovo1942, 21 + 1810 / 3600.0L, 0.9998L, 5806000, 4603000, 6384119.4273046L, 5874939.874115L}},
    {"1965/3", {Datum::Pulkovo1942, 17 + 30 / 3600.0L, 0.9998L, 5999000, 3501000, 6384536.7935655L, 5939644.7701117L}},
    {"1965/4",
     {Datum::Pulkovo1942, 16 + 2420 / 3600.0L, 0.9998L, 5627000, 3703000, 6383155.1651299L, 5726819.6678288L}},
    {"1965/5", {Datum::Pulkovo1942, 18.95833333L, 0.999983L, -4700000, 237000}},
    {"GUGiK-80",
     {Datum::Pulkovo1942, 19 + 10 / 60.0L, 0.9997142857L, 500000, 500000, 6383515.6754446L, 5781989.9020447L}},
    {"1942/15", Zone1942(15, 5)},
    {"1942/18", Zone1942(18, 6)},
    {"1942/21", Zone1942(21, 7)},
    {"1942/24", Zone1942(24, 8)},
    {"1942/15(6)", Zone1942(15, 3)},
    {"1942/21(6)", Zone1942(21, 4)},
};

// Krüger's series between the sphere's transverse Mercator map and that of an ellipsoid.
struct Kruger {
    Real radius;
    std::array<Real, 4> toEllipsoid, toSphere;

    explicit Kruger(const Ellipsoid& ellipsoid) {
        const Real n = ellipsoid.ThirdFlattening(), n2 = n * n, n3 = n2 * n, n4 = n3 * n;
        radius = ellipsoid.a / (1 + n) * (1 + n2 / 4 + n4 / 64);
        toEllipsoid = {n / 2 - 2 * n2 / 3 + 5 * n3 / 16 + 41 * n4 / 180, 13 * n2 / 48 - 3 * n3 / 5 + 557 * n4 / 1440,
                       61 * n3 / 240 - 103 * n4 / 140, 49561 * n4 / 161280};
        toSphere = {-n / 2 + 2 * n2 / 3 - 37 * n3 / 96 + n4 / 360, -n2 / 48 - n3 / 15 + 437 * n4 / 1440,
                    -17 * n3 / 480 + 37 * n4 / 840, -4397 * n4 / 161280};
    }
};

// Must choose the same ellipsoid as EllipsoidOf, or the isometric latitude and the series would
// not fit together. The series are computed once, on the first call.
const Kruger& KrugerOf(Datum datum) {
    static const Kruger grs80(kGrs80), krasovsky(kKrasovsky);
    return datum == Datum::Pulkovo1942 ? krasovsky : grs80;
}

Complex FalseOrigin(const PlaneSystem& system) { return {system.falseNorthing, system.falseEasting}; }

}  // namespace

const PlaneSystem* FindPlaneSystem(std::string_view name) {
    const auto* row = std::ranges::find(kSystems, name, [](const auto& s) { return s.name; });
    return row == std::end(kSystems) ? nullptr : &row->system;
}

Complex MapOfIsometric(const PlaneSystem& system, Complex place) {
    const Real fromAxis = place.imag() - FromDegrees(system.axis);
    const Real north = std::sinh(place.real()), axial = std::cos(fromAxis);
    // On the axis the imaginary part is 0 and the real part is the latitude on the sphere. atan2
    // lets it pass 90° for places beyond the pole.
    const Complex sphere(std::atan2(north, axial), std::asinh(std::sin(fromAxis) / std::hypot(north, axial)));
    const Kruger& kruger = KrugerOf(system.datum);
    Complex map = kruger.radius * (sphere + SineSeries(kruger.toEllipsoid, sphere));
    // The centre gives 0 and so lands on the false origin. In 1965/1, a point 100 km north of it
    // moves about 2 m further out.
    if (system.sphere) map = 2 * system.sphere * std::tan((map - system.centre) / (2 * system.sphere));
    return map * system.scale + FalseOrigin(system);
}

Complex IsometricOfMap(const PlaneSystem& system, Complex map) {
    map = (map - FalseOrigin(system)) / system.scale;
    if (system.sphere) map = system.centre + 2 * system.sphere * std::atan(map / (2 * system.sphere));
    const Kruger& kruger = KrugerOf(system.datum);
    const Complex ellipsoid = map / kruger.radius;
    const Complex sphere = ellipsoid + SineSeries(kruger.toSphere, ellipsoid);
    // The formulas of the way there with the roles of the two coordinates exchanged.
    const Real east = std::sinh(sphere.imag()), axial = std::cos(sphere.real());
    return {std::asinh(std::sin(sphere.real()) / std::hypot(east, axial)),
            std::atan2(east, axial) + FromDegrees(system.axis)};
}

bool InReach(const PlaneSystem& system, Complex map) {
    // Needed for the far side of the earth: a place 180° from the axis lies on the axis again, but
    // beyond the pole, where the easting alone would pass.
    constexpr Real kPole = 9900000;  // some 100 km before it
    // Without scale and false origin, both limits are in metres of the unscaled map. NaN fails
    // each comparison.
    const Complex plain = (map - FalseOrigin(system)) / system.scale;
    if (system.sphere) return std::abs(plain) <= kReach;
    return std::abs(plain.imag()) <= kReach && std::abs(plain.real()) <= kPole;
}

std::expected<PlaneXY, GeoError> ToPlane(const PlaneSystem& system, const Geodetic& point) {
    // The sine of 95° is that of 85°, so without this check an impossible latitude would yield a
    // plausible map point.
    if (!(std::abs(point.latitude) < std::numbers::pi_v<Real> / 2)) return std::unexpected(GeoError::OutsideArea);
    const Complex map = MapOfIsometric(system, ToIsometric(EllipsoidOf(system.datum), point));
    if (!InReach(system, map)) return std::unexpected(GeoError::OutsideArea);
    return PlaneXY{map.real(), map.imag()};
}

std::expected<Geodetic, GeoError> FromPlane(const PlaneSystem& system, const PlaneXY& point) {
    const Complex map(point.X, point.Y);
    // Comes before the formulas, so that they never meet infinite or huge coordinates.
    if (!InReach(system, map)) return std::unexpected(GeoError::OutsideArea);
    return FromIsometric(EllipsoidOf(system.datum), IsometricOfMap(system, map));
}

std::expected<PlaneXY, GeoError> Convert(const PlaneSystem& from, const PlaneSystem& to, const PlaneXY& point) {
    const auto place = FromPlane(from, point);
    if (!place) return std::unexpected(place.error());
    // FromPlane gives height 0; within one datum the place comes back unchanged.
    const auto moved = ChangeDatumOfMap(*place, from.datum, to.datum);
    if (!moved) return std::unexpected(moved.error());
    return ToPlane(to, *moved);
}

}  // namespace gis
