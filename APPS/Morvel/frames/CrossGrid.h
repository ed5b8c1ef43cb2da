#pragma once
#include <QString>

// A regular grid of points over a rectangle. X points north, Y east.
namespace morvel::frames {

enum class GridKind { Symbols = 0, Crosses = 1, Numbers = 2, SheetDivision = 3 };

struct CrossGrid {
    double Xmin = 0, Ymin = 0, Xmax = 0, Ymax = 0;
    double Step = 100;
    int Scale = 1000;  // of the sheets of a division
    QString Prefix;    // of every number
    QString Block;     // the symbol in the AutoCAD family; MicroStation places its active cell

    CrossGrid RoundedOutwards() const;  // to whole steps
};

// Both throw for a step that is not above 0, and for a grid that no drawing could hold. The user's stop is an Abort.
void DrawCrossGrid(const CrossGrid& grid, GridKind kind);
// "K1 5000.000 7000.000" for each point; a number is left out between two rows. Whole or not at all.
void ExportCrossGrid(const CrossGrid& grid, const QString& path);

}  // namespace morvel::frames
