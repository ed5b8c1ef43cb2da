#pragma once
#include <QString>
#include <QWidget>

namespace fieldor {

struct TSetup;

// What is to receive typed characters: the control with the focus, else the first edit of the active window if it is
// enabled, else that window; nullptr when there is none.
QWidget* FindKeyTarget();

void SendChar(QChar character);

// Types a text as if the user had done it, character by character, so that a control sees each one. With a window, that
// one is made the active window first.
void SendKeys(QWidget* window, const QString& text);

// F3 to F8 type the texts that the options hold for them. False: the key has none.
bool TypeTextOfKey(const TSetup& setup, const QKeyEvent& key);

}  // namespace fieldor
