#pragma once
#include <QString>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"

namespace fieldor {

// How a printed list of points is framed.
struct PointTable {
    QString frame, title;  // empty: there is none
    QString row;           // the format of a line
};

PointTable PrintTableHeader(const QString& columns);
// With lines as the user wants them. They are framed when they have "|".
PointTable PrintTableHeader(const QString& columns, const QString& row);

// The points of one map sheet, in their order. Without a sheet: those outside its system.
struct SheetPoints {
    QString sheet;
    std::vector<Punkt> points;
};
std::vector<SheetPoints> SplitBySheets(int system, int scale, const std::vector<Punkt>& points);

}  // namespace fieldor
