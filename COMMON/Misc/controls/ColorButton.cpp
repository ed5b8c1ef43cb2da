#include "COMMON/Misc/controls/ColorButton.h"

#include <QApplication>
#include <QPainter>
#include <algorithm>

#include "COMMON/Misc/controls/ColorPicker.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

QColor Rgb(TColor colour) { return QColor(colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF); }

// The lower part stays free for the bar of the colour.
QIcon GlyphOf(TGlyphType type) {
    if (type == TGlyphType::gtCustom) return {};
    QPixmap picture(16, 16);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QApplication::palette().color(QPalette::ButtonText), 1.5));
    if (type == TGlyphType::gtForeground) {
        painter.drawPolyline(QPolygonF({{3, 11}, {8, 1}, {13, 11}}));
        painter.drawLine(QPointF(5, 7.5), QPointF(11, 7.5));
    } else if (type == TGlyphType::gtBackground) {
        painter.drawPolygon(QPolygonF({{3, 6}, {8, 1}, {13, 6}, {8, 11}}));
        painter.drawLine(QPointF(14.5, 7), QPointF(14.5, 11));
    } else {
        painter.drawPolyline(QPolygonF({{2, 10}, {6, 3}, {10, 10}, {14, 3}}));
    }
    return picture;
}

}  // namespace

TColBtn::TColBtn(TColor colour, QWidget* parent) : QToolButton(parent), fColor(colour) {
    setFocusPolicy(Qt::NoFocus);
    setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
}

void TColBtn::SetColor(TColor colour) {
    fColor = colour;
    update();
}

void TColBtn::paintEvent(QPaintEvent* event) {
    QToolButton::paintEvent(event);
    QPainter painter(this);
    const QColor grey = Rgb(clGray), colour = isEnabled() ? Rgb(fColor) : grey;
    if (!icon().isNull()) {
        const int down = isDown() ? 1 : 0;
        painter.fillRect(width() / 2 - 9 + down, height() / 2 + 4 + down, 17, 4, colour);
        return;
    }
    const int edge = height() / 5;
    const QRect swatch(edge, edge, (text().isEmpty() ? width() : height()) - 2 * edge - 1, height() - 2 * edge - 1);
    painter.setPen(grey);
    painter.setBrush(colour);
    painter.drawRect(swatch);
    if (fColor == clNone) painter.drawLine(swatch.bottomLeft(), swatch.topRight());
}

TColorBtn::TColorBtn(QWidget* parent)
    : QWidget(parent),
      AutoBtnCaption(u"Automatyczny"_s),
      OtherBtnCaption(u"&Więcej kolorów..."_s),
      fButton(new TColBtn(0, this)),
      fArrow(new QToolButton(this)) {
    SetRegKey({});
    SetGlyphType(TGlyphType::gtForeground);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    fArrow->setFocusPolicy(Qt::NoFocus);
    fArrow->setArrowType(Qt::DownArrow);
    platform::OnClick(fButton, [this] {
        if (OnClick) OnClick();
    });
    platform::OnClick(fArrow, [this] { DropDown(); });
}

void TColorBtn::SetFlat(bool flat) {
    fButton->setAutoRaise(flat);
    fArrow->setAutoRaise(flat);
}

void TColorBtn::SetDDArrowWidth(int pixels) {
    fArrowWidth = std::max(pixels, 7);
    updateGeometry();
    resize(height() + fArrowWidth, height());
}

void TColorBtn::SetGlyphType(TGlyphType type) { SetGlyph(GlyphOf(type)); }

void TColorBtn::SetRegKey(const QString& key) { fRegKey = key.isEmpty() ? u"Norvik"_s : key; }

QSize TColorBtn::sizeHint() const { return {22 + fArrowWidth, 22}; }

void TColorBtn::resizeEvent(QResizeEvent*) {
    fButton->setGeometry(0, 0, height(), height());
    fArrow->setGeometry(height(), 0, fArrowWidth, height());
}

void TColorBtn::DropDown() {
    if (BeforeDropDown) BeforeDropDown();
    (new TColPickDlg(*this))->Drop(mapToGlobal(rect().bottomLeft()));
}

void TColorBtn::Choose(TColor colour, bool automatic) {
    SetActiveColor(colour);
    TargetColor = colour;
    fAutoClicked = automatic;
    if (OnClick) OnClick();
}

}  // namespace misc
