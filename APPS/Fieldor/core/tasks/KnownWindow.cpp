#include "APPS/Fieldor/core/tasks/KnownWindow.h"

#include <QMap>

namespace fieldor {
namespace {
QMap<QString, KnownWindow::Maker>& Known() {
    static QMap<QString, KnownWindow::Maker> known;
    return known;
}
}  // namespace

KnownWindow::KnownWindow(const QString& className, Maker maker) { Known().insert(className, std::move(maker)); }
KnownWindow::Maker KnownWindow::Find(const QString& className) { return Known().value(className); }
QStringList KnownWindow::Names() { return Known().keys(); }

}  // namespace fieldor
