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
    const bool fixed = text.HideBackground == T_Text::Background::FixedSize;
    return view.MToPixelX(1) / (fixed ? 1 : view.Enlargement());
}

// From the text, with its upper left corner at the origin, to the canvas.
QTransform OnCanvas(const T_Text& text, const T_Viewport& view) {
    const QPointF at = view.ToCanvas(text.X, text.Y);
    return QTransform::fromTranslate(at.x(), at.y()).rotateRadians(-text.Angle.Radians());
}

// Without measuring a text that the window doesn't show: no letter is wider than high.
bool MayBeSeen(const T_Text& text, const T_Viewport& view, double letter) {
    const double reach = letter * (text.Text.size() + 2);
    const QPointF at = view.ToCanvas(text.X, text.Y);
    return QRectF(QPointF(), view.Canvas()).adjusted(-reach, -reach, reach, reach).contains(at);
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
    const QSizeF size = view.LettersOf(Font).PaperSize(Text) * PixelsPerMetre(*this, view);
    return OnCanvas(*this, view)
        .map(QPolygonF({{0, 0}, {size.width(), 0}, {size.width(), size.height()}, {0, size.height()}}));
}

void T_Text::Draw(QPainter& canvas, const T_Viewport& view) const {
    constexpr double kLegible = 2;  // pixels
    const double pixels = PixelsPerMetre(*this, view), letter = Font.size * 0.0254 / 72 * pixels;
    if (letter < kLegible || !MayBeSeen(*this, view, letter)) return;

    if (HideBackground == Background::Opaque) {
        canvas.setPen(Qt::NoPen);
        canvas.setBrush(Qt::white);
        canvas.drawPolygon(Frame(view));
    }
    canvas.setPen(ToQColor(Color));
    view.LettersOf(Font).Draw(canvas, Text, OnCanvas(*this, view), pixels);
    if (Selected) DrawSelection(canvas, view, Frame(view).boundingRect());
}

void T_Text::DrawShape(QPainter& canvas, const T_Viewport& view) const { canvas.drawPolygon(Frame(view)); }

bool T_Text::Selection(const T_Viewport& view, QPointF click) const {
    return Frame(view).boundingRect().contains(click);
}

}  // namespace fieldor
