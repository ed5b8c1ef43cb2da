#include "APPS/Fieldor/sketch/windows/SketchWindow.h"

#include <QKeyEvent>
#include <QMdiSubWindow>

#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/KnownWindow.h"
#include "APPS/Fieldor/sketch/model/Grids.h"
#include "APPS/Fieldor/sketch/tools/ArrowTool.h"
#include "APPS/Fieldor/sketch/windows/CadHost.h"
#include "APPS/Fieldor/sketch/windows/NumberedLineDialog.h"
#include "PLATFORM/text/Numbers.h"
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
      fDrawing(ObjectList, Viewport) {
    setObjectName(u"Szkic"_s);
    Paper->setObjectName(u"Paper"_s);
    Paper->setMinimumSize(200, 120);  // whatever size was remembered
    Paper->DrawGrids = [this](QPainter& canvas, const T_Viewport& view) {
        if (GridBtn->isChecked()) DrawGrid(canvas, view);
        if (Grid65Btn->isChecked()) DrawGrid65(canvas, view);
    };
    fDrawing.Font = session.Setup().SzkicFont;
    fDrawing.OnDrawn = [this] { ValidateObjects(); };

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

    connect(Paper, &SketchPaper::Moved, this, &TFSzkic::ShowMouse);
    connect(Paper, &SketchPaper::Worked, this, &TFSzkic::ShowState);
    connect(Paper, &SketchPaper::ToolDone, this, Command(&TFSzkic::UseArrow));
    connect(&session.The<SketchClipboard>(), &SketchClipboard::Changed, this, &TFSzkic::ShowState);
    OnShow = [this] { FormShow(); };
    OnClose = [this] { FormClose(); };
    OnCloseQuery = [this] { return FormCloseQuery(); };
    OnKeyDown = [this](QKeyEvent& key) { return FormKeyDown(key); };
    TranslateForm(*this);
    InitSketch();
    ShowState();
}

TFSzkic::~TFSzkic() = default;

void TFSzkic::InitSketch() {
    UseArrow();
    ObjectList.RemoveList();
    Viewport.SetScale(fSession.Setup().scale < 1 ? 500 : fSession.Setup().scale);
    Viewport.SetWindow(0, 0, 1);
    Viewport.minxv = Viewport.minyv = Viewport.maxxv = Viewport.maxyv = 0;
    ShowScale();
    TakeName({});
    ValidateObjects();
}

void TFSzkic::FormShow() {
    Paper->setFocus();
    // Windows that have crept into the lower right corner are laid out anew.
    QWidget* frame = parentWidget();
    QWidget* area = frame ? frame->parentWidget() : nullptr;
    auto* main = qobject_cast<platform::MdiFrame*>(window());
    if (main && frame->y() > area->height() / 2 && frame->x() > area->width() / 2) main->Cascade();
}

// The windows behind it would otherwise be maximised in its place.
void TFSzkic::FormClose() {
    auto* frame = qobject_cast<QMdiSubWindow*>(parentWidget());
    if (frame && frame->isMaximized()) frame->showNormal();
}

bool TFSzkic::IsPossible(Needs needs, bool SthSelected) const {
    const int vertices = LineInUse() ? LineInUse()->Vertices() : 0;
    switch (needs) {
        case Needs::Selection:
            return SthSelected;
        case Needs::Undo:
            return ObjectList.CanUndo() || vertices > 0;
        case Needs::Redo:
            return ObjectList.CanRedo();
        case Needs::Clipboard:
            return !fSession.The<SketchClipboard>().ClipIsEmpty();
        case Needs::LineTool:
            return Paper->DrawingTool() == dtLine;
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
    const bool SthSelected = ObjectList.SthSelected();
    for (const auto& [command, needs] : fCommands) command->setProperty("enabled", IsPossible(needs, SthSelected));
    for (QAbstractButton* button : fToolBtns) button->setChecked(button == fToolBtn);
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

void TFSzkic::ValidateObjects() {
    Viewport.NumeryOn = NumeryCB->isChecked();
    Viewport.OpisyOn = OpisyCB->isChecked();
    for (const auto& node : ObjectList)  // "Usuń" would take what nobody sees
        node->Selected = node->Selected && node->Showed(Viewport);
    Paper->ValidateObjects();
}

// What was added far from the view would seem to be lost.
void TFSzkic::ShowAddedSince(int count) {
    TerrainRect added;
    for (int i = count; i < ObjectList.Count(); ++i) ObjectList.GetItems(i)->GetMax(added);
    if (!added.Empty() && !added.Meets(Viewport.Window())) Viewport.SetAllObjects(ObjectList);
    ValidateObjects();
}

void TFSzkic::Zoom(double factor) { Paper->ZoomPicture(factor, QRectF(Paper->rect()).center()); }

void TFSzkic::Zoom1() {
    const TerrainRect now = Viewport.Window();
    Viewport.SetWindow(now.minx, now.miny, 1);
    ValidateObjects();
}

void TFSzkic::ZoomAllObjects() {
    Viewport.SetAllObjects(ObjectList);
    ValidateObjects();
}

void TFSzkic::Move(double right, double down) { Paper->MovePicture(right * Paper->width(), down * Paper->height()); }

void TFSzkic::ShowScale() { ScaleCB->setEditText(QString::number(Viewport.Scale())); }

void TFSzkic::ScaleCBChange(const QString& text) {
    if (Viewport.SetScale(platform::ReadInt(text).value_or(0))) ValidateObjects();
}

void TFSzkic::EdycjaBtnClick() {
    const bool editing = EdycjaBtn->isChecked();
    LayerPanel->setVisible(editing);
    ToolBar->setVisible(editing);
    if (!editing) UseArrow();
}

// --- keys

QAction* TFSzkic::LineItemFor(const QKeyEvent& key) const {
    if (!Paper->hasFocus() || (key.modifiers() & ~Qt::KeypadModifier)) return nullptr;
    const QKeySequence pressed(key.key() == Qt::Key_Return ? Qt::Key_Enter : key.key());
    for (QAction* item : fLineMenu->actions())
        if (item->isEnabled() && !pressed.isEmpty() && item->shortcut() == pressed) return item;
    return nullptr;
}

// The keys of the line come before those of the menus: Del takes back a vertex, whatever is selected.
bool TFSzkic::event(QEvent* event) {
    if (event->type() != QEvent::ShortcutOverride || !LineItemFor(static_cast<QKeyEvent&>(*event)))
        return Form::event(event);
    event->accept();
    return true;
}

bool TFSzkic::FormKeyDown(const QKeyEvent& key) {
    if (QAction* item = LineItemFor(key)) return item->trigger(), true;
    switch (key.key()) {
        case Qt::Key_Escape:
            return Paper->CancelTool(), ShowState(), true;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return Paper->setFocus(), true;  // from the scale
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
    fSnapItem->setChecked(level != SnapLevel::Off);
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
