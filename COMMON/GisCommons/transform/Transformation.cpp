#include "COMMON/GisCommons/transform/Transformation.h"

#include <algorithm>
#include <limits>

#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;

namespace gis {

namespace {

constexpr double kNone = std::numeric_limits<double>::quiet_NaN();

std::optional<DatabaseSystem> FromDatabase(const QString& name) {
    auto& manager = misc::TProjectionsManager::The();
    if (!manager.CheckProjectionFiles(true)) return {};
    const misc::TProjectionData data = manager.GetProjectionDataByName(name);
    if (data.Name.isEmpty() || data.Proj4definition.isEmpty() || !manager.DownloadGridFromServerIfNeeded(data))
        return {};
    auto system = DatabaseSystem::Create(data, manager.GetGridShiftFilesPath());
    if (system) return std::move(*system);
    platform::Prompts::The().Tell(name + u": "_s + system.error(), platform::Prompts::Icon::Error);
    return {};
}

}  // namespace

std::optional<Transformation::Side> Transformation::Side::Of(const QString& name) {
    if (name.isEmpty()) return {};
    Side side;
    if (IsBuiltInSystemName(name)) {
        side.builtIn = BuiltInSystem::Find(name, true);
        if (!name.startsWith("1965/"_L1)) side.whole = FindPlaneSystem(name.toStdString());
    } else {
        side.database = FromDatabase(name);
    }
    return side.builtIn || side.database ? std::optional(std::move(side)) : std::nullopt;
}

std::optional<Transformation> Transformation::Between(const QString& source, const QString& target) {
    auto from = Side::Of(source);
    auto to = !from || target == source ? from : Side::Of(target);
    if (!to) return {};
    Transformation way;
    way.fSource = std::move(*from);
    way.fTarget = std::move(*to);
    return way;
}

std::expected<GeographicDegrees, GeoError> Transformation::SourceToGeographic(double X, double Y) const {
    if (fSource.builtIn) return fSource.builtIn->ToWgs84(X, Y);
    const MapPoint point{X, Y};
    GeoPoint place;
    fSource.database->ToWgs84({&point, 1}, {&place, 1});
    if (std::isnan(place.latitude)) return std::unexpected(GeoError::OutsideArea);
    return GeographicDegrees{place.latitude, place.longitude};
}

std::expected<PlaneXY, GeoError> Transformation::GeographicToTarget(double Lat, double Lon) const {
    if (fTarget.builtIn) return fTarget.builtIn->FromWgs84(Lat, Lon);
    const GeoPoint place{Lat, Lon};
    MapPoint point;
    fTarget.database->FromWgs84({&place, 1}, {&point, 1});
    if (std::isnan(point.X)) return std::unexpected(GeoError::OutsideArea);
    return PlaneXY{point.X, point.Y};
}

std::expected<PlaneXY, GeoError> Transformation::SourceToTarget(double X, double Y) const {
    if (fSource.builtIn && fTarget.builtIn) return fSource.builtIn->ConvertTo(*fTarget.builtIn, X, Y);
    const auto place = SourceToGeographic(X, Y);
    if (!place) return std::unexpected(place.error());
    return GeographicToTarget(double(place->Lat), double(place->Lon));
}

std::size_t Transformation::SourceToGeographic(std::span<const MapPoint> points, std::span<GeoPoint> places) const {
    if (fSource.whole) return MapToWgs84(*fSource.whole, points, places);
    if (fSource.database) {
        fSource.database->ToWgs84(points, places);
    } else {
        std::ranges::transform(points, places.begin(), [this](const MapPoint& p) {
            const auto place = SourceToGeographic(p.X, p.Y);
            return place ? GeoPoint{double(place->Lat), double(place->Lon)} : GeoPoint{kNone, kNone};
        });
    }
    return std::ranges::count_if(places, [](const GeoPoint& p) { return std::isnan(p.latitude); });
}

std::size_t Transformation::GeographicToTarget(std::span<const GeoPoint> places, std::span<MapPoint> points) const {
    if (fTarget.whole) return Wgs84ToMap(*fTarget.whole, places, points);
    if (fTarget.database) {
        fTarget.database->FromWgs84(places, points);
    } else {
        std::ranges::transform(places, points.begin(), [this](const GeoPoint& p) {
            const auto point = GeographicToTarget(p.latitude, p.longitude);
            return point ? MapPoint{double(point->X), double(point->Y)} : MapPoint{kNone, kNone};
        });
    }
    return std::ranges::count_if(points, [](const MapPoint& p) { return std::isnan(p.X); });
}

}  // namespace gis
