#pragma once
#include <QList>
#include <QObject>
#include <QPointer>
#include <QWindow>

#include "PLATFORM/data/Guard.h"
#include "PLATFORM/ui/Commands.h"

namespace platform {

// Lives as long as a modal window is shown in the middle of a command, and is made before it.
//
// Keys that were pressed before it appeared reach the window below it first, and Qt lets those of a control's own menu
// through: Ctrl+Del would delete a row. Windows that stay on top of all others would hide it, and so hang the program:
// they give up that place meanwhile.
class ModalGuard : public QObject {
public:
    ModalGuard();
    ~ModalGuard() override;

private:
    bool eventFilter(QObject* object, QEvent* event) override;
    QList<QPointer<QWindow>> fLowered;
};

// Around every dialog: while it waits, nothing of the command that asks is held open.
struct Waiting {
    const Recess recess;
    const PlainCursor cursor;
    const ModalGuard guard;
};

}  // namespace platform
