#include "PLATFORM/ui/Form.h"

#include <QAbstractItemView>
#include <QAbstractSpinBox>
#include <QApplication>
#include <QCheckBox>
#include <QCloseEvent>
#include <QComboBox>
#include <QLineEdit>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QPainter>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>
#include <QScreen>
#include <QStackedWidget>
#include <QTabBar>
#include <QTabWidget>
#include <QToolButton>

#include "PLATFORM/data/Table.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Bound.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Look.h"
#include "PLATFORM/ui/ModalGuard.h"

namespace platform {
namespace {
constexpr char kResult[] = "modalResult";

bool HasCommand(const QWidget* control) {
    return qobject_cast<const QPushButton*>(control) || qobject_cast<const QToolButton*>(control);
}

// Those that take the focus at all take it from Tab only. A form may have nothing else.
void PassSmallButtons(const Form& form, const std::function<void()>& step) {
    qsizetype left = form.findChildren<QToolButton*>().size();
    do step();
    while (qobject_cast<QToolButton*>(form.focusWidget()) && left-- > 0);
}

bool TakesTyping(const QWidget* control) {
    if (const auto* list = qobject_cast<const QComboBox*>(control)) return list->isEditable();
    return qobject_cast<const QLineEdit*>(control) || qobject_cast<const QAbstractScrollArea*>(control) ||
           qobject_cast<const QAbstractSpinBox*>(control);
}

// Where a key that was meant for a field would be lost, or would change a choice unseen.
bool LosesTyping(const QWidget* control) {
    return !TakesTyping(control) &&
           (!control || qobject_cast<const QAbstractButton*>(control) || qobject_cast<const QComboBox*>(control) ||
            qobject_cast<const QTabBar*>(control) || qobject_cast<const QTabWidget*>(control));
}

bool IsReached(const QWidget* control, const QWidget& page) {
    return control->focusPolicy() & Qt::TabFocus && control->isEnabled() && control->isVisibleTo(&page);
}

QWidget* FirstForTyping(QWidget& page) {
    for (QWidget* control : ControlsAsLaidOut(page)) {
        if (!IsReached(control, page)) continue;
        if (TakesTyping(control)) return control;
        if (const auto* pages = qobject_cast<QTabWidget*>(control); pages && pages->currentWidget())
            if (QWidget* inner = FirstForTyping(*pages->currentWidget())) return inner;
    }
    return nullptr;
}

bool IsText(const QKeyEvent& event) {
    const bool isCommand = event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    return !isCommand && !event.text().isEmpty() && event.text()[0].isPrint();
}

// Of a form with tabs, the one with the focus.
QWidget& CurrentPage(Form& form) {
    QWidget* page = form.focusWidget();
    while (page && page != &form && !qobject_cast<QStackedWidget*>(page->parentWidget())) page = page->parentWidget();
    return page ? *page : form;
}

// Enter or Tab has led to a check box or a list that the user doesn't think of while he types. Where the focus has come
// back from another window, or a click has put it, he means no field behind that.
void TypeInNextField(const Form& form, const QList<QWidget*>& controls, QKeyEvent* event) {
    const auto passed = std::ranges::find(controls, form.focusWidget());
    const auto next = std::find_if(passed, controls.end(), [&](const QWidget* control) {
        return TakesTyping(control) && IsReached(control, form);
    });
    if (next == controls.end()) return;
    (*next)->setFocus(Qt::TabFocusReason);
    if ((*next)->hasFocus()) QApplication::sendEvent(*next, event);  // the form may have sent him back
}

// The edit of a cell comes and goes: its table stays.
QWidget* PlaceOf(QWidget* focused) {
    for (QWidget* around = focused; around; around = around->parentWidget())
        if (qobject_cast<QAbstractItemView*>(around)) return around;
    return focused;
}

// Who clicks on a check box or a list while he types in a table goes on typing there.
void LeaveKeysToTable(const Form& form, const QWidget& place) {
    const Qt::FocusPolicy policy = qobject_cast<const QAbstractItemView*>(&place) ? Qt::TabFocus : Qt::StrongFocus;
    for (QWidget* control : form.findChildren<QWidget*>()) {
        const auto* list = qobject_cast<QComboBox*>(control);
        const bool isChoice =
            qobject_cast<QCheckBox*>(control) || qobject_cast<QRadioButton*>(control) || (list && !list->isEditable());
        if (isChoice && control->focusPolicy() & Qt::TabFocus) control->setFocusPolicy(policy);
    }
}

QLineEdit* EditOf(QWidget* control) {
    const auto* list = qobject_cast<QComboBox*>(control);
    return list ? list->lineEdit() : qobject_cast<QLineEdit*>(control);
}

// What is typed next replaces it, as after Tab.
void MarkText(QWidget* control) {
    if (QLineEdit* edit = EditOf(control)) edit->selectAll();
    if (auto* number = qobject_cast<QAbstractSpinBox*>(control)) number->selectAll();
}

class ToolSeparator : public QWidget {
public:
    ToolSeparator() { setFixedWidth(9); }

private:
    void paintEvent(QPaintEvent*) override {
        QColor line = palette().color(QPalette::WindowText);
        line.setAlpha(48);
        QPainter(this).fillRect(width() / 2, 4, 1, height() - 8, line);
    }
};

// A gap between two groups of tools becomes a line.
void SeparateGroups(QHBoxLayout& row) {
    for (int i = 1; i + 1 < row.count(); ++i) {
        const QSpacerItem* gap = row.itemAt(i)->spacerItem();
        if (!gap || gap->expandingDirections() || !row.itemAt(i - 1)->widget() || !row.itemAt(i + 1)->widget())
            continue;
        delete row.takeAt(i);
        auto* line = new ToolSeparator;
        row.insertWidget(i, line);
        line->show();
    }
}

// Buttons with icons are flat, and so are the words beside them.
void FlattenToolBars(const QWidget& form) {
    for (QHBoxLayout* row : form.findChildren<QHBoxLayout*>()) {
        QList<QToolButton*> buttons;
        for (int i = 0; i < row->count(); ++i)
            if (auto* button = qobject_cast<QToolButton*>(row->itemAt(i)->widget())) buttons << button;
        if (std::ranges::none_of(buttons, &QToolButton::autoRaise)) continue;
        for (QToolButton* button : buttons) button->setAutoRaise(true);
        SeparateGroups(*row);
    }
}

// Of a row, its first column grows.
void Widen(QLayout* layout, int by) {
    if (auto* column = qobject_cast<QVBoxLayout*>(layout)) {
        const QMargins margins = column->contentsMargins();
        column->addStrut(column->sizeHint().width() + by - margins.left() - margins.right());
    } else if (layout && layout->count() > 0) {
        Widen(layout->itemAt(0)->layout(), by);
    }
}

void MakeRoomForTitle(QWidget& window) {
    constexpr int kButtonsOfTitleBar = 130;
    QFont bold = window.font();
    bold.setBold(true);
    const int width = QFontMetrics(bold).horizontalAdvance(window.windowTitle()) + kButtonsOfTitleBar;
    if (window.width() >= width) return;
    if (QLayout* layout = window.layout(); layout && layout->sizeConstraint() == QLayout::SetFixedSize)
        Widen(layout, width - window.width());  // or it would take the window back to its own size
    window.setMaximumWidth(std::max(width, window.maximumWidth()));
    window.resize(width, window.height());
}

void CentreOverActive(QWidget& dialog) {
    const QWidget* below = QApplication::activeWindow();
    if (!below) return;
    const QPoint centred = below->frameGeometry().center() - dialog.rect().center();
    const QRect desktop = below->screen()->availableGeometry();  // `below` may be a narrow window at its edge
    dialog.move(std::max(desktop.left(), std::min(centred.x(), desktop.right() - dialog.width())),
                std::max(desktop.top(), centred.y()));
}

// Typing something else would not help.
bool IsUnwritable(const std::exception& e) {
    using enum DataError::Reason;
    const auto* data = dynamic_cast<const DataError*>(&e);
    return data && std::ranges::count(std::array{Full, ReadOnly, Damaged, Locked, Missing}, data->Why()) > 0;
}
}  // namespace

Form::Form(QWidget* parent) : QWidget(parent, Qt::Window) {
    fAll << this;
    setAttribute(Qt::WA_QuitOnClose, false);  // the program ends with its main window, which is no form
}

Form::~Form() { fAll.removeOne(this); }

Form* Form::Of(const QObject* part) {
    for (; part; part = part->parent())
        if (auto* form = qobject_cast<const Form*>(part)) return const_cast<Form*>(form);
    return nullptr;
}

void Form::Show() {
    const bool standsByItself = isVisible() && isWindow();
    for (QWidget* above = standsByItself ? nullptr : parentWidget(); above; above = above->parentWidget())
        if (auto* desk = dynamic_cast<FormDesk*>(above)) return desk->ShowChild(*this);
    show();
    if (testAttribute(Qt::WA_DontShowOnScreen)) return;
    raise();
    activateWindow();
}

QMdiSubWindow* Form::Frame() const {
    auto* frame = qobject_cast<QMdiSubWindow*>(parentWidget());
    return frame && frame->widget() == this ? frame : nullptr;
}

bool Form::IsOpen() const { return !isHidden() || (fOpen && Frame() && Frame()->isMinimized()); }

ModalResult Form::ShowModal() {
    const Waiting waiting;
    fResult = ModalResult::None;
    setWindowFlags((windowFlags() & ~Qt::WindowType_Mask) | Qt::Dialog);
    setWindowModality(Qt::ApplicationModal);
    QEventLoop loop;
    fLoop = &loop;
    const QPointer<Form> that = this;
    if (!testAttribute(Qt::WA_Resized)) adjustSize();
    const bool hasPlace = testAttribute(Qt::WA_Moved) && QGuiApplication::screenAt(frameGeometry().center());
    if (!hasPlace) CentreOverActive(*this);
    show();
    setAttribute(Qt::WA_Moved, hasPlace);  // else the window below may have moved by the next time
    if (isVisible()) loop.exec(QEventLoop::DialogExec);
    if (!that) return ModalResult::Cancel;
    fLoop = nullptr;
    if (HasCommand(focusWidget())) focusWidget()->clearFocus();  // the next time begins in the first field again
    setWindowModality(Qt::NonModal);
    return fResult == ModalResult::None ? ModalResult::Cancel : fResult;
}

void Form::SetResult(ModalResult result) {
    fResult = result;
    if (!Close()) fResult = ModalResult::None;
}

void Form::SetResultOf(QAbstractButton* button, ModalResult result) {
    button->setProperty(kResult, int(result));
    connect(button, &QAbstractButton::clicked, this, [this, result] { SetResult(result); });
}

QAbstractButton* Form::ButtonWith(std::initializer_list<ModalResult> results) const {
    for (ModalResult result : results)
        for (auto* button : findChildren<QAbstractButton*>())
            if (button->property(kResult).toInt() == int(result) && button->isEnabled()) return button;
    return nullptr;
}

QAbstractButton* Form::ButtonOfEnter() const {
    for (auto* button : findChildren<QPushButton*>())
        if (button->isDefault() && button->isEnabled()) return button;
    return ButtonWith({ModalResult::Ok, ModalResult::Yes});
}

void Form::AddButtons(QBoxLayout& to, std::initializer_list<std::pair<QString, ModalResult>> buttons) {
    auto* row = new QHBoxLayout;
    row->setContentsMargins(0, 4, 0, 0);
    row->addStretch();
    for (const auto& [caption, result] : buttons) {
        auto* button = new QPushButton(caption);
        SetResultOf(button, result);
        row->addWidget(button);
    }
    to.addLayout(row);
}

QMenu& Form::AddMenu(const QString& caption, const QString& name) {
    auto* menu = new QMenu(caption, this);
    menu->setObjectName(name);
    fMenus << menu;
    return *menu;
}

bool Form::Close() { return Frame() ? Frame()->close() : close(); }

static void FlushControls(const Form& form) {
    const auto controls = form.findChildren<QWidget*>();
    for (const QPointer<QWidget>& control : QList<QPointer<QWidget>>(controls.begin(), controls.end()))
        if (auto* typed = dynamic_cast<Typed*>(control.data())) typed->Flush();  // may build the others anew
}

void Form::StoreTyped() {
    FlushControls(*this);
    for (Table* table : findChildren<Table*>()) table->PostIfModified();
}

bool StoreForm(Form& form) {
    return Guard([&] { FlushControls(form); }) && Guard([&] { form.StoreTyped(); });
}

void Form::DropTyped() {
    for (Table* table : findChildren<Table*>()) table->Cancel();
}

// What is being typed may be half of a number, and nobody will see it any more.
static bool MayReplaceStored(const Form& form) {
    const QPointer<QLineEdit> edit = EditOf(form.focusWidget());
    auto* link = dynamic_cast<FieldLink*>(form.focusWidget());
    if (!edit || !link || !link->Open() || link->Source()->Owner().state() != Table::State::Edit) return true;
    const auto value = [&](const QString& text) {
        try {
            return ToText(link->Source()->Typed(text));
        } catch (const DataError&) {
            return text;
        }
    };
    const QString typed = edit->text(), shown = link->Shown();
    const bool isSame = value(typed) == value(shown) || value(typed) == ToText(link->Stored());
    if (shown.isEmpty() || isSame) return true;
    const QString question = QStringLiteral("Wpisano \"%1\" zamiast \"%2\". Zapisać zmianę ?").arg(typed, shown);
    const auto answer = Prompts::The().Ask(question, Prompts::Buttons::YesNoCancel, Prompts::Icon::Loss);
    if (answer == Prompts::Answer::No && edit) {
        link->Forget();
        link->Changed();
    }
    return answer != Prompts::Answer::Cancel;
}

bool Form::MayClose() {
    if (fResult == ModalResult::None && !MayReplaceStored(*this)) return false;
    bool may = true, unwritable = false;
    const auto note = [&](const std::exception& e) { unwritable = IsUnwritable(e); };
    // A cancelled dialog keeps what can be stored and drops the rest: there must be a way out.
    const auto orDrop = [this](const std::function<void()>& store) {
        try {
            store();
        } catch (...) {
            if (fResult != ModalResult::Cancel) throw;
            DropTyped();
        }
    };
    const auto flush = [&] { orDrop([this] { FlushControls(*this); }); };
    const auto leave = [&] {
        orDrop([this] { StoreTyped(); });
        if (OnCloseQuery) may = OnCloseQuery();
    };
    if (Guard(flush, note) && Guard(leave, note)) return may;
    const QString question = QStringLiteral("Nie można zapisać danych wpisanych w oknie \"%1\". Porzucić je?");
    if (!unwritable || !Prompts::The().AskToLose(question.arg(windowTitle()))) return false;
    DropTyped();
    return true;
}

void Form::CloseAsked() {
    fAsked = true;
    Close();
    fAsked = false;
}

bool Form::CloseAll() {
    QList<QPointer<Form>> shown;
    for (QWidget* window : QApplication::topLevelWidgets())
        if (auto* form = qobject_cast<Form*>(window); form && form->isVisible()) shown << form;
    return std::ranges::all_of(shown, [](const QPointer<Form>& form) { return !form || form->Close(); });
}

void Form::closeEvent(QCloseEvent* event) {
    if (!fAsked && !MayClose()) return event->ignore();
    if (OnClose) Guard(OnClose);
    Guard([this] {
        for (Table* table : findChildren<Table*>()) table->Close();
    });
    fOpen = false;
    event->accept();
    if (Frame()) Frame()->deleteLater();
}

void Form::FocusWhereTypingBegins() {
    if (QWidget* first = FirstForTyping(*this)) first->setFocus(Qt::TabFocusReason);
}

// The frame around it would keep the focus, or give it to another field.
void Form::GoOnAt(QPointer<QWidget> place) {
    const auto go = [this, place] {
        const QWidget* focus = QApplication::focusWidget();
        if (place && (focus == Frame() || isAncestorOf(focus))) place->setFocus(Qt::ActiveWindowFocusReason);
    };
    QMetaObject::invokeMethod(this, go, Qt::QueuedConnection);
}

void Form::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (event->spontaneous()) return;
    if (!std::exchange(fShown, true)) {
        SetTabOrderAsLaidOut(*this);
        FlattenToolBars(*this);
        connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* focused) {
            if (!isVisible() || !isAncestorOf(focused)) return;
            fPlace = PlaceOf(focused);
            if (EnterMovesFocus) LeaveKeysToTable(*this, *fPlace);
        });
        fPlace = PlaceOf(focusWidget());  // the frame around the form may have chosen already
        // Shows what Enter will press.
        auto* pressed = qobject_cast<QPushButton*>(ButtonOfEnter());
        if (pressed && !EnterMovesFocus) pressed->setDefault(true);
        if (isWindow()) MakeRoomForTitle(*this);
        if (isWindow() && !fMenus.isEmpty() && layout()) {
            auto* bar = new QMenuBar;
            for (QMenu* menu : fMenus) bar->addMenu(menu);
            layout()->setMenuBar(bar);
        }
    }
    if (std::exchange(fOpen, true)) return GoOnAt(fPlace);  // back from being minimised
    // It takes the first control of any kind.
    if (!isModal() && LosesTyping(focusWidget())) FocusWhereTypingBegins();
    if (!focusWidget() || qobject_cast<QToolButton*>(focusWidget()))
        PassSmallButtons(*this, [this] { focusNextChild(); });
    MarkText(focusWidget());  // that of the last time
    if (OnShow) Guard(OnShow);
}

void Form::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    if (fLoop && !event->spontaneous()) fLoop->quit();
}

bool Form::focusNextPrevChild(bool next) {
    const bool hasMoved = QWidget::focusNextPrevChild(next);
    fLedTo = next ? focusWidget() : nullptr;  // who goes back means what he finds there
    return hasMoved;
}

void Form::keyPressEvent(QKeyEvent* event) {
    bool used = false;
    if (OnKeyDown) Guard([&] { used = OnKeyDown(*event); });
    if (used) return;
    const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Enter presses the button that has the focus, but never changes a check box or a choice.
    QAbstractButton* button =
        enter && HasCommand(focusWidget()) ? static_cast<QAbstractButton*>(focusWidget()) : nullptr;
    if (enter && !button && !EnterMovesFocus) button = ButtonOfEnter();
    if (event->key() == Qt::Key_Escape) button = ButtonWith({ModalResult::Cancel, ModalResult::No});
    if (enter) window()->setAttribute(Qt::WA_KeyboardFocusChange);  // check boxes show their focus, as after Tab
    if (button)
        button->click();
    else if (enter && EnterMovesFocus) {
        PassSmallButtons(*this, [this] { focusNextChild(); });
        MarkText(focusWidget());  // also after a question, when the window takes the focus back later
    } else if (event->key() == Qt::Key_Escape && fLoop)
        Close();
    else if (EnterMovesFocus && IsText(*event) && LosesTyping(focusWidget()) && fLedTo == focusWidget())
        TypeInNextField(*this, ControlsAsLaidOut(CurrentPage(*this)), event);
    else
        QWidget::keyPressEvent(event);
}

}  // namespace platform
