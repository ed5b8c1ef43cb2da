#include <QTransform>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/sketch/model/Nodes.h"
#include "APPS/Fieldor/sketch/model/Strokes.h"

namespace fieldor {
namespace {

platform::Angle HalfCircles(platform::Angle angle) {
    const double full = FullCircle(angle).Radians();
    return platform::Angle::FromRadians(full > std::numbers::pi ? full - 2 * std::numbers::pi : full);
}

double PixelsPerMetre(const T_Text& text, const T_Viewport& view) {
    constexpr double kFarthest = 1.25;  // a description shrinks with the drawing up to this zoom, and never grows
    if (text.HideBackground == T_Text::Background::FixedSize) return view.MToPixelX(1);
    return view.MToPixelX(1) /
           (text.IsDescription() ? std::clamp(view.Enlargement(), 1.0, kFarthest) : view.Enlargement());
}

double LetterSize(const T_Text& text, const T_Viewport& view) {  // pixels
    return text.Font.size * 0.0254 / 72 * PixelsPerMetre(text, view);
}

QSizeF SizeOnCanvas(const T_Text& text, const T_Viewport& view) {
    return view.LettersOf(text.Font).PaperSize(text.Text) * PixelsPerMetre(text, view);
}

// From the text, with its upper left corner at the origin, to the canvas.
QTransform OnCanvas(const T_Text& text, const T_Viewport& view) {
    QPointF at = view.ToCanvas(text.X, text.Y);
    // A number has the place of its point, and keeps clear of the symbol at every zoom.
    if (text.IsNumber()) at.rx() += SymbolRadius(view);
    QTransform place = QTransform::fromTranslate(at.x(), at.y()).rotateRadians(-text.Angle.Radians());
    if (view.NumeryAbove && text.LayerNumber == kNumbers) place.translate(0, -SizeOnCanvas(text, view).height());
    if (!text.IsDescription()) return place;
    const QSizeF spare = view.LettersOf(text.Font).PaperSize(text.Text) *
                         (view.MToPixelX(1) / view.Enlargement() - PixelsPerMetre(text, view));
    return place.translate(spare.width() * text.Grip.x(), spare.height() * text.Grip.y());
}

}  // namespace

T_Text::T_Text(double x0, double y0, platform::Angle Angle0, Background HideBackground0, const FontSetup& Font0,
               const QString& Text0, int LayerNumber0, int Color0)
    : T_Node(kKind, x0, y0, LayerNumber0, Color0),
      Angle(HalfCircles(Angle0)),
      HideBackground(HideBackground0),
      Font(Font0),
      Text(Text0) {}

QPolygonF T_Text::Frame(const T_Viewport& view) const {
    const QSizeF size = SizeOnCanvas(*this, view);
    return OnCanvas(*this, view)
        .map(QPolygonF({{0, 0}, {size.width(), 0}, {size.width(), size.height()}, {0, size.height()}}));
}

QRectF T_Text::Box(const T_Viewport& view) const {
    return OnCanvas(*this, view).mapRect(QRectF(QPointF(), SizeOnCanvas(*this, view)));
}

void T_Text::MoveXY(double& xx, double& yy, double dx, double dy) const {
    const double cosA = std::cos(Angle.Radians()), sinA = std::sin(Angle.Radians());
    xx += cosA * dx + sinA * dy;
    yy += cosA * dy - sinA * dx;
}

bool T_Text::Drawable(const T_Viewport& view) const {
    constexpr double kMost = 20000;
    return LetterSize(*this, view) <= kMost;
}

void T_Text::Draw(QPainter& canvas, const T_Viewport& view) const {
    constexpr double kLegible = 5;
    if (!Drawable(view)) return;
    const QTransform place = OnCanvas(*this, view);
    if (LetterSize(*this, view) < kLegible) {
        const QSizeF size = SizeOnCanvas(*this, view);
        canvas.setPen(ToQColor(Color));
        return canvas.drawLine(place.map(QLineF(0, size.height() / 2, size.width(), size.height() / 2)));
    }
    if (HideBackground == Background::Opaque) {
        canvas.setPen(Qt::NoPen);
        canvas.setBrush(Qt::white);
        canvas.drawPolygon(Frame(view));
    }
    canvas.setPen(ToQColor(Color));
    view.LettersOf(Font).Draw(canvas, Text, place, PixelsPerMetre(*this, view));
}

void T_Text::DrawShape(QPainter& canvas, const T_Viewport& view) const { canvas.drawPolygon(Frame(view)); }

bool T_Text::Selection(const T_Viewport& view, QPointF click) const { return Box(view).contains(click); }

}  // namespace fieldor
