/*
 * Carries a point one step between geographic, geocentric and plane coordinates. Each step picks
 * an ellipsoid or a plane system and leaves the mathematics to the gis kernel. Longer conversions
 * are chained by the caller, so the datum a step returns must be the one the next step expects.
 * Kernel errors go through Explained(), which gives them all the same text; a few checks made here
 * have a text of their own.
 */
#include "APPS/Fieldor/geodesy/Steps.h"

#include <algorithm>

#include "COMMON/GisCommons/geodesy/Corrections1965.h"

using namespace Qt::StringLiterals;
using namespace gis;

namespace fieldor {
namespace {

// The last value is the Y of the axial meridian, with the zone number in its millions: 21 gives 24
// / 6 = 4, hence 4500000, and 15 gives 3500000.
PlaneSystem System1942(double meridian) {
    return {Datum::Pulkovo1942, meridian, 1, 0, (meridian + 3) / 6 * 1000000 + 500000};
}

// Nothing for other zones than 5 to 8.
const PlaneSystem* System2000(double zone) {
    constexpr const char* kNames[] = {"2000/5", "2000/6", "2000/7", "2000/8"};
    // Compares the digit behind the slash with the zone as a double, so a fraction such as 20 / 3
    // or a NaN matches no name.
    const auto* name = std::ranges::find(kNames, zone, [](const char* n) { return n[5] - '0'; });
    return name == std::end(kNames) ? nullptr : FindPlaneSystem(*name);
}

Converted<const PlaneSystem*> System1965(int zone) {
    constexpr const char* kNames[] = {"1965/1", "1965/2", "1965/3", "1965/4", "1965/5"};
    if (zone >= 1 && zone <= 5) return FindPlaneSystem(kNames[zone - 1]);
    return std::unexpected(u"Bledny numer strefy. Nalezy podac liczbe z przedzialu (1-5)"_s);
}

}  // namespace

Geocentric BLH84ToXYZ42(const Geodetic& place) { return GeocentricWgs84To1942(ToGeocentric(kWgs84, place)); }

Geocentric BLH42ToXYZ84(const Geodetic& place) {
    const Real height = place.height == 0 ? 150 : place.height;
    return Geocentric1942ToWgs84(ToGeocentric(kKrasovsky, {place.latitude, place.longitude, height}));
}

Converted<Geodetic> XYZToBLH84(const Geocentric& place) { return Explained(ToGeodetic(kWgs84, place)); }
Converted<Geodetic> XYZToBLH42(const Geocentric& place) { return Explained(ToGeodetic(kKrasovsky, place)); }

Converted<PlaneXY> BLH42ToGK42(double meridian, const Geodetic& place) {
    return Explained(ToPlane(System1942(meridian), place));
}
Converted<Geodetic> GK42ToBLH42(double meridian, const PlaneXY& point) {
    return Explained(FromPlane(System1942(meridian), point));
}

Converted<PlaneXY> BLH84ToPL2000(const Geodetic& place, double meridian) {
    // Without a meridian the longitude goes to the nearest multiple of 3°: 19.4° gives floor(6.47
    // + 0.5) = 6, the zone of 18°, and 19.6° gives 7.
    const Real zone = meridian != 0 ? meridian / 3 : std::floor(ToDegrees(place.longitude) / 3 + 0.5L);
    const PlaneSystem* system = System2000(double(zone));
    return Explained(system ? ToPlane(*system, place) : std::unexpected(GeoError::OutsideArea));
}
Converted<Geodetic> PL2000ToBLH84(const PlaneXY& point) {
    const PlaneSystem* system = System2000(double(std::floor(point.Y / 1000000)));
    return Explained(system ? FromPlane(*system, point) : std::unexpected(GeoError::OutsideArea));
}

Converted<PlaneXY> BLH84ToPL1992(const Geodetic& place) {
    // Written as a negation so that a NaN longitude is refused too.
    if (!(std::abs(ToDegrees(place.longitude) - 19) <= 6))
        return std::unexpected(u"wspolrzedne z poza obszaru odwzorowania"_s);
    return Explained(ToPlane(*FindPlaneSystem("1992"), place));
}
Converted<Geodetic> PL1992ToBLH84(const PlaneXY& point) {
    return Explained(FromPlane(*FindPlaneSystem("1992"), point));
}

Converted<PlaneXY> BLH42ToZone65(int zone, const Geodetic& place, bool correct) {
    const auto system = System1965(zone);
    if (!system) return std::unexpected(system.error());
    const auto point = ToPlane(**system, place);
    // The correction works on plane coordinates, so it follows the projection here and precedes
    // the inverse one in Zone65ToBLH42(). A failed projection keeps its error.
    return Explained(point && correct ? Apply1965Correction(*point, zone, Direction1965::FormulaToStored) : point);
}
Converted<Geodetic> Zone65ToBLH42(int zone, const PlaneXY& point, bool correct) {
    const auto system = System1965(zone);
    if (!system) return std::unexpected(system.error());
    std::expected<PlaneXY, GeoError> formula = point;
    if (correct) formula = Apply1965Correction(point, zone, Direction1965::StoredToFormula);
    return Explained(formula ? FromPlane(**system, *formula) : std::unexpected(formula.error()));
}

}  // namespace fieldor
