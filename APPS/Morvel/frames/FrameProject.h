#pragma once
#include <QDate>
#include <QStringList>
#include <optional>
#include <vector>

#include "APPS/Morvel/strokes/Hatches.h"

// What the frame generator draws, as its window holds it. X points north, up the sheet, and Y east. Sizes on the sheet
// are millimetres, those of a TFrameSheet metres.
namespace morvel::frames {

using Rows = std::vector<QStringList>;  // of a grid, without its header

// The columns of the four grids.
struct SheetColumn {
    enum { Name = 1, X, Y, Height, Width, Left, Right, Bottom, Top, Scale, File, Constants };
};
struct TextColumn {
    enum { Text, X, Y, Corner, Height, Width, Alignment, Rotation, Layer, Weight, Color, Font, Count };
};
struct LineColumn {
    enum { X1, Y1, X2, Y2, Layer, Weight, Color, Style };
};
struct ReferenceColumn {
    enum { File, Scale, X, Y, Clip, Merge };
};

struct Pen {
    QString Layer, Weight, Color, Style;  // empty: the host's active one
};

struct FrameProject {
    Rows Sheets, Texts, Lines, References;
    QStringList Constants;                                // "name=value"
    std::optional<Pen> MapRect, SheetRect, Grid, Sketch;  // nothing: not drawn
    double SketchX = 0, SketchY = 0;
    // For sheets without their own.
    double Height = 500, Width = 800, Bottom = 65, Top = 29, Left = 20, Right = 21;
    int Scale = 1000;

    bool MultiFiles = false;  // each sheet has a drawing of its own
    bool CreateNewFiles = true, Draw = true, AttachReferences = true;
    QString SeedFile, GeRaWorkDir, GeRaTemplatesFolder, GeRaDrawingsFolder;
};

struct TFrameSheet {
    double X = 0, Y = 0, H = 0, W = 0;  // the map area: its lower-left corner, height and width
    int Scale = 0;
    double MarginBottom = 0, MarginLeft = 0, MarginTop = 0, MarginRight = 0;
    bool FromEmblem = false;
    QString Emblem, Name, FilePath;
    QStringList Constants;  // its own

    double Metres(double millimetres) const { return millimetres * Scale / 1000; }
};

double NumberIn(const QStringList& row, int column);  // 0 for an empty cell

// Nothing for a row with neither an emblem nor a corner. The sheet's file is left to the run.
std::optional<TFrameSheet> ReadSheet(const FrameProject& project, const QStringList& row);

// Crosses every 10 cm of the sheet, at round coordinates, and ticks where they stand on the frame of the map area; in
// the drawing's axes.
Strokes CrossMarks(const TFrameSheet& sheet);

// The project's constants win over the sheet's. Empty for a text that is not to be drawn.
QString FillPlaceholders(QString text, const TFrameSheet& sheet, const QStringList& constants, const QString& system,
                         QDate today);

// Of numbers, + - * / and parentheses. Nothing for anything else, and for a division by zero.
std::optional<double> EvaluateExpression(const QString& expression);

// A frame form (".frm") of another surveying program, as layout rows.
struct FormArea {
    double Bottom, Left, Height, Width;
};
std::optional<FormArea> LargestFormArea(const QStringList& form);
struct FormRows {
    Rows Texts, Lines;
};
FormRows ReadFormRows(const QStringList& form, double bottomMargin, double leftMargin);

}  // namespace morvel::frames
