#include "APPS/Fieldor/sketch/tools/RectTools.h"

namespace fieldor {

RectTool::RectTool(SketchPaper& paper, QCursor cursor, TActionProc action)
    : SketchTool(paper), fCursor(std::move(cursor)), ActionProc(std::move(action)) {}

void RectTool::Press(const Mouse& mouse) {
    if (mouse.button == Qt::LeftButton) Origin = MovePt = {mouse.X, mouse.Y};
}

void RectTool::Move(const Mouse& mouse) { MovePt = {mouse.X, mouse.Y}; }

void RectTool::Release(const Mouse& mouse) {
    if (!Origin || mouse.button != Qt::LeftButton) return;
    TerrainRect rect;
    rect.Add(Origin->X, Origin->Y);
    rect.Add(mouse.X, mouse.Y);
    Origin.reset();
    if (rect.Height() > 0 && rect.Width() > 0) ActionProc(rect.minx, rect.miny, rect.maxx, rect.maxy);
}

void RectTool::DrawRubber(QPainter& canvas) const {
    if (!Origin) return;
    const T_Viewport& view = fPaper.Viewport;
    canvas.drawRect(QRectF(view.ToCanvas(Origin->X, Origin->Y), view.ToCanvas(MovePt.X, MovePt.Y)));
}

ConstRectTool::ConstRectTool(SketchPaper& paper, double RealHeight, double RealWidth, TActionProc action)
    : SketchTool(paper), fHeight(RealHeight), fWidth(RealWidth), ActionProc(std::move(action)) {}

QRectF ConstRectTool::RectAt(QPointF corner) const {
    return {corner, QSizeF(fPaper.Viewport.t2v(fWidth), fPaper.Viewport.t2v(fHeight))};
}

void ConstRectTool::Move(const Mouse& mouse) { IOrigin = mouse.at; }

void ConstRectTool::Release(const Mouse& mouse) {
    if (mouse.button != Qt::LeftButton) return;
    IOrigin.reset();
    fDone = true;
    const QPointF opposite = RectAt(mouse.at).bottomRight();
    ActionProc(mouse.X, mouse.Y, fPaper.Viewport.v2tx(opposite.y()), fPaper.Viewport.v2ty(opposite.x()));
}

void ConstRectTool::DrawRubber(QPainter& canvas) const {
    if (IOrigin) canvas.drawRect(RectAt(*IOrigin));
}

SegmentTool::SegmentTool(SketchPaper& paper, bool SnapOn, TActionProc action)
    : SketchTool(paper), fSnapOn(SnapOn), ActionProc(std::move(action)) {}

void SegmentTool::Press(const Mouse& mouse) {
    if (mouse.button == Qt::RightButton) return Origin.reset();
    if (mouse.button != Qt::LeftButton) return;
    const auto P = fSnapOn ? fPaper.PointAt(mouse) : PointXY{mouse.X, mouse.Y};
    if (!P) return;
    const auto first = std::exchange(Origin, std::nullopt);
    if (first) return ActionProc(first->X, first->Y, P->X, P->Y);
    Origin = MovePt = *P;
}

void SegmentTool::Move(const Mouse& mouse) { MovePt = {mouse.X, mouse.Y}; }

void SegmentTool::DrawRubber(QPainter& canvas) const {
    if (!Origin) return;
    const T_Viewport& view = fPaper.Viewport;
    canvas.drawLine(view.ToCanvas(Origin->X, Origin->Y), view.ToCanvas(MovePt.X, MovePt.Y));
}

}  // namespace fieldor
