#pragma once
#include <QElapsedTimer>

#include "APPS/Fieldor/sketch/tools/SketchPaper.h"

namespace fieldor {

// The pointer: a click selects the object that was drawn last there, with Shift or Ctrl one more; dragging moves all
// that is selected, but never a point. A short slip of the mouse counts as a click.
class ArrowTool : public SketchTool {
public:
    // `edit`: after a double click.
    explicit ArrowTool(SketchPaper& paper, std::function<void()> edit = {});
    void Press(const Mouse& mouse) override;
    void Move(const Mouse& mouse) override;
    void Release(const Mouse& mouse) override;
    void Finish() override { fMoved.clear(); }
    void DrawRubber(QPainter& canvas) const override;

    bool CanFindNextItem() const;  // one object was clicked, and others may lie below
    void ArrowFindNextItem();      // selects the next one below in its place

private:
    int FindItem(int below, QPointF at) const;
    void TakeCopies();

    const std::function<void()> fEdit;
    int FoundIndex = -1;
    QPointF fClicked;
    std::optional<PointXY> Vector;  // where dragging began
    QElapsedTimer ClickTime;
    PointXY fBy;                                  // so far
    std::vector<std::unique_ptr<T_Node>> fMoved;  // copies of what is dragged, under the mouse
};

void UnselectObjects(T_Object_List& objects);

// Moves what is selected, except points, as one step. False: there is nothing to move.
bool MoveSelected(T_Object_List& objects, double dX, double dY);

}  // namespace fieldor
