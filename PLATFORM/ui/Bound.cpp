#include "PLATFORM/ui/Bound.h"

#include <QApplication>
#include <QFocusEvent>
#include <QPointer>
#include <QScopedValueRollback>

#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/GiveUpPress.h"

namespace platform {

QString FieldLink::Shown() const try { return Open() ? Source()->DisplayText() : QString(); } catch (...) {
    return QStringLiteral("?");
}

Value FieldLink::Stored() const try { return Open() ? Source()->Get() : Value(); } catch (...) {
    return {};
}

bool FieldLink::Typing() {
    if (!fTyped && Open()) fTyped = Guard([this] { Watched->Edit(); });
    return fTyped;
}

bool FieldLink::IsTyped() {
    if (!Open() || Watched->state() == Table::State::Browse) fTyped = false;
    return fTyped;
}

void FieldLink::Store(QLineEdit& typed) {
    if (!IsTyped()) return;
    fTyped = false;
    const QPointer<QLineEdit> still = &typed;  // a cell's edit may end while the user is asked something
    try {
        Source()->TakeTyped(typed.text());
    } catch (...) {
        if (!still) throw;
        fTyped = true;
        const QScopedValueRollback returning(fReturning, true);
        typed.setFocus();
        typed.selectAll();
        throw;
    }
}

namespace {
// Between the loss of the focus and the press that has caused it nothing else happens. The right button's menu follows.
class SwallowsPress : public QObject {
public:
    SwallowsPress() {
        qApp->installEventFilter(this);
        deleteLater();
    }

private:
    bool eventFilter(QObject*, QEvent* event) override {
        return event->type() == QEvent::MouseButtonPress || event->type() == QEvent::ContextMenu;
    }
};
}  // namespace

void GiveUpPress() { new SwallowsPress; }

void FieldLink::Leave(const QFocusEvent& event, const std::function<void()>& store) {
    const bool comesBack = event.reason() == Qt::PopupFocusReason || event.reason() == Qt::ActiveWindowFocusReason ||
                           QApplication::activePopupWidget();  // a list takes the focus for itself once it is open
    if (fReturning || comesBack || Guard(store)) return;
    if (event.reason() == Qt::MouseFocusReason) GiveUpPress();
}

BoundEdit::BoundEdit(Table& table, const QString& column, QWidget* parent)
    : QLineEdit(parent), FieldLink(table, column) {
    setObjectName(QStringLiteral("Edit") + column);
    connect(this, &QLineEdit::textEdited, this, [this] {
        if (Typing()) return;
        Changed();
        selectAll();  // the next keys don't go on with what is shown instead
    });
    Changed();
}

void BoundEdit::Flush() {
    const QPointer<BoundEdit> still = this;
    const bool wasTyped = IsTyped();
    Store(*this);
    if (!still) return;
    Changed();
    if (wasTyped && hasFocus()) selectAll();  // a command has counted with it: the next keys replace it
}

void BoundEdit::Changed() {
    if (IsTyped()) return;
    setReadOnly(!MayChange());
    const QString shown = Shown();
    if (shown == text()) return;
    // Leaving one edit may fill the next, and a dialog the one to which it returns. What is typed there replaces the
    // proposal, and is not added to its digits.
    const bool justEntered = window()->focusWidget() == this && selectedText() == text();
    setText(shown);
    if (justEntered) selectAll();
}

void BoundEdit::focusInEvent(QFocusEvent* event) {
    QLineEdit::focusInEvent(event);
    // Who comes back from another window doesn't go on with the digits of the stored value.
    if (event->reason() != Qt::PopupFocusReason && event->reason() != Qt::MouseFocusReason && !IsTyped()) selectAll();
    // A window that is being minimised hands the focus on to its next field.
    const bool isEntered =
        isVisible() && event->reason() != Qt::PopupFocusReason && event->reason() != Qt::ActiveWindowFocusReason;
    if (OnEnter && isEntered) Guard(OnEnter);
}

void BoundEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    Leave(*event, [still = QPointer(this)] {
        still->Flush();
        if (still && still->OnExit) still->OnExit();
    });
}

void BoundEdit::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Escape || !IsTyped()) return QLineEdit::keyPressEvent(event);
    Forget();
    Changed();
    selectAll();
}

void BoundEdit::mouseDoubleClickEvent(QMouseEvent* event) {
    QLineEdit::mouseDoubleClickEvent(event);
    if (OnDblClick) RunCommand(OnDblClick, this);
}

}  // namespace platform
