/*
 * Draws a scale in centimetres along the view, counted from the margin of the page. Painting keeps
 * no state: it reads page size, resolution and scroll position anew, and the signals of the view
 * and its scroll bar ask for it. Both directions share one painting code, written as if the ruler
 * lay flat.
 */
#include "APPS/Fieldor/core/reports/windows/Ruler.h"

#include <QPainter>
#include <QScrollBar>

namespace fieldor {

constexpr int kThickness = 18;

Ruler::Ruler(Qt::Orientation orientation, RichTextView& view, platform::RichText& text)
    : fOrientation(orientation), fView(view), fText(text) {
    const bool across = orientation == Qt::Horizontal;
    across ? setFixedHeight(kThickness) : setFixedWidth(kThickness);
    const QScrollBar* bar = across ? view.horizontalScrollBar() : view.verticalScrollBar();
    connect(bar, &QScrollBar::valueChanged, this, qOverload<>(&QWidget::update));
    connect(bar, &QScrollBar::rangeChanged, this, qOverload<>(&QWidget::update));
    connect(&view, &RichTextView::ViewChanged, this, qOverload<>(&QWidget::update));
}

void Ruler::paintEvent(QPaintEvent*) {
    const bool across = fOrientation == Qt::Horizontal;
    platform::PageSetup page = fText.Page();
    if (fView.Edited() != RichTextView::Part::Text) {  // a header is shown without the margins around it
        if (!across) return;
        page = {page.TextWidth(), page.height, 0, 0, 0, 0};
    }
    const double twip = fText.Layout().Resolution() / 1440.0, centimetre = fText.Layout().Resolution() / 2.54;
    const int scrolled = (across ? fView.horizontalScrollBar() : fView.verticalScrollBar())->value();
    const double length = (across ? page.width : page.height) * twip;
    // Down the text, pages repeat at the distance from the first top to the second, which includes
    // any gap between them.
    const double step = across ? length : fText.Layout().PageRect(1).top();
    const double before = (across ? page.left : page.top) * twip, after = (across ? page.right : page.bottom) * twip;
    const double border = across ? fView.frameWidth() : 0;

    QPainter painter(this);
    // Swaps x and y, so the same drawing runs downwards. Letters would come out mirrored, hence a
    // long line there instead of a number.
    if (!across) painter.setTransform(QTransform(0, 1, 1, 0, 0, 0));
    QFont small = font();
    small.setPixelSize(9);
    painter.setFont(small);
    painter.setPen(Qt::black);  // on the colours of paper, whatever the desktop
    const double visible = across ? width() : height();
    // Begins with the page at the scrolled position: with a step of 1000 and 2300 scrolled, at
    // -300, then 700.
    for (double start = std::floor(scrolled / step) * step - scrolled + border; start < visible; start += step) {
        painter.fillRect(QRectF(start, 2, length, kThickness - 4), Qt::lightGray);
        painter.fillRect(QRectF(start + before, 2, length - before - after, kThickness - 4), Qt::white);
        // Half 1 is the short line at 0.5 cm, half 2 the mark of 1 cm. The marks run on over the
        // far margin to the edge of the paper.
        for (int half = 1; half * centimetre / 2 < length - before; ++half) {
            const double at = start + before + half * centimetre / 2;
            if (half % 2)
                painter.drawLine(QPointF(at, 7), QPointF(at, 11));
            else if (across)
                painter.drawText(QRectF(at - 10, 0, 20, kThickness), Qt::AlignCenter, QString::number(half / 2));
            else
                painter.drawLine(QPointF(at, 4), QPointF(at, 14));
        }
        if (across) break;
    }
}

}  // namespace fieldor
