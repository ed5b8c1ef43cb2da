#include <QMenu>

#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/sketch/tools/ArcTools.h"
#include "APPS/Fieldor/sketch/tools/ArrowTool.h"
#include "APPS/Fieldor/sketch/tools/RectTools.h"
#include "APPS/Fieldor/sketch/tools/TextTools.h"
#include "APPS/Fieldor/sketch/windows/NumberedLineDialog.h"
#include "APPS/Fieldor/sketch/windows/SketchTextDialog.h"
#include "APPS/Fieldor/sketch/windows/SketchWindow.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;

namespace fieldor {

void TFSzkic::UseArrow() {
    Use<ArrowTool>(ArrowBtn, [this] { EditSelection(); });
}

void TFSzkic::UseZoom() {
    if (!ZoomWndBtn->isChecked()) return UseArrow();
    Use<ZoomTool>(ZoomWndBtn);
}

void TFSzkic::UseMark() {
    Use<RectTool>(MarkBtn, [this](double minx, double miny, double maxx, double maxy) {
        MarkObjects(ObjectList, Viewport, {minx, miny, maxx, maxy});
        ValidateObjects();
    });
}

// A line that was begun with the mouse may go on by numbers, and the other way round.
void TFSzkic::TakeLineTool(QAbstractButton* button) {
    fToolBtn = button;
    if (!LineInUse()) Use<LineTool>(button).OnMenu = [this] { ShowLineMenu(); };
}

void TFSzkic::ShowLineMenu() {
    const QPoint at = QCursor::pos();
    fLineMenu->popup(at);
    QCursor::setPos(at + QPoint(10, 10));  // onto the first item
}

void TFSzkic::UseLine() {
    TakeLineTool(LineBtn);
    Paper->setFocus();
}

LineTool& TFSzkic::Line() {
    if (!LineInUse()) TakeLineTool(NumLineBtn);
    return static_cast<LineTool&>(Paper->Tool());
}

void TFSzkic::UseNumLine() {
    TakeLineTool(NumLineBtn);
    if (!Numdlg) Numdlg = new TNumLineDlg(*this);
    Numdlg->show();
    Numdlg->activateWindow();
}

void TFSzkic::UseArc() { Use<ArcTool>(ArcBtn); }
void TFSzkic::UseCircle() { Use<CircleTool>(CircleBtn); }

void TFSzkic::UseText() {
    CMMouseLeave();
    const auto text = fSession.The<TTextDlg>().AskForNew(Paper->Style);
    if (!text) return;
    if (text->kind == TTextDlg::Kind::Oblique)
        Use<ObliqueTextTool>(TextBtn, text->text);
    else
        Use<StraightTextTool>(TextBtn, text->text);
}

void TFSzkic::UsePan() {
    if (!PanBtn->isChecked()) return UseArrow();
    Use<SegmentTool>(PanBtn, std::bind_front(&TFSzkic::PanAction, this), false);
}

void TFSzkic::PanAction(double x1, double y1, double x2, double y2) {
    Viewport.SetWindow(Viewport.minxw() - (x2 - x1), Viewport.minyw() - (y2 - y1), Viewport.Enlargement());
    ValidateObjects();
}

void TFSzkic::UseMeasure() {
    fMeasured = 0;
    Use<SegmentTool>(MeasBtn, std::bind_front(&TFSzkic::DistMeasureAction, this), true);
}

void TFSzkic::DistMeasureAction(double x1, double y1, double x2, double y2) {
    const Formats& format = fSession.Format();
    const double d = GroundDistXY(fSession.Setup(), x1, y1, x2, y2);
    fMeasured += d;
    const QString question = u"Odległość = %1, Suma odl = %2 dx=%3 dy=%4\nWstawić czołówkę? (na warstwie Opisy)"_s.arg(
        format.FloatToStrXY(d), format.FloatToStrXY(fMeasured), format.FloatToStrXY(x2 - x1),
        format.FloatToStrXY(y2 - y1));
    if (!platform::Prompts::The().AskYesNo(question)) return;
    fDrawing.czolowka(x1, y1, x2, y2, format.FloatToStrDist(d));
    ValidateObjects();
}

void TFSzkic::SelectNext() {
    if (auto* arrow = dynamic_cast<ArrowTool*>(&Paper->Tool())) arrow->ArrowFindNextItem();
    MoverBtn->show();
}

void TFSzkic::MoveSelection(const QPoint& pixels) {
    MoveSelected(ObjectList, Viewport.v2tx(pixels.y()) - Viewport.v2tx(0),
                 Viewport.v2ty(pixels.x()) - Viewport.v2ty(0));
    ValidateObjects();
    ShowState();
}

}  // namespace fieldor
