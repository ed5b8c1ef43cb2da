#pragma once
#include "COMMON/GisCommons/kernel/Earth.h"

namespace gis {

enum class Datum { Etrf89, Wgs84, Pulkovo1942 };

const Ellipsoid& EllipsoidOf(Datum datum);  // GRS 80 for the first two

// Seven-parameter steps. Each has its own published coefficients; there and back a point returns within a micrometre.
Geocentric GeocentricEtrf89ToWgs84(const Geocentric& point);
Geocentric GeocentricWgs84ToEtrf89(const Geocentric& point);
Geocentric Geocentric1942ToWgs84(const Geocentric& point);
Geocentric GeocentricWgs84To1942(const Geocentric& point);

std::expected<Geodetic, GeoError> ChangeDatum(const Geodetic& point, Datum from, Datum to);

// For maps, whose points have no height above an ellipsoid: the point is taken to lie `height` above WGS 84, whichever
// datum it comes from. Otherwise it would drift by a millimetre each time it goes to another map and back. The height
// that it brings stays.
std::expected<Geodetic, GeoError> ChangeDatumOfMap(const Geodetic& point, Datum from, Datum to, Real height = 0);

}  // namespace gis
