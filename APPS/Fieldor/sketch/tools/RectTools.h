#pragma once
#include "APPS/Fieldor/sketch/tools/SnappingTool.h"

namespace fieldor {

using TActionProc = std::function<void(double minx, double miny, double maxx, double maxy)>;

// Draws a rectangle and hands it over. It stays in use.
class RectTool : public SketchTool {
public:
    RectTool(SketchPaper& paper, TActionProc action) : SketchTool(paper, dtRect), ActionProc(std::move(action)) {}
    void Press(const Mouse& mouse) override;
    void Move(const Mouse& mouse) override;
    void Release(const Mouse& mouse) override;
    void Cancel() override { Origin.reset(); }
    void DrawRubber(QPainter& canvas) const override;

private:
    const TActionProc ActionProc;
    std::optional<PointXY> Origin;
    PointXY MovePt;
    QPointF fPressed;
};

// The paper shows the rectangle as large as it can.
class ZoomTool : public RectTool {
public:
    explicit ZoomTool(SketchPaper& paper);
};

// A rectangle of that many terrain metres hangs on the mouse by its upper left corner, until a click lays it down. The
// action gets this corner and the opposite one.
class ConstRectTool : public SketchTool {
public:
    ConstRectTool(SketchPaper& paper, TActionProc action, double Height0, double Width0);
    void Move(const Mouse& mouse) override { IOrigin = mouse.at; }
    void Release(const Mouse& mouse) override;
    void Cancel() override { fDone = true; }
    void DrawRubber(QPainter& canvas) const override;

private:
    QRectF RectAt(QPointF corner) const;
    const TActionProc ActionProc;
    const double RealHeight, RealWidth;
    QPointF IOrigin;
};

// Two clicks give a segment. It stays in use.
class SegmentTool : public SnappingTool {
public:
    SegmentTool(SketchPaper& paper, TActionProc action, bool SnapOn0)
        : SnappingTool(paper, dtOdcinek, SnapOn0), ActionProc(std::move(action)) {}
    void Cancel() override { Origin.reset(); }

private:
    void TakePoint(const PointXY& P) override;
    void DrawFigure(QPainter& canvas) const override;

    const TActionProc ActionProc;
    std::optional<PointXY> Origin;
};

}  // namespace fieldor
