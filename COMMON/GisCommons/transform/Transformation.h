#pragma once
#include "COMMON/GisCommons/geodesy/BuiltInSystems.h"
#include "COMMON/GisCommons/kernel/Bulk.h"

// Converts points between two systems chosen by name, the national ones and those of the projections database, and
// WGS 84. X points north and Y east. The choice holds for the whole program until the next one.
namespace gis {

// Coordinates of 1965 are those kept in the register. Counts for the next choice.
extern bool Use1965Correction;

// The same name twice is for conversions between one system and WGS 84. False, and conversions fail, when a system is
// unknown or can't be used; of the latter the user was told.
bool SetupCoordinateTransformation(const QString& SourceName, const QString& TargetName);

std::expected<GeographicDegrees, GeoError> SourceToGeographic(double X, double Y);
std::expected<PlaneXY, GeoError> GeographicToTarget(double Lat, double Lon);
std::expected<PlaneXY, GeoError> SourceToTarget(double X, double Y);

// Many points at once; those of national systems come some forty times faster so. One that can't be converted becomes
// NaN; their number is returned. Both spans are equally long.
std::size_t SourceToGeographic(std::span<const MapPoint> points, std::span<GeoPoint> places);
std::size_t GeographicToTarget(std::span<const GeoPoint> places, std::span<MapPoint> points);

}  // namespace gis
