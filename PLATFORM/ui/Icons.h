#pragma once
#include <QIcon>

class QToolButton;

namespace platform {

// One of the set in icons/, by its file's name. It follows the palette: the files' ink #334155 becomes the colour of
// texts, their paper #fff that of fields, and the accents turn lighter on a dark desktop.
QIcon Icon(const char* name);

// A word has one icon in all programs. Where everybody knows the icon, it takes the caption's place, and the caption
// is the hint unless there is one. Every SpeedButton does this for itself.
void GiveIconByCaption(QToolButton& button);
// For a button of one window alone.
void ShowIconAlone(QToolButton& button, const char* icon);

}  // namespace platform
