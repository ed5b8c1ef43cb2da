#pragma once
#include <QPainter>
#include <chrono>

#include "APPS/Fieldor/sketch/model/ObjectList.h"
#include "APPS/Fieldor/sketch/model/Viewport.h"

namespace fieldor {

class SketchPaper;

enum T_DrawingTool {
    dtArrow,
    dtZoom,
    dtPan,
    dtFreePoint,
    dtSymbol,
    dtLine,
    dtArc,
    dtText,  // at rest, after a straight text
    dtMemo,
    dtObliqueMemo,
    dtStraightText,
    dtObliqueText,
    dtRect,
    dtConstRect,
    dtEnLine,
    dtMeasure,
    dtCalib,
    dtOdcinek,
    dtVertex,
    dtCircle,
    dtDelOdc,
};

// One way of working on a sketch with the mouse. It knows the paper, but not the window around it. This one does
// nothing.
class SketchTool {
public:
    struct Mouse {
        QPointF at;   // on the canvas
        double X, Y;  // in the terrain
        Qt::MouseButton button;
        Qt::MouseButtons held;
        bool adds;                       // Shift or Ctrl
        bool twice;                      // a double click
        std::chrono::milliseconds time;  // when the user did it, however busy the program was
    };

    SketchTool(SketchPaper& paper, T_DrawingTool kind) : fPaper(paper), fKind(kind) {}
    virtual ~SketchTool() = default;
    SketchTool(const SketchTool&) = delete;
    SketchTool& operator=(const SketchTool&) = delete;

    T_DrawingTool Kind() const { return fKind; }
    bool IsDone() const { return fDone; }  // the pointer may take its place

    virtual void Press(const Mouse&) {}
    virtual void Move(const Mouse&) {}
    virtual void Release(const Mouse&) {}
    virtual void Cancel() {}                     // what was begun goes without a trace
    virtual void Finish() {}                     // a figure that is complete enough joins the drawing
    virtual void DrawRubber(QPainter&) const {}  // above the drawing, with a thin pen

protected:
    // A hand that only clicks may tremble.
    static bool IsStill(QPointF from, QPointF to) { return (to - from).manhattanLength() <= 3; }

    SketchPaper& fPaper;
    T_DrawingTool fKind;
    bool fDone = false;
};

}  // namespace fieldor
