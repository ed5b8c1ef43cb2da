#include "APPS/Fieldor/sketch/windows/TFSzkic.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMdiSubWindow>

#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/KnownWindow.h"
#include "APPS/Fieldor/sketch/model/Grids.h"
#include "APPS/Fieldor/sketch/tools/ArrowTool.h"
#include "APPS/Fieldor/sketch/windows/CadHost.h"
#include "APPS/Fieldor/sketch/windows/NumLineDlg.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Look.h"
#include "PLATFORM/ui/MdiFrame.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

const KnownWindow kThis("TFSzkic", [](Session& session, QWidget* owner) { return new TFSzkic(session, owner); });
const KnownSketchEditor kEditor([](Session& session, QWidget& owner) -> SketchCalls& {
    auto* szkic = new TFSzkic(session, &owner);
    szkic->Show();
    return szkic->Calls();
});

}  // namespace

TFSzkic::TFSzkic(Session& session, QWidget* owner)
    : Form(owner),
      Viewport(session.Setup(), logicalDpiY(), logicalDpiX()),
      Paper(new SketchPaper(ObjectList, Viewport)),
      fSession(session),
      fDrawing(ObjectList, Viewport),
      ParentForm(qobject_cast<Form*>(owner)) {
    setObjectName(u"Szkic"_s);
    Paper->setObjectName(u"Paper"_s);
    Paper->DrawGrids = [this](QPainter& canvas) {
        if (GridBtn->isChecked()) DrawGrid(canvas, Viewport);
        if (Grid65Btn->isChecked()) DrawGrid65(canvas, Viewport);
    };
    fDrawing.Font = session.Setup().SzkicFont;
    fDrawing.OnDrawn = [this] { Redraw(); };

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(MakeSpeedPanel());
    column->addWidget(MakeLayerPanel());
    auto* middle = new QHBoxLayout;
    middle->addWidget(MakeToolBar());
    middle->addWidget(Paper, 1);
    column->addLayout(middle, 1);
    column->addWidget(MakeStatusBar());
    MakeCornerButtons();
    MakeMenus();
    MakeLineMenu();
    platform::RememberPlacement(*this, u"Szkic"_s);

    connect(Paper, &SketchPaper::Moved, this, &TFSzkic::ShowMouse);
    connect(Paper, &SketchPaper::Worked, this, &TFSzkic::ShowState);
    connect(Paper, &SketchPaper::ToolDone, this, [this] { Use(&TFSzkic::UseArrow); });
    connect(&session.The<SketchClipboard>(), &SketchClipboard::Changed, this, &TFSzkic::ShowState);
    OnShow = [this] { FormShow(); };
    OnClose = [this] { FormClose(); };
    OnCloseQuery = [this] { return MayDiscard(); };
    OnKeyDown = [this](QKeyEvent& key) { return FormKeyDown(key); };
    TakeName({});
    Use(&TFSzkic::UseArrow);
    TranslateForm(*this);
}

TFSzkic::~TFSzkic() = default;

void TFSzkic::FormShow() {
    Paper->setFocus();
    // Windows that have crept into the lower right corner are laid out anew.
    QWidget* frame = parentWidget();
    QWidget* area = frame ? frame->parentWidget() : nullptr;
    auto* main = qobject_cast<platform::MdiFrame*>(window());
    if (main && frame->y() > area->height() / 2 && frame->x() > area->width() / 2) main->Cascade();
}

void TFSzkic::FormClose() {
    if (!ParentForm) return;
    auto* frame = qobject_cast<QMdiSubWindow*>(ParentForm->parentWidget());
    if (frame && frame->isMinimized()) frame->showNormal();
}

// Keys that are meant for the drawing must not change the coordinate system of the job.
void TFSzkic::enterEvent(QEnterEvent* event) {
    QWidget* focus = QApplication::focusWidget();
    if (focus && focus->objectName() == u"NrStrefy") focus->clearFocus();
    Form::enterEvent(event);
}

bool TFSzkic::IsPossible(Needs needs) const {
    const auto* tool = dynamic_cast<const LineTool*>(&Paper->Tool());
    const int vertices = tool ? tool->Vertices() : 0;
    switch (needs) {
        case Needs::Selection:
            return ObjectList.SthSelected() && vertices == 0;  // Del takes back a vertex then
        case Needs::Undo:
            return ObjectList.CanUndo();
        case Needs::Clipboard:
            return !fSession.The<SketchClipboard>().Objects().empty();
        case Needs::Line:
            return vertices > 0;
        case Needs::LineOf2:
            return vertices > 1;
        case Needs::LineOf3:
            return vertices > 2;
        case Needs::PointTable:
            return bool(KnownRoutine::Find(kPointTable));
        case Needs::CadHost:
            return HasCadHost();
        default:
            return true;
    }
}

void TFSzkic::ShowState() {
    for (const auto& [command, needs] : fCommands) command->setProperty("enabled", IsPossible(needs));
    const auto* arrow = dynamic_cast<const ArrowTool*>(&Paper->Tool());
    SelectNextBtn->setVisible(arrow && arrow->CanFindNextItem());
    if (SelectNextBtn->isHidden()) MoverBtn->hide();
}

// --- the view

void TFSzkic::ShowMouse(double X, double Y, double D) {
    const Formats& format = fSession.Format();
    StatusPanel->setText(u" Współrzędne terenu: X:%1 Y: %2  D: %3"_s.arg(format.FloatToStrXY(X), format.FloatToStrXY(Y),
                                                                         format.FloatToStrXY(D)));
}

void TFSzkic::Redraw() {
    Viewport.NumeryOn = NumeryCB->isChecked();
    Viewport.OpisyOn = OpisyCB->isChecked();
    Paper->ValidateObjects();
}

void TFSzkic::Zoom(double factor) {
    Viewport.Zoom(factor);
    Redraw();
}

void TFSzkic::Zoom1() {
    const TerrainRect now = Viewport.Window();
    Viewport.SetWindow(now.minx, now.miny, 1);
    Redraw();
}

void TFSzkic::ZoomAllObjects() {
    Viewport.SetAllObjects(ObjectList);
    Redraw();
}

void TFSzkic::Move(double right, double down) { Paper->MovePicture(right * Paper->width(), down * Paper->height()); }

void TFSzkic::ScaleCBChange(const QString& text) {
    if (Viewport.SetScale(platform::ReadInt(text).value_or(0))) Redraw();
}

void TFSzkic::EdycjaBtnClick() {
    const bool editing = EdycjaBtn->isChecked();
    LayerPanel->setVisible(editing);
    ToolBar->setVisible(editing);
    if (!editing) Use(&TFSzkic::UseArrow);
}

bool TFSzkic::FormKeyDown(const QKeyEvent& key) {
    switch (key.key()) {
        case Qt::Key_PageUp:
            return Zoom(0.5), true;
        case Qt::Key_PageDown:
            return Zoom(2), true;
        case Qt::Key_Left:
            return MoveLeft(), true;
        case Qt::Key_Right:
            return MoveRight(), true;
        case Qt::Key_Up:
            return MoveUp(), true;
        case Qt::Key_Down:
            return MoveDown(), true;
        default:
            return false;
    }
}

// --- snapping

void TFSzkic::SetSnapLevel(SnapLevel level) {
    Paper->Snap = level;
    SnapBtn->setChecked(level != SnapLevel::Off);
    SnapLineBtn->setChecked(level == SnapLevel::PointsAndLines);
    if (Numdlg) Numdlg->ShowSnapLevel();
}

void TFSzkic::ToggleSnap() {
    SnapBtn->toggle();
    SnapBtnClick();
}

void TFSzkic::SnapBtnClick() {
    using enum SnapLevel;
    SetSnapLevel(!SnapBtn->isChecked() ? Off : SnapLineBtn->isChecked() ? PointsAndLines : Points);
}

void TFSzkic::SnapLineBtnClick() {
    using enum SnapLevel;
    SetSnapLevel(SnapLineBtn->isChecked() ? PointsAndLines : SnapBtn->isChecked() ? Points : Off);
}

}  // namespace fieldor
