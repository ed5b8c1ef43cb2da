#pragma once
#include <QAbstractButton>
#include <QAction>
#include <QCursor>
#include <QList>
#include <QMenu>
#include <functional>

#include "PLATFORM/data/Guard.h"

namespace platform {

// Everything that the user starts runs here: what was typed is stored first, in all open windows, then the command runs
// in the guard. What is refused is told and stays, its window comes to the front, and the command doesn't run.
//
// `by` is the control or menu item that gives the command. Its own window only stores the text that is being typed, and
// does with its rows what the command asks for: one that deletes a row must not need a right one.
bool RunCommand(const std::function<void()>& command, const QObject* by = nullptr);

// For what needs no typed data: arranging windows, deleting a row, leaving the program, which asks each window itself.
// A row that can't be stored doesn't stop it.
bool RunAnyway(const std::function<void()>& command, const QObject* by = nullptr);

void OnClick(QAbstractButton* button, std::function<void()> command, decltype(RunCommand)* run = RunCommand);
void OnClick(QAction* action, std::function<void()> command, decltype(RunCommand)* run = RunCommand);

// A menu item with its name, shortcut ("Ctrl+O", may be empty) and command.
QAction* AddItem(QMenu& menu, const QString& name, const QString& caption, const QString& shortcut,
                 std::function<void()> command, decltype(RunCommand)* run = RunCommand);

// Stores what is being typed in the control that has the focus.
void FlushTyped();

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
