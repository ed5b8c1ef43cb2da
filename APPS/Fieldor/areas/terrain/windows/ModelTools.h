#pragma once
#include "APPS/Fieldor/sketch/tools/SnappingTool.h"

// What the editor of terrain models needs beyond the tools of a sketch.
namespace fieldor::terrain {

// Draws the boundary from point to point of the model. It joins the model, closed, when it is finished.
class BoundaryTool : public SnappingTool {
public:
    BoundaryTool(SketchPaper& paper, std::function<void()> menu)
        : SnappingTool(paper, dtLine), OnMenu(std::move(menu)) {}

    void Press(const Mouse& mouse) override;
    void Release(const Mouse& mouse) override;
    void Cancel() override { GBLine.reset(); }
    void Finish() override;  // fewer than three corners are no boundary

private:
    void TakePoint(const PointXY& P) override;
    void DrawFigure(QPainter& canvas) const override;

    const std::function<void()> OnMenu;  // after a click with the right button, while drawing
    std::unique_ptr<T_Line> GBLine;
    QPointF fRightPress;
};

// A click removes the connection under it.
class DeleteConnectionTool : public SketchTool {
public:
    explicit DeleteConnectionTool(SketchPaper& paper) : SketchTool(paper, dtDelOdc) {}
    void Press(const Mouse& mouse) override;
};

}  // namespace fieldor::terrain
