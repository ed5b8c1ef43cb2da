#include "APPS/Fieldor/core/services/windows/Keystrokes.h"

#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTextEdit>

#include "APPS/Fieldor/core/services/Setup.h"

namespace fieldor {
namespace {

constexpr qsizetype kLongestText = 255;

bool IsEdit(const QWidget* widget) {
    return qobject_cast<const QLineEdit*>(widget) || qobject_cast<const QTextEdit*>(widget) ||
           qobject_cast<const QPlainTextEdit*>(widget);
}

// Controls know these by their keys, the rest by the text.
int KeyOf(QChar character) {
    switch (character.unicode()) {
        case u'\r':
            return Qt::Key_Return;
        case u'\t':
            return Qt::Key_Tab;
        case u'\b':
            return Qt::Key_Backspace;
        default:
            return character.isPrint() ? int(character.toUpper().unicode()) : int(Qt::Key_unknown);
    }
}

}  // namespace

QWidget* FindKeyTarget() {
    if (QWidget* focused = QApplication::focusWidget()) return focused;
    QWidget* window = QApplication::activeWindow();
    if (!window) return nullptr;
    for (QWidget* child : window->findChildren<QWidget*>())
        if (IsEdit(child)) return child->isEnabled() ? child : window;
    return window;
}

void SendChar(QChar character) {
    for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        // A press may close the window that had the focus.
        QWidget* target = FindKeyTarget();
        if (!target) return;
        QKeyEvent event(type, KeyOf(character), Qt::NoModifier, character);
        QApplication::sendEvent(target, &event);
    }
}

void SendKeys(QWidget* window, const QString& text) {
    if (window) window->activateWindow();
    for (const QChar character : text.left(kLongestText)) SendChar(character);
}

bool TypeTextOfKey(const TSetup& setup, const QKeyEvent& key) {
    const QString* texts[] = {&setup.F3, &setup.F4, &setup.F5, &setup.F6, &setup.F7, &setup.F8};
    const int index = key.key() - Qt::Key_F3;
    if (index < 0 || index >= int(std::size(texts)) || texts[index]->isEmpty()) return false;
    if (key.modifiers() & (Qt::ShiftModifier | Qt::ControlModifier | Qt::AltModifier)) return false;
    SendKeys(nullptr, *texts[index]);
    return true;
}

}  // namespace fieldor
