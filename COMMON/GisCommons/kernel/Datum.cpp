/*
 * Moves positions between datums by way of geocentric coordinates, with WGS 84 as the hub: each
 * other datum has one step to it and one from it. ChangeDatum chains these steps between the
 * ellipsoids of the two datums. ChangeDatumOfMap wraps it for points without a real height and
 * first finds the height to start from.
 */
#include "COMMON/GisCommons/kernel/Datum.h"

namespace gis {
namespace {

// point + shift + change · (point - centre), where `change` is the scale and the rotations less the identity.
struct Similarity {
    Geocentric centre, shift;
    Geocentric change[3];

    // Works with small differences from the identity, so the large coordinates pass through almost
    // untouched. At the centre, `along` gives 0 and only the shift remains.
    Geocentric operator()(const Geocentric& p) const {
        const Geocentric d{p.x - centre.x, p.y - centre.y, p.z - centre.z};
        const auto along = [&](const Geocentric& row) { return row.x * d.x + row.y * d.y + row.z * d.z; };
        return {p.x + shift.x + along(change[0]), p.y + shift.y + along(change[1]), p.z + shift.z + along(change[2])};
    }
};

constexpr Similarity kEtrf89ToWgs84{
    {3696570.6591L, 1297521.5905L, 5011111.1273L},
    {-0.0322L, -0.0347L, -0.0507L},
    {{-5.102e-8L, -7.46e-9L, 4.804e-8L}, {7.46e-9L, -5.102e-8L, 6.152e-8L}, {-4.804e-8L, -6.152e-8L, -5.102e-8L}}};
constexpr Similarity kWgs84ToEtrf89{
    {3696570.6268L, 1297521.5559L, 5011111.0767L},
    {0.0322L, 0.0347L, 0.0507L},
    {{5.102e-8L, 7.46e-9L, -4.804e-8L}, {-7.46e-9L, 5.102e-8L, -6.152e-8L}, {4.804e-8L, 6.152e-8L, 5.102e-8L}}};
// The centre is the negated shift, so p - centre equals p + shift: the point is shifted first,
// then turned and scaled. The way back has its centre at 0 and does it in the opposite order, so
// keep the two as a pair.
constexpr Similarity k1942ToWgs84{{-33.4297L, 146.5746L, 76.2865L},
                                  {33.4297L, -146.5746L, -76.2865L},
                                  {{-8.4078048e-7L, -4.08959962e-6L, -2.5614575e-7L},
                                   {4.08960007e-6L, -8.4078196e-7L, 1.73888389e-6L},
                                   {2.5613864e-7L, -1.73888494e-6L, -8.4077363e-7L}}};
constexpr Similarity kWgs84To1942{{0, 0, 0},
                                  {-33.4297L, 146.5746L, 76.2865L},
                                  {{8.407644e-7L, 4.08960694e-6L, 2.5613907e-7L},
                                   {-4.0896065e-6L, 8.4076292e-7L, -1.73888787e-6L},
                                   {-2.5614618e-7L, 1.73888682e-6L, 8.4077125e-7L}}};

}  // namespace

const Ellipsoid& EllipsoidOf(Datum datum) { return datum == Datum::Pulkovo1942 ? kKrasovsky : kGrs80; }

Geocentric GeocentricEtrf89ToWgs84(const Geocentric& point) { return kEtrf89ToWgs84(point); }
Geocentric GeocentricWgs84ToEtrf89(const Geocentric& point) { return kWgs84ToEtrf89(point); }
Geocentric Geocentric1942ToWgs84(const Geocentric& point) { return k1942ToWgs84(point); }
Geocentric GeocentricWgs84To1942(const Geocentric& point) { return kWgs84To1942(point); }

std::expected<Geodetic, GeoError> ChangeDatum(const Geodetic& point, Datum from, Datum to) {
    // Returns the very same numbers, without the rounding of a trip through geocentric
    // coordinates.
    if (from == to) return point;
    Geocentric place = ToGeocentric(EllipsoidOf(from), point);
    if (from == Datum::Etrf89) place = GeocentricEtrf89ToWgs84(place);
    if (from == Datum::Pulkovo1942) place = Geocentric1942ToWgs84(place);
    // Must follow the steps to WGS 84: from ETRF89 to 1942 a point takes one step of each kind.
    if (to == Datum::Etrf89) place = GeocentricWgs84ToEtrf89(place);
    if (to == Datum::Pulkovo1942) place = GeocentricWgs84To1942(place);
    return ToGeodetic(EllipsoidOf(to), place);
}

std::expected<Geodetic, GeoError> ChangeDatumOfMap(const Geodetic& point, Datum from, Datum to, Real height) {
    Geodetic start{point.latitude, point.longitude, height};
    if (from == Datum::Pulkovo1942 && to != from) {
        const auto tried = ChangeDatum(start, from, Datum::Wgs84);
        if (!tried) return tried;
        // If a trial from height 0 ends 30 m above WGS 84, the real start is at -30 m and ends at
        // about 0. One correction is enough, as both heights grow almost equally.
        start.height -= tried->height - height;
    }
    auto moved = ChangeDatum(start, from, to);
    if (moved) moved->height = point.height;
    return moved;
}

}  // namespace gis
