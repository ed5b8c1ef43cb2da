#pragma once
#include <QColor>
#include <QString>

class QGroupBox;
class QStyle;
class QWidget;

namespace platform {

// How controls are drawn and spaced in all programs; UseClassicLook sets it.
QStyle* NewHouseStyle();

// For radio buttons that stand in a line behind their caption, like any other field. Gives the group back.
QWidget* Frameless(QGroupBox* choice);

// Of cells that were copied from a spreadsheet the first one: a field takes no more.
QString FirstCell(const QString& pasted);

// Marks what deserves a look. Pure yellow would turn green on grey.
inline constexpr QColor kMarkerYellow{255, 200, 0};

// `colour` as a wash through which the paper shows, so that the desktop's ink can be read on it, light or dark.
QColor Wash(QColor colour);
// Lays such a wash under the text of a label or an edit. An invalid colour takes it away.
void Tint(QWidget& control, const QColor& colour);

}  // namespace platform
