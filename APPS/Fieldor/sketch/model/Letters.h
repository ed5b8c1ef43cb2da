#pragma once
#include <QPainter>

#include "APPS/Fieldor/core/services/Setup.h"

// Texts of a sketch. They are measured on paper, so that a label has the same place on every screen and printer.
namespace fieldor {

// With blanks for line breaks, which neither a sketch nor its files know.
QString OneLine(QString text);

// In metres. "^" raises what follows it up to the next blank; both marks take no room.
QSizeF PaperSize(const FontSetup& font, const QString& text);

// From its upper left corner on, in the pen of the canvas. `pixelsPerMetre`: of paper.
void DrawLetters(QPainter& canvas, const FontSetup& font, const QString& text, double pixelsPerMetre);

}  // namespace fieldor
