#pragma once
#include <QString>

#include "COMMON/GisCommons/kernel/PlaneSystem.h"

// The steps of which conversions consist. Geographic places are in radians, everything else in metres; X points north
// and Y east. What can't be converted is refused with a word for the user.
namespace fieldor {

using gis::Geocentric;
using gis::Geodetic;
using gis::PlaneXY;
template <class Result>
using Converted = std::expected<Result, QString>;

inline const QString kOutsideZone = QStringLiteral("Przeliczenie niemożliwe (punkt spoza strefy?)");
template <class Result>
Converted<Result> Explained(const std::expected<Result, gis::GeoError>& result) {
    if (result) return *result;
    return std::unexpected(kOutsideZone);
}

// Between the datums WGS 84 and 1942.
Geocentric BLH84ToXYZ42(const Geodetic& place);
Geocentric BLH42ToXYZ84(const Geodetic& place);  // a height of exactly 0 is taken for an unknown one: 150 m
Converted<Geodetic> XYZToBLH84(const Geocentric& place);
Converted<Geodetic> XYZToBLH42(const Geocentric& place);

// Gauss-Krüger maps of the 1942 datum in zones of 6°. The axial meridian is in degrees, over Poland 15 or 21.
Converted<PlaneXY> BLH42ToGK42(double meridian, const Geodetic& place);
Converted<Geodetic> GK42ToBLH42(double meridian, const PlaneXY& point);

// The meridian is 15, 18, 21 or 24, or 0 for the nearest of them. The way back reads the zone from Y.
Converted<PlaneXY> BLH84ToPL2000(const Geodetic& place, double meridian = 0);
Converted<Geodetic> PL2000ToBLH84(const PlaneXY& point);

Converted<PlaneXY> BLH84ToPL1992(const Geodetic& place);  // from 13° to 25° east
Converted<Geodetic> PL1992ToBLH84(const PlaneXY& point);

// Zones 1 to 5, with the coordinates kept in the register or those of the bare formulas.
Converted<PlaneXY> BLH42ToZone65(int zone, const Geodetic& place, bool correct);
Converted<Geodetic> Zone65ToBLH42(int zone, const PlaneXY& point, bool correct);

}  // namespace fieldor
