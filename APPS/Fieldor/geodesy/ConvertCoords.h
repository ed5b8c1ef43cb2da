#pragma once
#include <QString>
#include <expected>

#include "PLATFORM/text/Angle.h"

namespace fieldor {

// As lists number them and files keep them.
enum class CoordSystem {
    Blh84,  // latitude, longitude, height above the ellipsoid
    Xyz84,  // geocentric, with Z in place of the height
    Blh42,  // on the 1942 datum
    Gk42,   // X north, Y east and H, as in all that follow
    Uklad65,
    Uklad92,
    Uklad2000,
    Krakow,
    Warszawa75,
    Warszawa25,
};

// Nothing for a number without a system.
QString CoordSystemDescription(CoordSystem system);

struct ColumnCaptions {
    QString first, second, third;
    bool geographic;
};
ColumnCaptions CoordSystemColumnCaptions(CoordSystem system, bool DecimalDegrees);

// Latitudes and longitudes as they are typed and stored: decimal degrees, or degrees, minutes and seconds packed into
// one number: 52.153012 is 52°15′30.12″. Packing rounds the seconds to millionths.
platform::Angle BLAngleToRad(bool DecimalDegrees, double Value);
double RadToBLAngle(bool DecimalDegrees, platform::Angle Value);

struct CoordOptions {
    int Zone65From = 0, Zone65To = 0;  // 1 to 5
    double Meridian42 = 21;            // of the 1942 zone, degrees: 15 or 21
    double Meridian2000 = 0;           // of the 2000 zone: 15, 18, 21, 24, or 0 for the nearest
    bool DecimalDegrees = false;
    bool Correct65 = true;  // coordinates of 1965 are those kept in the register
};
struct Coords {
    double X = 0, Y = 0, H = 0;  // or latitude, longitude and height, or X, Y and Z
};

// Fails with a word for the user. Heights change only where one of the two systems is geographic or geocentric. 0 is an
// unknown one and stays so.
std::expected<Coords, QString> ConvertCoords(CoordSystem From, CoordSystem To, const Coords& point,
                                             const CoordOptions& options = {});

}  // namespace fieldor
