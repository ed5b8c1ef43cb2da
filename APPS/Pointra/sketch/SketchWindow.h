#pragma once
#include "COMMON/GisCommons/tables/grid/GeoTableStringGrid.h"
#include "PLATFORM/ui/Form.h"

class QLabel;
class QToolBar;

namespace pointra {

// The points of the table as a map, north up. It follows every change of the table.
class TSzkicF : public platform::Form {
    Q_OBJECT
public:
    TSzkicF(gis::TStringGridGeoTable& table, QWidget* parent);

    double sc = 1;                // pixels for one unit
    double xmin0 = 0, ymin0 = 0;  // X and Y of what is in the middle
    bool SketchShowNumbers = true, SketchShowHeights = false, SketchTracePoints = false;

    void ZoomCenter(double x, double y);
    void ZoomAll();
    void Redraw();
    QPointF PixelOf(double x, double y) const;  // in the paint box

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    void AddButtons(QToolBar& bar);
    void RedrawProc();
    void DrawPoints(QImage& picture, std::vector<std::pair<QPoint, const misc::GridRow*>>& labelled) const;
    void Zoom(double factor);
    void Pan(int north, int east);
    bool OnKey(const QKeyEvent& key);
    void OnClick(const QMouseEvent& click);
    void OnWheel(const QWheelEvent& wheel);
    void Trace();
    double XAt(QPointF pixel) const;
    double YAt(QPointF pixel) const;

    gis::TStringGridGeoTable& fTable;
    QWidget* const fPaintBox;
    QLabel *const fX, *const fY;
    bool fClickZooms = false;  // after a zoom button, until a button that pans
};

}  // namespace pointra
