#include "PLATFORM/ui/Bound.h"

#include <QFocusEvent>

#include "PLATFORM/ui/Commands.h"

namespace platform {

BoundEdit::BoundEdit(Table& table, const QString& column, QWidget* parent)
    : QLineEdit(parent), FieldLink(table, column) {
    setObjectName(QStringLiteral("Edit") + column);
    connect(this, &QLineEdit::textEdited, this, &BoundEdit::Typing);
    Changed();
}

// From the first key on the row is being edited: a table that moves on stores the text in the row it was typed for.
void BoundEdit::Typing() {
    if (fTyped || !Source()) return;
    fTyped = Guard([this] { Watched->Edit(); });
    if (!fTyped) Changed();
}

void BoundEdit::Flush() {
    if (!fTyped || !Source()) return;
    fTyped = false;
    if (text() == Source()->DisplayText()) return;  // the shown number may have fewer digits than the stored one
    try {
        Source()->SetDisplayText(text());
    } catch (...) {
        fTyped = true;
        setFocus();
        selectAll();
        throw;
    }
    Changed();
}

void BoundEdit::Changed() {
    if (fTyped) return;
    setReadOnly(!Open() || Source()->ReadOnly);
    const QString shown = Open() ? Source()->DisplayText() : QString();
    if (shown != text()) setText(shown);
}

void BoundEdit::focusInEvent(QFocusEvent* event) {
    QLineEdit::focusInEvent(event);
    if (OnEnter && event->reason() != Qt::PopupFocusReason && event->reason() != Qt::ActiveWindowFocusReason)
        Guard(OnEnter);
}

void BoundEdit::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    if (event->reason() == Qt::PopupFocusReason || event->reason() == Qt::ActiveWindowFocusReason) return;
    Guard([this] {
        Flush();
        if (OnExit) OnExit();
    });
}

void BoundEdit::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Escape || !fTyped) return QLineEdit::keyPressEvent(event);
    fTyped = false;
    Changed();
}

void BoundEdit::mouseDoubleClickEvent(QMouseEvent* event) {
    QLineEdit::mouseDoubleClickEvent(event);
    if (OnDblClick) RunCommand(OnDblClick);
}

}  // namespace platform
