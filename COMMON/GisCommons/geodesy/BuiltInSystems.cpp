#include "COMMON/GisCommons/geodesy/BuiltInSystems.h"

#include "COMMON/GisCommons/geodesy/Corrections1965.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

using namespace Qt::StringLiterals;

namespace gis {

namespace {

const QString kEtrf89 = u" ETRF89"_s;

QString WithoutDatum(QString name) {
    if (const auto at = name.indexOf(kEtrf89); at >= 0) name.remove(at, kEtrf89.size());
    return name;
}

const PlaneSystem* Find(const QString& name) { return FindPlaneSystem(name.toStdString()); }

std::optional<PlaneSystem> UtmZone(QString name) {
    name.remove(u"WGS 84 / UTM zone "_s);
    const double zone = misc::StrToFloatLoose(name);
    if (!(zone >= 1 && zone <= 60)) return {};
    return PlaneSystem{Datum::Wgs84, 6 * std::trunc(zone) - 183, 0.9996L, name.contains(u'N') ? 0.0L : 1e7L, 500000};
}

std::optional<PlaneSystem> LoadSystemParameters(const QString& name) {
    const bool choosesDatum = name.startsWith("2000/"_L1) || name.startsWith("1992"_L1);
    const PlaneSystem* found = Find(choosesDatum ? WithoutDatum(name) : name);
    if (!found) return name.contains("UTM"_L1) ? UtmZone(name) : std::nullopt;
    PlaneSystem system = *found;
    if (choosesDatum && name.contains(kEtrf89)) system.datum = Datum::Etrf89;
    return system;
}

GeographicDegrees Degrees(const Geodetic& place) { return {ToDegrees(place.latitude), ToDegrees(place.longitude)}; }

}  // namespace

bool IsBuiltInSystemName(const QString& Name) { return Find(WithoutDatum(Name)); }

std::optional<BuiltInSystem> BuiltInSystem::Find(const QString& Name, bool Correction) {
    const auto map = LoadSystemParameters(Name);
    if (!map) return {};
    BuiltInSystem system;
    system.fMap = *map;
    if (Correction && Name.startsWith("1965/"_L1)) system.fCorrectedZone = Name[5].digitValue();
    return system;
}

std::expected<GeographicDegrees, GeoError> BuiltInSystem::ToWgs84(double X, double Y) const {
    const auto place = PlaceOf(X, Y);
    if (!place) return std::unexpected(place.error());
    const auto moved = ChangeDatumOfMap(*place, fMap.datum, Datum::Wgs84);
    if (!moved) return std::unexpected(moved.error());
    return Degrees(*moved);
}

std::expected<PlaneXY, GeoError> BuiltInSystem::FromWgs84(double Lat, double Lon) const {
    const auto moved = ChangeDatumOfMap({FromDegrees(Lat), FromDegrees(Lon)}, Datum::Wgs84, fMap.datum);
    if (!moved) return std::unexpected(moved.error());
    return MapOf(*moved);
}

std::expected<PlaneXY, GeoError> BuiltInSystem::ConvertTo(const BuiltInSystem& target, double X, double Y) const {
    const auto place = PlaceOf(X, Y);
    if (!place) return std::unexpected(place.error());
    const auto moved = ChangeDatumOfMap(*place, fMap.datum, target.fMap.datum);
    if (!moved) return std::unexpected(moved.error());
    return target.MapOf(*moved);
}

std::expected<Geodetic, GeoError> BuiltInSystem::PlaceOf(double X, double Y) const {
    std::expected<PlaneXY, GeoError> point = PlaneXY{X, Y};
    if (fCorrectedZone) point = Apply1965Correction(*point, fCorrectedZone, Direction1965::StoredToFormula);
    if (!point) return std::unexpected(point.error());
    return FromPlane(fMap, *point);
}

std::expected<PlaneXY, GeoError> BuiltInSystem::MapOf(const Geodetic& place) const {
    const auto point = ToPlane(fMap, place);
    if (!point || !fCorrectedZone) return point;
    return Apply1965Correction(*point, fCorrectedZone, Direction1965::FormulaToStored);
}

}  // namespace gis
