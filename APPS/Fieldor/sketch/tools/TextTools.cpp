#include "APPS/Fieldor/sketch/tools/TextTools.h"

namespace fieldor {

void StraightTextTool::Press(const Mouse& mouse) {
    if (mouse.button == Qt::MiddleButton || std::exchange(fPlaced, true) || mouse.button != Qt::LeftButton) return;
    Move(mouse);
    fPaper.ObjectList.Add(fText.Duplicate());
    fPaper.ValidateObjects();
}

void StraightTextTool::Move(const Mouse& mouse) {
    fText.X = mouse.X;
    fText.Y = mouse.Y;
    fSeen = true;
}

void StraightTextTool::DrawRubber(QPainter& canvas) const {
    if (fSeen && !fPlaced) fText.DrawShape(canvas, fPaper.Viewport);
}

ObliqueTextTool::ObliqueTextTool(SketchPaper& paper, const T_Text& text, const T_Text* turned)
    : SketchTool(paper), fText(text), fTurned(turned), fSeen(turned), Pointed(turned) {}

void ObliqueTextTool::Press(const Mouse& mouse) {
    if (mouse.button == Qt::RightButton) fDone = true;
    if (mouse.button != Qt::LeftButton) return;
    Move(mouse);
    if (!std::exchange(Pointed, true)) return;
    fDone = true;

    T_Object_List& objects = fPaper.ObjectList;
    const UndoStep step(objects);
    // Undone or deleted meanwhile, it isn't there any more.
    if (fTurned && objects.RemoveWhere([this](const T_Node& node) { return &node == fTurned; }) == 0) return;
    objects.Add(fText.Duplicate());
    fPaper.ValidateObjects();
}

void ObliqueTextTool::Move(const Mouse& mouse) {
    fSeen = true;
    if (Pointed) {
        const QPointF anchor = fPaper.Viewport.ToCanvas(fText.X, fText.Y);
        fText.Angle = ScreenVectorAngle(anchor.toPoint(), mouse.at.toPoint());
    } else {
        fText.X = mouse.X;
        fText.Y = mouse.Y;
    }
}

void ObliqueTextTool::DrawRubber(QPainter& canvas) const {
    if (fSeen) fText.DrawShape(canvas, fPaper.Viewport);
}

}  // namespace fieldor
