#include "COMMON/GisCommons/transform/Transformation.h"

#include <algorithm>
#include <limits>

#include "COMMON/GisCommons/transform/DatabaseSystem.h"
#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;

namespace gis {

bool Use1965Correction = true;

namespace {

constexpr double kNone = std::numeric_limits<double>::quiet_NaN();

// A built-in system is that of BuiltInSystems.h, on the same side.
struct Side {
    std::optional<DatabaseSystem> database;
    const PlaneSystem* whole = nullptr;  // a built-in one whose points can be converted many at once
};
struct {
    bool ready = false;
    Side source, target;
} chosen;

std::optional<Side> BuiltInSide(const QString& name, bool (*load)(const QString&, bool)) {
    if (!load(name, Use1965Correction)) return {};
    const bool corrected = Use1965Correction && name.startsWith("1965/"_L1);
    return Side{{}, corrected ? nullptr : FindPlaneSystem(name.toStdString())};
}

std::optional<Side> DatabaseSide(const QString& name) {
    auto& manager = misc::TProjectionsManager::The();
    if (!manager.CheckProjectionFiles(true)) return {};
    const misc::TProjectionData data = manager.GetProjectionDataByName(name);
    if (data.Name.isEmpty() || data.Proj4definition.isEmpty() || !manager.DownloadGridFromServerIfNeeded(data))
        return {};
    auto system = DatabaseSystem::Create(data, manager.GetGridShiftFilesPath());
    if (!system) {
        platform::Prompts::The().Tell(name + u": "_s + system.error(), platform::Prompts::Icon::Error);
        return {};
    }
    return Side{std::move(*system)};
}

std::optional<Side> Choose(const QString& name, bool (*load)(const QString&, bool)) {
    if (name.isEmpty()) return {};
    return IsBuiltInSystemName(name) ? BuiltInSide(name, load) : DatabaseSide(name);
}

}  // namespace

bool SetupCoordinateTransformation(const QString& SourceName, const QString& TargetName) {
    chosen = {};
    // A side that is not built in must not keep the built-in system of an earlier choice.
    SetSourceSystem({}, false);
    SetTargetSystem({}, false);
    auto source = Choose(SourceName, SetSourceSystem);
    if (!source) return false;
    auto target = TargetName == SourceName && source->database ? source : Choose(TargetName, SetTargetSystem);
    if (!target) return false;
    chosen = {true, std::move(*source), std::move(*target)};
    return true;
}

std::expected<GeographicDegrees, GeoError> SourceToGeographic(double X, double Y) {
    if (!chosen.ready) return std::unexpected(GeoError::NoSystem);
    if (!chosen.source.database) return BuiltInSourceToGeographic(X, Y);
    const MapPoint point{X, Y};
    GeoPoint place;
    chosen.source.database->ToWgs84({&point, 1}, {&place, 1});
    if (std::isnan(place.latitude)) return std::unexpected(GeoError::OutsideArea);
    return GeographicDegrees{place.latitude, place.longitude};
}

std::expected<PlaneXY, GeoError> GeographicToTarget(double Lat, double Lon) {
    if (!chosen.ready) return std::unexpected(GeoError::NoSystem);
    if (!chosen.target.database) return BuiltInGeographicToTarget(Lat, Lon);
    const GeoPoint place{Lat, Lon};
    MapPoint point;
    chosen.target.database->FromWgs84({&place, 1}, {&point, 1});
    if (std::isnan(point.X)) return std::unexpected(GeoError::OutsideArea);
    return PlaneXY{point.X, point.Y};
}

std::expected<PlaneXY, GeoError> SourceToTarget(double X, double Y) {
    if (chosen.ready && !chosen.source.database && !chosen.target.database) return TransformPointSourceToTarget(X, Y);
    const auto place = SourceToGeographic(X, Y);
    if (!place) return std::unexpected(place.error());
    return GeographicToTarget(double(place->Lat), double(place->Lon));
}

std::size_t SourceToGeographic(std::span<const MapPoint> points, std::span<GeoPoint> places) {
    if (chosen.source.whole) return MapToWgs84(*chosen.source.whole, points, places);
    if (chosen.source.database) {
        chosen.source.database->ToWgs84(points, places);
    } else {
        std::ranges::transform(points, places.begin(), [](const MapPoint& p) {
            const auto place = SourceToGeographic(p.X, p.Y);
            return place ? GeoPoint{double(place->Lat), double(place->Lon)} : GeoPoint{kNone, kNone};
        });
    }
    return std::ranges::count_if(places, [](const GeoPoint& p) { return std::isnan(p.latitude); });
}

std::size_t GeographicToTarget(std::span<const GeoPoint> places, std::span<MapPoint> points) {
    if (chosen.target.whole) return Wgs84ToMap(*chosen.target.whole, places, points);
    if (chosen.target.database) {
        chosen.target.database->FromWgs84(places, points);
    } else {
        std::ranges::transform(places, points.begin(), [](const GeoPoint& p) {
            const auto point = GeographicToTarget(p.latitude, p.longitude);
            return point ? MapPoint{double(point->X), double(point->Y)} : MapPoint{kNone, kNone};
        });
    }
    return std::ranges::count_if(points, [](const MapPoint& p) { return std::isnan(p.X); });
}

}  // namespace gis
