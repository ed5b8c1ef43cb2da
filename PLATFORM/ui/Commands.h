#pragma once
#include <QAbstractButton>
#include <QAction>
#include <QCursor>
#include <QList>
#include <QMenu>
#include <functional>

#include "PLATFORM/data/Guard.h"

namespace platform {

// Everything that the user starts runs here: what is being typed is stored first, then the command runs in the guard.
// A text that its field refuses is told and stays, with the focus, and the command doesn't run.
bool RunCommand(const std::function<void()>& command);

void OnClick(QAbstractButton* button, std::function<void()> command);
void OnClick(QAction* action, std::function<void()> command);

// A menu item with its name, shortcut ("Ctrl+O", may be empty) and command.
QAction* AddItem(QMenu& menu, const QString& name, const QString& caption, const QString& shortcut,
                 std::function<void()> command);

// Stores what is being typed in the control that has the focus.
void FlushTyped();

// A control without a table that keeps what is being typed to itself until it is left. Commands and the closing of its
// form make it store that.
class TypedInto {
public:
    virtual ~TypedInto() = default;
    virtual void StoreTyped() = 0;
};

// The pointer shows that the program works.
class BusyCursor {
public:
    BusyCursor();
    ~BusyCursor();
    BusyCursor(const BusyCursor&) = delete;
};

// The usual pointer while something is asked in the middle of work.
class PlainCursor {
public:
    PlainCursor();
    ~PlainCursor();
    PlainCursor(const PlainCursor&) = delete;

private:
    QList<QCursor> fBefore;
};

}  // namespace platform
