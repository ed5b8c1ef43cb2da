#pragma once
#include <span>

#include "COMMON/GisCommons/kernel/PlaneSystem.h"

// Whole maps at once. The results are those of the functions for single points to a micrometre, but come some hundred
// times faster for points in and around Poland, unless the datum changes. A point that can't be converted becomes NaN;
// the number of such points is returned. `results` is as long as `points` and may be the same place in memory.
namespace gis {

struct MapPoint {
    double X, Y;  // north and east, metres
};
struct GeoPoint {
    double latitude, longitude;  // WGS 84, degrees
};

std::size_t ConvertMap(const PlaneSystem& from, const PlaneSystem& to, std::span<const MapPoint> points,
                       std::span<MapPoint> results);
std::size_t MapToWgs84(const PlaneSystem& from, std::span<const MapPoint> points, std::span<GeoPoint> results);
std::size_t Wgs84ToMap(const PlaneSystem& to, std::span<const GeoPoint> points, std::span<MapPoint> results);

}  // namespace gis
