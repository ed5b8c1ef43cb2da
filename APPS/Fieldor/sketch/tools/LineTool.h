#pragma once
#include "APPS/Fieldor/sketch/tools/SketchPaper.h"

namespace fieldor {

// Draws a line vertex by vertex, with the mouse or by AddLinePoint(). It joins the drawing when it is ended.
class LineTool : public SketchTool {
public:
    using SketchTool::SketchTool;
    std::function<void()> OnMenu;  // after a click with the right button, while a line is being drawn

    QCursor Cursor() const override { return Qt::CrossCursor; }
    void Press(const Mouse& mouse) override;
    void Move(const Mouse& mouse) override;
    void Release(const Mouse& mouse) override;
    void Finish() override { EndLine(); }
    void DrawRubber(QPainter& canvas) const override;

    int Vertices() const { return GBLine ? int(GBLine->VertexList().size()) : 0; }  // 0: no line is being drawn

    void AddLinePoint(double X, double Y);
    void EndLine();     // a single point is no line
    void ResignLine();  // without a trace
    void CloseLine();   // needs 3 vertices
    void DelFirstVertex();
    void DelLastVertex();
    // These compute one more vertex first, and tell when there is none: with right angles at both ends, and at the
    // distances from both ends that the user is asked for.
    void ClosePerLine();
    void CloseCalcLine();

private:
    PointXY Vertex(int index) const;  // below 0: from the end
    std::unique_ptr<T_Line> GBLine;
    std::optional<PointXY> MovePt;
    QPointF fRightPress;
};

}  // namespace fieldor
