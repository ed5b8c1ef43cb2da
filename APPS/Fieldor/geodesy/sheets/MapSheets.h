#pragma once
#include <QString>
#include <optional>

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "COMMON/GisCommons/sheets/SheetScheme.h"

// The map sheets of the coordinate systems that a job can have, numbered as the option `nr_strefy`: 1 to 5 zones of
// 1965, 6 1992, 7 2000, 8 Warszawa, 9 Kraków. X points north, Y east; a scale of 1:500 is 500.
namespace fieldor {

// The sheet that holds the point: "343.434.072.1", "6.135.27.04", "13 N12O7". A scale without sheets of its own gets
// the next larger one. In the system 1992 only sheets of 1:1000000 are known. Empty for a point outside the division.
QString SheetName(int System, int Scale, double X, double Y);

struct SheetExtent {
    double Xmin, Ymin, Xmax, Ymax;
};
// Nothing for a wrong name and for systems other than 1965 and 2000.
std::optional<SheetExtent> SheetCorners(int System, QStringView Name);

using gis::sheets::SheetSize;
// Of the sheets that SheetName() names in the zones of 1965. Those of 2000 and Kraków have the same sizes.
SheetSize SheetSize1965(int Scale);
SheetSize SheetSize1992(int Scale);
SheetSize SheetSizeWarszawa(int Scale);

// The north-west corner of the sheet 11 of a zone (1 to 5), from which sheets are counted.
PointXY SheetOrigin1965(int Zone);

}  // namespace fieldor
