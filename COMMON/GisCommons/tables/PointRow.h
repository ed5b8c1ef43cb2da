#pragma once
#include "COMMON/GisCommons/tables/GeoTableAbstract.h"
#include "COMMON/Misc/text/GridRow.h"

// A point as a row of texts. Column 0 is the ordinal number, which the grid shows by itself.
namespace gis {

enum PointColumn { kColNr = 1, kColX, kColY, kColH, kColCode };

struct Decimals {
    int XY = 2, H = 2;
    int Of(int column) const { return column == kColH ? H : XY; }
};

double LooseNumber(std::string_view cell);                  // as misc::StrToFloatLoose(): 0 for an empty one
double CoordinateOf(const misc::GridRow& row, int column);  // kEmptyCoordinate for a cell without any digit
TGeoPoint PointOf(const misc::GridRow& row);

// With a decimal point; an empty coordinate is an empty cell.
void SetCoordinate(misc::GridRow& row, int column, double value, int decimals);
misc::GridRow RowOf(const misc::PointRecord& point, Decimals decimals);
misc::GridRow RowOf(const TGeoPoint& point, Decimals decimals);

}  // namespace gis
