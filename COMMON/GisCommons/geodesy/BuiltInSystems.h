#pragma once
#include <QString>

#include "COMMON/GisCommons/kernel/PlaneSystem.h"

// Converts points between two systems that are chosen by name, the source and the target, and WGS 84. X points north
// and Y east, in metres. The choice holds for the whole program until the next one.
namespace gis {

struct GeographicDegrees {
    Real Lat = 0, Lon = 0;
};

// The names that FindPlaneSystem() knows, also with " ETRF89" behind them; no UTM zone.
bool IsBuiltInSystemName(const QString& Name);

// These names and UTM zones ("WGS 84 / UTM zone 34N"). " ETRF89" behind a name of 1992 or 2000 chooses that datum. With
// `Correction` coordinates of 1965 are those kept in the register, not those of the formulas. False for an unknown
// name: conversions fail then.
bool SetSourceSystem(const QString& Name, bool Correction);
bool SetTargetSystem(const QString& Name, bool Correction);

std::expected<PlaneXY, GeoError> TransformPointSourceToTarget(double X, double Y);
std::expected<GeographicDegrees, GeoError> BuiltInSourceToGeographic(double X, double Y);
std::expected<PlaneXY, GeoError> BuiltInGeographicToTarget(double Lat, double Lon);

// The map alone: without change of datum and correction.
std::expected<GeographicDegrees, GeoError> PlaneToGeographicSource(Real X, Real Y);
std::expected<PlaneXY, GeoError> GeographicToPlaneTarget(Real Lat, Real Lon);

// Where the last point of TransformPointSourceToTarget() lies, on the target's datum.
extern double LastLatitude, LastLongitude;

}  // namespace gis
