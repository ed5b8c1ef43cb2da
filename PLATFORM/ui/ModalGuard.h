#pragma once
#include <QList>
#include <QObject>
#include <QPointer>
#include <QWindow>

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

}  // namespace platform
