#pragma once
#include <string_view>

#include "COMMON/GisCommons/kernel/Datum.h"

namespace gis {

// On a map: X points north, Y east.
struct PlaneXY {
    Real X = 0, Y = 0;
};

// A transverse Mercator map, or a stereographic one drawn over it.
struct PlaneSystem {
    Datum datum;
    Real axis;  // the central meridian, degrees
    Real scale;
    Real falseNorthing, falseEasting;
    // Of a stereographic map: the radius of its sphere, and its centre on the axis in metres from the equator.
    Real sphere = 0, centre = 0;
};

// The national systems: "2000/5" to "2000/8", "1992", "1965/1" to "1965/5", "GUGiK-80", "1942/15" to "1942/24" in zones
// of 3°, "1942/15(6)" and "1942/21(6)" in zones of 6°. Nothing for other names.
const PlaneSystem* FindPlaneSystem(std::string_view name);

// So far a map reaches from its axis, a stereographic one from its centre. Beyond it the eastings of a zone run into
// those of the next one, and the surveyor has chosen the wrong zone.
inline constexpr Real kReach = 500000;

// Both fail out of the system's reach.
std::expected<PlaneXY, GeoError> ToPlane(const PlaneSystem& system, const Geodetic& point);
std::expected<Geodetic, GeoError> FromPlane(const PlaneSystem& system, const PlaneXY& point);  // height 0

// The same without any check: the map as an analytic function of the isometric place, X and Y as one complex number.
Complex MapOfIsometric(const PlaneSystem& system, Complex place);
Complex IsometricOfMap(const PlaneSystem& system, Complex map);
bool InReach(const PlaneSystem& system, Complex map);

// From map to map, also between datums.
std::expected<PlaneXY, GeoError> Convert(const PlaneSystem& from, const PlaneSystem& to, const PlaneXY& point);

}  // namespace gis
