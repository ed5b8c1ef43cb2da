#include "APPS/Fieldor/sketch/tools/RectTools.h"

namespace fieldor {
namespace {

void DrawFrame(QPainter& canvas, const QRectF& frame) {
    QColor tint = canvas.pen().color();
    tint.setAlpha(16);
    canvas.setRenderHint(QPainter::Antialiasing, false);
    canvas.setBrush(tint);
    canvas.drawRect(frame);
}

}  // namespace

void RectTool::Press(const Mouse& mouse) {
    if (mouse.button != Qt::LeftButton) return;
    Origin = MovePt = {mouse.X, mouse.Y};
    fPressed = mouse.at;
}

void RectTool::Move(const Mouse& mouse) { MovePt = {mouse.X, mouse.Y}; }

void RectTool::Release(const Mouse& mouse) {
    if (!Origin || mouse.button != Qt::LeftButton) return;
    TerrainRect rect;
    rect.Add(Origin->X, Origin->Y);
    rect.Add(mouse.X, mouse.Y);
    Origin.reset();
    if (IsStill(fPressed, mouse.at)) return;  // a click
    if (rect.Height() > 0 && rect.Width() > 0) ActionProc(rect.minx, rect.miny, rect.maxx, rect.maxy);
}

void RectTool::DrawRubber(QPainter& canvas) const {
    const T_Viewport& view = fPaper.Viewport;
    if (Origin) DrawFrame(canvas, {view.ToCanvas(Origin->X, Origin->Y), view.ToCanvas(MovePt.X, MovePt.Y)});
}

ZoomTool::ZoomTool(SketchPaper& paper)
    : RectTool(paper, [&paper](double minx, double miny, double maxx, double maxy) {
          paper.Viewport.SetNewWindow({minx, miny, maxx, maxy});
          paper.ValidateObjects();
      }) {
    fKind = dtZoom;
}

// It is seen at once, also before the mouse comes from the menu.
ConstRectTool::ConstRectTool(SketchPaper& paper, TActionProc action, double Height0, double Width0)
    : SketchTool(paper, dtConstRect),
      ActionProc(std::move(action)),
      RealHeight(Height0),
      RealWidth(Width0),
      IOrigin(10, 10) {}

QRectF ConstRectTool::RectAt(QPointF corner) const {
    return {corner, QSizeF(fPaper.Viewport.t2v(RealWidth), fPaper.Viewport.t2v(RealHeight))};
}

void ConstRectTool::Release(const Mouse& mouse) {
    if (mouse.button != Qt::LeftButton) return;
    fDone = true;
    IOrigin = mouse.at;
    const QPointF opposite = RectAt(mouse.at).bottomRight();
    ActionProc(mouse.X, mouse.Y, fPaper.Viewport.v2tx(opposite.y()), fPaper.Viewport.v2ty(opposite.x()));
}

void ConstRectTool::DrawRubber(QPainter& canvas) const { DrawFrame(canvas, RectAt(IOrigin)); }

void SegmentTool::TakePoint(const PointXY& P) {
    if (const auto first = std::exchange(Origin, std::nullopt))
        ActionProc(first->X, first->Y, P.X, P.Y);
    else
        Origin = P;
}

void SegmentTool::DrawFigure(QPainter& canvas) const {
    if (!Origin) return;
    DrawHandle(canvas, *Origin);
    DrawLineToCursor(canvas, *Origin);
}

}  // namespace fieldor
