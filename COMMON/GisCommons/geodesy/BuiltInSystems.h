#pragma once
#include <QString>
#include <optional>

#include "COMMON/GisCommons/kernel/PlaneSystem.h"

// Converts the points of the systems that the program knows by itself.
namespace gis {

struct GeographicDegrees {
    Real Lat = 0, Lon = 0;
};

// The names that FindPlaneSystem() knows, also with " ETRF89" behind them; no UTM zone.
bool IsBuiltInSystemName(const QString& Name);

// X points north and Y east, in metres.
class BuiltInSystem {
public:
    // These names and UTM zones ("WGS 84 / UTM zone 34N"). " ETRF89" behind a name of 1992 or 2000 chooses that datum.
    // With `Correction` coordinates of 1965 are those kept in the register, not those of the formulas.
    static std::optional<BuiltInSystem> Find(const QString& Name, bool Correction);

    std::expected<GeographicDegrees, GeoError> ToWgs84(double X, double Y) const;
    std::expected<PlaneXY, GeoError> FromWgs84(double Lat, double Lon) const;
    std::expected<PlaneXY, GeoError> ConvertTo(const BuiltInSystem& target, double X, double Y) const;

private:
    std::expected<Geodetic, GeoError> PlaceOf(double X, double Y) const;  // on the system's own datum
    std::expected<PlaneXY, GeoError> MapOf(const Geodetic& place) const;

    PlaneSystem fMap;
    int fCorrectedZone = 0;  // of 1965; 0: none
};

}  // namespace gis
