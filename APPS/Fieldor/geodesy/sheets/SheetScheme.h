#pragma once
#include <span>

#include "APPS/Fieldor/geodesy/sheets/MapSheets.h"

// How sheets are divided and named. Coordinates grow to the north (X) and to the east (Y).
namespace fieldor {

// How sheets of one scale lie in those of another.
struct Division {
    int scale, of;
    int perSide;
    QStringView before;
    QStringView marks;  // row by row from the north-west; without them 01, 02, 03 …
};

struct Scheme {
    int scale;  // of the sheets with which a name begins
    SheetSize size;
    std::span<const Division> divisions;  // from the smallest scale on
};

struct Sheet {
    PointXY corner;  // north-west
    SheetSize size;
};

SheetSize SizeOfSheets(const Scheme& scheme, int scale);

// What the name of the sheet that holds the point has behind that of the first sheet: ".434.072.1".
QString WayToSheet(const Scheme& scheme, int scale, const Sheet& first, const PointXY& point);

// And back. Nothing when no sheet is called so.
std::optional<Sheet> FollowWay(const Scheme& scheme, Sheet first, QStringView way);

}  // namespace fieldor
