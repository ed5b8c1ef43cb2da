#pragma once
#include "APPS/Fieldor/sketch/tools/SketchPaper.h"

namespace fieldor {

using TActionProc = std::function<void(double minx, double miny, double maxx, double maxy)>;

// Draws a rectangle and hands it over. It stays in use.
class RectTool : public SketchTool {
public:
    RectTool(SketchPaper& paper, QCursor cursor, TActionProc action);
    QCursor Cursor() const override { return fCursor; }
    void Press(const Mouse& mouse) override;
    void Move(const Mouse& mouse) override;
    void Release(const Mouse& mouse) override;
    void DrawRubber(QPainter& canvas) const override;

private:
    const QCursor fCursor;
    const TActionProc ActionProc;
    std::optional<PointXY> Origin;
    PointXY MovePt;
};

// A rectangle of that many terrain metres hangs on the mouse by its upper left corner, until a click lays it down. The
// action gets this corner and the opposite one.
class ConstRectTool : public SketchTool {
public:
    ConstRectTool(SketchPaper& paper, double RealHeight, double RealWidth, TActionProc action);
    void Move(const Mouse& mouse) override;
    void Release(const Mouse& mouse) override;
    void DrawRubber(QPainter& canvas) const override;

private:
    QRectF RectAt(QPointF corner) const;
    const double fHeight, fWidth;
    const TActionProc ActionProc;
    std::optional<QPointF> IOrigin;
};

// Two clicks give a segment. It stays in use; the right button drops the first point.
class SegmentTool : public SketchTool {
public:
    SegmentTool(SketchPaper& paper, bool SnapOn, TActionProc action);
    QCursor Cursor() const override { return Qt::CrossCursor; }
    void Press(const Mouse& mouse) override;
    void Move(const Mouse& mouse) override;
    void DrawRubber(QPainter& canvas) const override;

private:
    const bool fSnapOn;
    const TActionProc ActionProc;
    std::optional<PointXY> Origin;
    PointXY MovePt;
};

}  // namespace fieldor
