#pragma once
#include <QCursor>
#include <QPainter>

#include "APPS/Fieldor/sketch/model/ObjectList.h"
#include "APPS/Fieldor/sketch/model/Viewport.h"

namespace fieldor {

class SketchPaper;

// One way of working on a sketch with the mouse. This one does nothing.
class SketchTool {
public:
    struct Mouse {
        QPointF at;   // on the canvas
        double X, Y;  // in the terrain
        Qt::MouseButton button = Qt::NoButton;
        Qt::MouseButtons held = {};
        bool adds = false;   // Shift or Ctrl
        bool twice = false;  // a double click
    };

    explicit SketchTool(SketchPaper& paper) : fPaper(paper) {}
    virtual ~SketchTool() = default;
    SketchTool(const SketchTool&) = delete;
    SketchTool& operator=(const SketchTool&) = delete;

    virtual QCursor Cursor() const { return Qt::ArrowCursor; }
    virtual void Press(const Mouse&) {}
    virtual void Move(const Mouse&) {}
    virtual void Release(const Mouse&) {}
    virtual void Finish() {}                     // another tool takes its place: a figure that is complete enough stays
    virtual void DrawRubber(QPainter&) const {}  // above the drawing, with a thin pen

    bool IsDone() const { return fDone; }  // the pointer may take its place

protected:
    SketchPaper& fPaper;
    bool fDone = false;
};

}  // namespace fieldor
