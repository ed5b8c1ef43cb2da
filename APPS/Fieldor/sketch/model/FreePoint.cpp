#include <QPaintEngine>
#include <map>

#include "APPS/Fieldor/sketch/model/Nodes.h"
#include "APPS/Fieldor/sketch/model/Strokes.h"

namespace fieldor {
namespace {

struct Symbol {
    double circle, line, dot;  // pixels: the radius (0: no circle), the width of its line, the radius of the dot
    int color;                 // of the dot
    auto operator<=>(const Symbol&) const = default;

    void Draw(QPainter& canvas, QPointF at) const {
        if (circle > 0) {
            canvas.setPen(QPen(Qt::black, line));
            canvas.setBrush(Qt::white);
            canvas.drawEllipse(at, circle, circle);
        }
        canvas.setPen(Qt::NoPen);
        canvas.setBrush(ToQColor(color));
        canvas.drawEllipse(at, dot, dot);
    }
};

// Copying a picture is twenty times as quick as drawing circles, and all symbols look alike. `ratio`: of the device.
const QImage& StampOf(const Symbol& symbol, double ratio) {
    thread_local std::map<std::pair<Symbol, double>, QImage> stamps;
    QImage& stamp = stamps[{symbol, ratio}];
    if (!stamp.isNull()) return stamp;
    const int side = 2 * int(std::ceil(std::max(symbol.circle + symbol.line / 2, symbol.dot) * ratio)) + 1;
    stamp = QImage(side, side, QImage::Format_ARGB32_Premultiplied);
    stamp.setDevicePixelRatio(ratio);
    stamp.fill(Qt::transparent);
    QPainter canvas(&stamp);
    canvas.setRenderHint(QPainter::Antialiasing);
    symbol.Draw(canvas, QPointF(side, side) / 2 / ratio);
    return stamp;
}

}  // namespace

T_Free_Point::T_Free_Point(const QString& Number0, double x0, double y0, double Height0, const QString& Code0,
                           int LayerNumber0, int Color0, bool typ0)
    : T_Node(kKind, x0, y0, LayerNumber0, Color0),
      Height(IsSound(Height0) ? Height0 : 0),
      Number(Number0),
      Code(Code0),
      Typ(typ0) {}

bool T_Free_Point::Visible(const T_Viewport& view) const { return view.Window().Holds(X, Y); }

void T_Free_Point::Draw(QPainter& canvas, const T_Viewport& view) const {
    constexpr double kLine = 1.3e-4, kDot = 3.5e-4;  // metres on paper
    constexpr double kLargestStamp = 50;             // pixels
    const double ratio = canvas.device()->devicePixelRatio();
    const bool circled = Typ && view.Setup().FreeCircle;
    const Symbol symbol{.circle = circled ? SymbolRadius(view) : 0,
                        .line = std::max(1 / ratio, view.MToPixelX(kLine)),
                        .dot = view.MToPixelX(circled ? kDot / 2 : kDot),
                        .color = Color};
    const QPointF at = view.ToCanvas(X, Y);
    if (canvas.paintEngine()->type() != QPaintEngine::Raster || symbol.circle > kLargestStamp)
        return symbol.Draw(canvas, at);
    const QImage& stamp = StampOf(symbol, ratio);
    const QPointF pixel(std::floor(at.x() * ratio), std::floor(at.y() * ratio));
    canvas.drawImage((pixel - QPoint(stamp.width() / 2, stamp.height() / 2)) / ratio, stamp);
}

QRectF T_Free_Point::Box(const T_Viewport& view) const {
    const QPointF at = view.ToCanvas(X, Y), reach(SymbolRadius(view), SymbolRadius(view));
    return {at - reach, at + reach};
}

void T_Free_Point::DrawShape(QPainter& canvas, const T_Viewport& view) const {
    canvas.drawEllipse(view.ToCanvas(X, Y), SymbolRadius(view), SymbolRadius(view));
}

bool T_Free_Point::Selection(const T_Viewport& view, QPointF click) const {
    const QPointF off = view.ToCanvas(X, Y) - click;
    return std::abs(off.x()) <= 4 && std::abs(off.y()) <= 4;
}

}  // namespace fieldor
