#include "APPS/Fieldor/sketch/tools/ArrowTool.h"

#include "APPS/Fieldor/sketch/tools/SketchEdits.h"

namespace fieldor {

ArrowTool::ArrowTool(SketchPaper& paper, std::function<void()> edit)
    : SketchTool(paper, dtArrow), fEdit(std::move(edit)) {}

void ArrowTool::Press(const Mouse& mouse) {
    if (mouse.button != Qt::LeftButton) return;
    T_Object_List& objects = fPaper.ObjectList;
    const int found = objects.FindItem(fPaper.Viewport, mouse.at);
    FoundIndex = mouse.adds ? -1 : found;
    PointClick = mouse.at;
    if (found >= 0 || objects.SthSelected()) fPaper.ValidateObjects();
    if (!mouse.adds) UnselectObjects(objects);
    if (found < 0) return;
    objects.GetItems(found)->Selected = true;
    if (mouse.twice && fEdit) return fEdit();
    fDrag = {.from = {mouse.X, mouse.Y}, .ClickTime = mouse.time};
}

void ArrowTool::Move(const Mouse& mouse) {
    if (!(mouse.held & Qt::LeftButton)) fDrag.reset();  // the release went to another window
    if (fDrag) fDrag->Vector = {mouse.X - fDrag->from.X, mouse.Y - fDrag->from.Y};
}

void ArrowTool::Release(const Mouse& mouse) {
    constexpr std::chrono::milliseconds kClick{260};
    if (mouse.button != Qt::LeftButton) return;
    const auto drag = std::exchange(fDrag, std::nullopt);
    if (!drag || mouse.time - drag->ClickTime < kClick || IsStill(PointClick, mouse.at)) return;
    MoveSelected(fPaper.ObjectList, drag->Vector.X, drag->Vector.Y);
    fPaper.ValidateObjects();
}

void ArrowTool::DrawRubber(QPainter& canvas) const {
    constexpr size_t kOutlines = 2000;  // more of them wouldn't follow the mouse; a sample shows where all will go
    if (!fDrag || (fDrag->Vector.X == 0 && fDrag->Vector.Y == 0)) return;
    T_Viewport shifted = fPaper.Viewport;
    const TerrainRect now = shifted.Window();
    shifted.SetWindow(now.minx - fDrag->Vector.X, now.miny - fDrag->Vector.Y, shifted.Enlargement());
    std::vector<T_Node*> moved = MovableSelection(fPaper.ObjectList);
    if (moved.size() > kOutlines)
        std::erase_if(moved, [shown = shifted.Window()](const T_Node* node) {
            TerrainRect extent;
            node->GetMax(extent);
            return !extent.Meets(shown);
        });
    for (size_t i = 0; i < moved.size(); i += moved.size() / kOutlines + 1) moved[i]->DrawShape(canvas, shifted);
}

bool ArrowTool::CanFindNextItem() const {
    const T_Object_List& objects = fPaper.ObjectList;
    return FoundIndex >= 0 && FoundIndex < objects.Count() && objects.GetItems(FoundIndex)->Selected;
}

void ArrowTool::ArrowFindNextItem() {
    if (!CanFindNextItem()) return;
    const int next = fPaper.ObjectList.FindItem(fPaper.Viewport, PointClick, FoundIndex);
    if (next >= 0) {
        fPaper.ObjectList.GetItems(FoundIndex)->Selected = false;
        fPaper.ObjectList.GetItems(next)->Selected = true;
        fPaper.ValidateObjects();
    }
    FoundIndex = next;
}

}  // namespace fieldor
