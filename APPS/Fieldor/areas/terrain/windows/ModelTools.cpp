#include "APPS/Fieldor/areas/terrain/windows/ModelTools.h"

#include <ranges>

#include "APPS/Fieldor/areas/terrain/TerrainModel.h"

namespace fieldor::terrain {

void BoundaryTool::Press(const Mouse& mouse) {
    if (mouse.button == Qt::RightButton)
        fRightPress = mouse.at;
    else
        SnappingTool::Press(mouse);
}

// Dragging with that button moves the picture.
void BoundaryTool::Release(const Mouse& mouse) {
    constexpr int kStill = 3;
    if (mouse.button == Qt::RightButton && GBLine && (mouse.at - fRightPress).manhattanLength() <= kStill) OnMenu();
}

void BoundaryTool::TakePoint(const PointXY& P) {
    const T_Free_Point* point = ModelPoints(fPaper.ObjectList).At(P);
    if (!point) return;
    if (!GBLine) GBLine = std::make_unique<T_Line>(P.X, P.Y, 0, 0, 0, 1.3);
    const int count = int(GBLine->VertexList().size());
    if (count > 0 && IsAt(P, {GBLine->GetPoint(count - 1).X, GBLine->GetPoint(count - 1).Y})) return;
    GBLine->AddPoint(P.X, P.Y, point->Height);
}

void BoundaryTool::Finish() {
    std::unique_ptr<T_Line> line = std::move(GBLine);
    if (!line || line->VertexList().size() - line->Closed() < 3) return;
    if (!line->Closed()) line->AddVertex(T_Line_Point(line->VertexList().front()));
    fPaper.ObjectList.Add(std::move(line));
    fPaper.ValidateObjects();
}

void BoundaryTool::DrawFigure(QPainter& canvas) const {
    if (!GBLine) return;
    GBLine->DrawShape(canvas, fPaper.Viewport);
    const T_Real_Point last = GBLine->GetPoint(int(GBLine->VertexList().size()) - 1);
    DrawHandle(canvas, {GBLine->X, GBLine->Y});
    DrawLineToCursor(canvas, {last.X, last.Y});
}

void DeleteConnectionTool::Press(const Mouse& mouse) {
    if (mouse.button != Qt::LeftButton) return;
    const std::vector<T_Line*> near = fPaper.ObjectList.Near<T_Line>(fPaper.Viewport, mouse.at);
    for (T_Line* line : near | std::views::reverse) {
        if (!IsConnection(*line) || !line->Selection(fPaper.Viewport, mouse.at)) continue;
        fPaper.ObjectList.Remove(*line);
        return fPaper.ValidateObjects();
    }
}

}  // namespace fieldor::terrain
