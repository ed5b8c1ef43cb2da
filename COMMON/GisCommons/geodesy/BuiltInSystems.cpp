#include "COMMON/GisCommons/geodesy/BuiltInSystems.h"

#include "COMMON/GisCommons/geodesy/Corrections1965.h"
#include "COMMON/Misc/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace gis {

double LastLatitude = 0, LastLongitude = 0;

namespace {

const QString kEtrf89 = u" ETRF89"_s;

struct Slot {
    std::optional<PlaneSystem> system;
    int correctedZone = 0;  // of 1965; 0: none
};
Slot source, target;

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

bool Load(Slot& slot, const QString& name, bool correction) {
    slot = {LoadSystemParameters(name), 0};
    if (slot.system && correction && name.startsWith("1965/"_L1)) slot.correctedZone = name[5].digitValue();
    return slot.system.has_value();
}

std::expected<Geodetic, GeoError> PlaceOfSource(double X, double Y) {
    if (!source.system) return std::unexpected(GeoError::NoSystem);
    std::expected<PlaneXY, GeoError> point = PlaneXY{X, Y};
    if (source.correctedZone) point = Apply1965Correction(*point, source.correctedZone, Direction1965::StoredToFormula);
    if (!point) return std::unexpected(point.error());
    return FromPlane(*source.system, *point);
}

std::expected<PlaneXY, GeoError> MapOfTarget(const Geodetic& place) {
    const auto point = ToPlane(*target.system, place);
    if (!point || !target.correctedZone) return point;
    return Apply1965Correction(*point, target.correctedZone, Direction1965::FormulaToStored);
}

GeographicDegrees Degrees(const Geodetic& place) { return {ToDegrees(place.latitude), ToDegrees(place.longitude)}; }

}  // namespace

bool IsBuiltInSystemName(const QString& Name) { return Find(WithoutDatum(Name)); }

bool SetSourceSystem(const QString& Name, bool Correction) { return Load(source, Name, Correction); }
bool SetTargetSystem(const QString& Name, bool Correction) { return Load(target, Name, Correction); }

std::expected<PlaneXY, GeoError> TransformPointSourceToTarget(double X, double Y) {
    if (!target.system) return std::unexpected(GeoError::NoSystem);
    const auto place = PlaceOfSource(X, Y);
    if (!place) return std::unexpected(place.error());
    const auto moved = ChangeDatumOfMap(*place, source.system->datum, target.system->datum);
    if (!moved) return std::unexpected(moved.error());
    LastLatitude = double(ToDegrees(moved->latitude));
    LastLongitude = double(ToDegrees(moved->longitude));
    return MapOfTarget(*moved);
}

std::expected<GeographicDegrees, GeoError> BuiltInSourceToGeographic(double X, double Y) {
    const auto place = PlaceOfSource(X, Y);
    if (!place) return std::unexpected(place.error());
    const auto moved = ChangeDatumOfMap(*place, source.system->datum, Datum::Wgs84);
    if (!moved) return std::unexpected(moved.error());
    return Degrees(*moved);
}

std::expected<PlaneXY, GeoError> BuiltInGeographicToTarget(double Lat, double Lon) {
    if (!target.system) return std::unexpected(GeoError::NoSystem);
    const auto moved = ChangeDatumOfMap({FromDegrees(Lat), FromDegrees(Lon)}, Datum::Wgs84, target.system->datum);
    if (!moved) return std::unexpected(moved.error());
    return MapOfTarget(*moved);
}

std::expected<GeographicDegrees, GeoError> PlaneToGeographicSource(Real X, Real Y) {
    if (!source.system) return std::unexpected(GeoError::NoSystem);
    const auto place = FromPlane(*source.system, {X, Y});
    if (!place) return std::unexpected(place.error());
    return Degrees(*place);
}

std::expected<PlaneXY, GeoError> GeographicToPlaneTarget(Real Lat, Real Lon) {
    if (!target.system) return std::unexpected(GeoError::NoSystem);
    return ToPlane(*target.system, {FromDegrees(Lat), FromDegrees(Lon)});
}

}  // namespace gis
