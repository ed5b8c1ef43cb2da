#pragma once
#include "COMMON/GisCommons/geodesy/BuiltInSystems.h"
#include "COMMON/GisCommons/transform/DatabaseSystem.h"

namespace gis {

// Converts points between two systems chosen by name, the national ones and those of the projections database, and
// WGS 84. X points north and Y east. Coordinates of 1965 are those kept in the register.
class Transformation {
public:
    // The same name twice is for conversions between one system and WGS 84. Nothing when a system is unknown or can't
    // be used; of the latter the user was told.
    static std::optional<Transformation> Between(const QString& source, const QString& target);

    std::expected<GeographicDegrees, GeoError> SourceToGeographic(double X, double Y) const;
    std::expected<PlaneXY, GeoError> GeographicToTarget(double Lat, double Lon) const;
    std::expected<PlaneXY, GeoError> SourceToTarget(double X, double Y) const;

    // Many points at once; those of national systems come some forty times faster so. One that can't be converted
    // becomes NaN; their number is returned. Both spans are equally long.
    std::size_t SourceToGeographic(std::span<const MapPoint> points, std::span<GeoPoint> places) const;
    std::size_t GeographicToTarget(std::span<const GeoPoint> places, std::span<MapPoint> points) const;

private:
    struct Side {
        static std::optional<Side> Of(const QString& name);

        std::optional<BuiltInSystem> builtIn;  // else of the database
        std::optional<DatabaseSystem> database;
        const PlaneSystem* whole = nullptr;  // a built-in one whose points can be converted many at once
    };

    Side fSource, fTarget;
};

}  // namespace gis
