#pragma once
#include <QPointF>
#include <QSize>
#include <vector>

#include "APPS/Fieldor/core/services/Setup.h"
#include "APPS/Fieldor/sketch/model/Letters.h"
#include "APPS/Fieldor/sketch/model/TerrainRect.h"

namespace fieldor {

class T_Object_List;

// Shows a part of the terrain at a map scale and a zoom on a canvas: a window, a picture or a printer. X runs along its
// rows and Y along its columns, north up; in the system of Kraków the picture is turned by 180 degrees.
class T_Viewport {
public:
    bool NumeryOn = true, OpisyOn = false;              // the layers of point numbers and of descriptions are shown
    bool NumeryAbove = false;                           // numbers stand on their points, and heights hang there
    bool SelectionOn = true;                            // what is selected is marked; not on a printer
    double minxv = 0, minyv = 0, maxxv = 0, maxyv = 0;  // the window that the sketch file keeps; a new sketch has none

    // Pixels per inch of the canvas along X (rows) and Y (columns). The scale is that of the options.
    T_Viewport(const TSetup& setup, double pixelsPerInchX, double pixelsPerInchY);
    const TSetup& Setup() const { return fSetup; }

    // The corner of smallest X and Y keeps its place. A window that is hidden may have no size: nothing changes then.
    void Resize(const QSize& canvas);
    QSize Canvas() const { return fCanvas; }

    int Scale() const { return fScale; }  // 500 means 1:500
    bool SetScale(int scale);             // false: below 1, and nothing changes

    // The terrain that the canvas shows.
    double minxw() const { return minx; }
    double minyw() const { return miny; }
    double maxxw() const { return minx + PixelToMX(fCanvas.height()) * TerrainPerPaper(); }
    double maxyw() const { return miny + PixelToMY(fCanvas.width()) * TerrainPerPaper(); }
    TerrainRect Window() const { return {minxw(), minyw(), maxxw(), maxyw()}; }
    double Enlargement() const { return EnlargeFactor; }  // 1: as large as on paper; larger values show more terrain

    // These tell the user when the zoom leaves its limits, and then change nothing.
    bool SetWindow(double minx0, double miny0, double EnlargeFactor0);
    bool SetNewWindow(const TerrainRect& terrain);  // the smallest one from its corner on that shows it all
    bool Zoom(double Zoom_factor);                  // about the centre
    bool ZoomAt(double Zoom_factor, double xs, double ys);

    void SetAllObjects(const T_Object_List& objects);  // with a margin; nothing for an empty list

    // Terrain to canvas and back; a canvas position is (column, row).
    double t2vx(double x) const;       // the row
    double t2vy(double y) const;       // the column
    double v2tx(double row) const;     // X
    double v2ty(double column) const;  // Y
    QPointF ToCanvas(double x, double y) const { return {t2vy(y), t2vx(x)}; }

    double v2t(double pixels) const { return pixels * PixelSizeX * TerrainPerPaper(); }
    double t2v(double metres) const { return metres / TerrainPerPaper() / PixelSizeX; }
    double mm2t(double mm) const { return mm / 1000 * fScale; }  // millimetres on paper, whatever the zoom

    double PixelToMX(double pixels) const { return pixels * PixelSizeX; }  // metres on paper
    double PixelToMY(double pixels) const { return pixels * PixelSizeY; }
    double MToPixelX(double metres) const { return metres / PixelSizeX; }
    double MToPixelY(double metres) const { return metres / PixelSizeY; }

    const Letters& LettersOf(const FontSetup& font) const;  // valid until the next call

private:
    double EnlargementFor(const TerrainRect& terrain) const;
    void Centre(const TerrainRect& terrain);
    double TerrainPerPaper() const { return fScale * EnlargeFactor; }

    const TSetup& fSetup;
    double PixelSizeX, PixelSizeY;  // metres on paper
    QSize fCanvas{600, 400};
    int fScale;
    double minx = 0, miny = 0, EnlargeFactor = 1;
    mutable std::vector<Letters> fLetters;  // a sketch has few fonts
};

}  // namespace fieldor
