#include "PLATFORM/ui/ModalGuard.h"

#include <QApplication>
#include <QWidget>

namespace platform {

ModalGuard::ModalGuard() {
    qApp->installEventFilter(this);
    for (QWindow* window : QGuiApplication::topLevelWindows())
        if (window->isVisible() && window->flags().testFlag(Qt::WindowStaysOnTopHint)) {
            window->setFlag(Qt::WindowStaysOnTopHint, false);
            fLowered << window;
        }
}

ModalGuard::~ModalGuard() {
    for (const QPointer<QWindow>& window : fLowered)
        if (window) window->setFlag(Qt::WindowStaysOnTopHint);
}

bool ModalGuard::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::Shortcut) return false;
    const QWidget* modal = QApplication::activeModalWidget();
    return modal && modal != QApplication::activeWindow();
}

}  // namespace platform
