#include <QMenu>

#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/sketch/tools/ArcTools.h"
#include "APPS/Fieldor/sketch/tools/ArrowTool.h"
#include "APPS/Fieldor/sketch/tools/RectTools.h"
#include "APPS/Fieldor/sketch/tools/TextTools.h"
#include "APPS/Fieldor/sketch/windows/NumLineDlg.h"
#include "APPS/Fieldor/sketch/windows/TFSzkic.h"
#include "APPS/Fieldor/sketch/windows/TextDlg.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;

namespace fieldor {

// The buttons of zoom and pan release their tool when they are pressed again.
void TFSzkic::Use(Run tool) {
    const bool releases = tool == fTool && (tool == &TFSzkic::UseZoom || tool == &TFSzkic::UsePan);
    fTool = releases ? &TFSzkic::UseArrow : tool;
    (this->*fTool)();
    for (const auto& [use, button] : fTools) button->setChecked(use == fTool);
    ShowState();
}

void TFSzkic::UseArrow() {
    Paper->Use<ArrowTool>([this] { EditSelection(); });
}

void TFSzkic::UseZoom() {
    Paper->Use<RectTool>(Qt::CrossCursor, [this](double minx, double miny, double maxx, double maxy) {
        Viewport.SetNewWindow({minx, miny, maxx, maxy});
        Redraw();
    });
}

void TFSzkic::UseMark() {
    Paper->Use<RectTool>(Qt::PointingHandCursor, [this](double minx, double miny, double maxx, double maxy) {
        for (const auto& node : ObjectList)
            if (node->Showed(Viewport) && node->VisibleCut({minx, miny, maxx, maxy})) node->Selected = true;
        Redraw();
    });
}

void TFSzkic::UseLine() {
    Paper->Use<LineTool>().OnMenu = [this] {
        ShowState();
        const QPoint at = QCursor::pos();
        fLineMenu->popup(at);
        QCursor::setPos(at + QPoint(10, 10));  // onto the first item
    };
}

LineTool& TFSzkic::Line() {
    if (!dynamic_cast<LineTool*>(&Paper->Tool())) Use(&TFSzkic::UseLine);
    return static_cast<LineTool&>(Paper->Tool());
}

void TFSzkic::UseNumLine() {
    UseLine();
    if (!Numdlg) Numdlg = new TNumLineDlg(*this);
    Numdlg->show();
    Numdlg->activateWindow();
}

void TFSzkic::UseArc() { Paper->Use<ArcTool>(); }
void TFSzkic::UseCircle() { Paper->Use<CircleTool>(); }

void TFSzkic::UseText() {
    const auto text = fSession.The<TTextDlg>().AskForNew(Paper->Style);
    if (!text) return Use(&TFSzkic::UseArrow);
    if (text->kind == TTextDlg::Kind::Oblique)
        Paper->Use<ObliqueTextTool>(text->text);
    else
        Paper->Use<StraightTextTool>(text->text);
}

void TFSzkic::UsePan() {
    Paper->Use<SegmentTool>(false, [this](double x1, double y1, double x2, double y2) {
        const TerrainRect now = Viewport.Window();
        Viewport.SetWindow(now.minx - (x2 - x1), now.miny - (y2 - y1), Viewport.Enlargement());
        Redraw();
    });
}

void TFSzkic::UseMeasure() {
    fMeasured = 0;
    Paper->Use<SegmentTool>(true, std::bind_front(&TFSzkic::DistMeasureAction, this));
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
    Redraw();
}

void TFSzkic::SelectNext() {
    if (auto* arrow = dynamic_cast<ArrowTool*>(&Paper->Tool())) arrow->ArrowFindNextItem();
    MoverBtn->show();
}

void TFSzkic::MoveSelection(const QPoint& pixels) {
    MoveSelected(ObjectList, Viewport.v2tx(pixels.y()) - Viewport.v2tx(0),
                 Viewport.v2ty(pixels.x()) - Viewport.v2ty(0));
    Redraw();
}

}  // namespace fieldor
