#pragma once
#include <QString>
#include <optional>
#include <span>

// How sheets are divided and named. Coordinates grow to the north (X) and to the east (Y).
namespace gis::sheets {

struct Place {
    double X, Y;
};

struct SheetSize {
    double X, Y;
};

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
    Place corner;  // north-west
    SheetSize size;
};

// The sheets with which the names of the national systems begin.
inline constexpr SheetSize kFirstSize1965{40000, 64000}, kFirstSize2000{5000, 8000};
Sheet Sheet1965(int zone, int row, int column);
Sheet Sheet2000(int zone, int row, int column);

struct RowAndColumn {
    int row, column;
};
// Of the one that holds the point. They may lie outside the division.
RowAndColumn Locate1965(int zone, const Place& point);
RowAndColumn Locate2000(int zone, const Place& point);

inline constexpr Division kDivisions2000[] = {{2000, 10000, 5, u".", u""},
                                              {5000, 10000, 2, u".", u"1234"},
                                              {1000, 2000, 2, u".", u"1234"},
                                              {500, 1000, 2, u".", u"1234"}};
inline constexpr Scheme kScheme2000{10000, kFirstSize2000, kDivisions2000};

// One of `perSide` × `perSide` parts, counted from 0 row by row from the north-west.
Sheet PartOf(const Sheet& sheet, int perSide, int number);
int NumberOfPart(const Sheet& sheet, int perSide, const Place& point);

SheetSize SizeOfSheets(const Scheme& scheme, int scale);

// What the name of the sheet that holds the point has behind that of the first sheet: ".434.072.1".
QString WayToSheet(const Scheme& scheme, int scale, const Sheet& first, const Place& point);

// And back. Nothing when no sheet is called so.
std::optional<Sheet> FollowWay(const Scheme& scheme, Sheet first, QStringView way);

}  // namespace gis::sheets
