#pragma once
#include <QFontMetricsF>
#include <QPainter>

#include "APPS/Fieldor/core/services/Setup.h"

namespace fieldor {

// With blanks for line breaks, which neither a sketch nor its files know.
QString OneLine(QString text);

// The texts of a sketch in one font. They are measured on paper, so that a label has the same place on every screen and
// printer. "^" raises what follows it up to the next blank; both marks take no room.
class Letters {
public:
    explicit Letters(const FontSetup& setup);
    const FontSetup& Setup() const { return fSetup; }

    QSizeF PaperSize(const QString& text) const;  // metres

    // With its upper left corner at the origin of `place`, which leads to the canvas. `pixelsPerMetre`: of paper.
    void Draw(QPainter& canvas, const QString& text, const QTransform& place, double pixelsPerMetre) const;

private:
    FontSetup fSetup;
    QFont fFont;
    QFontMetricsF fMetrics;
    double fPaperPerPixel;
};

}  // namespace fieldor
