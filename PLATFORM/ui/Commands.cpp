#include "PLATFORM/ui/Commands.h"

#include <QApplication>

#include "PLATFORM/data/Table.h"

namespace platform {

void FlushTyped() {
    for (QWidget* w = QApplication::focusWidget(); w; w = w->parentWidget()) {
        if (auto* bound = dynamic_cast<Table::Watcher*>(w)) return bound->Flush();
        if (auto* typedInto = dynamic_cast<TypedInto*>(w)) return typedInto->StoreTyped();
    }
}

bool RunCommand(const std::function<void()>& command) {
    // A step of its own: a command that is taken back must not take the typed text along.
    return Guard(FlushTyped) && Guard(command);
}

void OnClick(QAbstractButton* button, std::function<void()> command) {
    QObject::connect(button, &QAbstractButton::clicked, button,
                     [command = std::move(command)] { RunCommand(command); });
}

void OnClick(QAction* action, std::function<void()> command) {
    QObject::connect(action, &QAction::triggered, action, [command = std::move(command)] { RunCommand(command); });
}

QAction* AddItem(QMenu& menu, const QString& name, const QString& caption, const QString& shortcut,
                 std::function<void()> command) {
    QAction* item = menu.addAction(caption);
    item->setObjectName(name);
    item->setShortcut(QKeySequence(shortcut));
    OnClick(item, std::move(command));
    return item;
}

BusyCursor::BusyCursor() { QApplication::setOverrideCursor(Qt::WaitCursor); }
BusyCursor::~BusyCursor() { QApplication::restoreOverrideCursor(); }

PlainCursor::PlainCursor() {
    while (const QCursor* cursor = QApplication::overrideCursor()) {
        fBefore.prepend(*cursor);
        QApplication::restoreOverrideCursor();
    }
}
PlainCursor::~PlainCursor() {
    for (const QCursor& cursor : fBefore) QApplication::setOverrideCursor(cursor);
}

}  // namespace platform
