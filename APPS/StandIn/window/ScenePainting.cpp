/*
 * Paints the figures of a Scene into an image and converts between drawing and screen coordinates.
 * Scene::Painted passes over figures that have no box or lie outside the view, and gives the
 * others to ScenePainter in their stored order, so later ones cover earlier ones. Each piece is
 * painted by its kind, and detail too fine to see becomes a point, a plain line or a tint. The
 * drawing's y grows upwards and the image's downwards, hence the minus signs throughout.
 */
#include <QPainter>
#include <QPainterPath>

#include "APPS/StandIn/window/Scene.h"

namespace cad::standin {
namespace {

constexpr QRgb kMarkColor = 0xFFFF4FD8;
constexpr double kFinestDetail = 3;  // pixels: smaller letters, dashes and hatches are only hinted at

// Coordinates go to the screen in doubles before Qt sees them, since national ones are too large for it.
class ScenePainter {
public:
    ScenePainter(QImage& image, const Viewport& viewport) : fPainter(&image), fViewport(viewport) {
        QFont font("Liberation Sans");
        // Texts are measured at this one size and scaled by a transform; without hinting their
        // proportions hold at any scale.
        font.setPixelSize(64);
        font.setHintingPreference(QFont::PreferNoHinting);
        fPainter.setFont(font);
    }

    // The figure must have a box; Painted checks that before the call.
    void Paint(const Figure& figure, bool isMarked) {
        const Box& box = *figure.box;
        const double size = Pixels(std::max(box.max.x - box.min.x, box.max.y - box.min.y));
        for (const Piece& piece : figure.pieces) {
            const QRgb color = isMarked ? kMarkColor : piece.color;
            // A figure this small becomes a single point and its other pieces are skipped. Dots
            // are excepted, as a lone one has a box of size 0 at every zoom.
            if (size < 1.5 && piece.kind != Piece::Dot) {
                UsePen(color);
                return fPainter.drawPoint(fViewport.ToScreen({box.min.x, box.min.y}));
            }
            fPainter.setRenderHint(QPainter::Antialiasing, size > 12);
            switch (piece.kind) {
                case Piece::Line:
                    PaintLines(piece, color, size);
                    break;
                case Piece::Dot:
                    PaintDot(piece, color);
                    break;
                case Piece::Area:
                    PaintArea(piece, color);
                    break;
                case Piece::Text:
                    PaintText(piece, color);
                    break;
            }
        }
    }

private:
    double Pixels(double metres) const { return metres / fViewport.metresPerPixel; }

    QPolygonF OnScreen(QPolygonF line) const {
        for (QPointF& point : line) point = fViewport.ToScreen(point);
        return line;
    }

    void UsePen(QRgb color, int width = 1, const QList<double>& dashes = {}) {
        const QPen& now = fPainter.pen();
        // Setting a pen again is spared when a plain one already fits. Dash patterns are not
        // compared, so a dashed pen is always set.
        if (dashes.isEmpty() && now.style() == Qt::SolidLine && now.color().rgb() == color && now.width() == width)
            return;
        // Flat caps keep strokes from growing into the gaps.
        QPen pen(QColor(color), width, Qt::SolidLine, Qt::FlatCap);
        pen.setCosmetic(true);
        if (!dashes.isEmpty()) pen.setDashPattern(dashes);
        fPainter.setPen(pen);
    }

    void PaintLines(const Piece& piece, QRgb color, double size) {
        const int width = size > 1e4 ? 1 : piece.width;  // a wide line is computed far beyond the window too
        QList<double> dashes;
        double period = 0;
        for (const double dash : piece.dashes) {
            const double pixels = dash < 0 ? -dash : Pixels(dash);
            dashes << std::clamp(pixels / width, 1.0, 1000.0);
            period += pixels;
        }
        UsePen(color, width, period > 2 * kFinestDetail ? dashes : QList<double>());
        for (const QPolygonF& line : piece.lines) fPainter.drawPolyline(OnScreen(line));
    }

    void PaintDot(const Piece& piece, QRgb color) {
        const QPointF at = fViewport.ToScreen(piece.lines.front().front());
        // Always 3 by 3 pixels whatever the zoom: (10.2, 20.7) fills 9 to 11 across and 20 to 22
        // down.
        fPainter.fillRect(QRect(qRound(at.x()) - 1, qRound(at.y()) - 1, 3, 3), QColor(color));
    }

    void PaintArea(const Piece& piece, QRgb color) {
        QPainterPath area;
        // The loops share one path, whose default odd-even rule leaves inner loops as holes.
        for (const QPolygonF& loop : piece.lines) area.addPolygon(OnScreen(loop));
        if (piece.hatch.empty()) return fPainter.fillPath(area, QColor(color));
        // Hatch lines are laid only over the part in the window, so zooming far in does not
        // multiply them.
        const QRectF seen = area.boundingRect() & QRectF({}, fViewport.size);
        UsePen(color);
        fPainter.setClipPath(area);
        for (const HatchLines& lines : piece.hatch) PaintHatch(lines, seen, color);
        fPainter.setClipping(false);
    }

    void PaintHatch(const HatchLines& lines, const QRectF& seen, QRgb color) {
        const QPointF along(std::cos(lines.radians), -std::sin(lines.radians)), across(along.y(), -along.x());
        // Only the part of the step across the lines counts: for level lines, (0, 2) and (1, 2)
        // both give 2 m.
        const double spacing = std::abs(Pixels(QPointF::dotProduct({lines.step.x(), -lines.step.y()}, across)));
        if (spacing < kFinestDetail)
            return fPainter.fillRect(seen, QColor(qRed(color), qGreen(color), qBlue(color), 90));
        // Half the diagonal is enough to cover the rectangle at any angle.
        const double reach = std::hypot(seen.width(), seen.height()) / 2;
        const double phase = QPointF::dotProduct(fViewport.ToScreen(lines.through) - seen.center(), across);
        // The lines keep to their place in the drawing when the view moves. With reach 100,
        // spacing 30 and phase 10 the first is at -100 + 20 = -80, followed by -50, -20 and 10,
        // the phase itself.
        for (double off = -reach + std::fmod(phase + reach, spacing); off < reach; off += spacing) {
            const QPointF middle = seen.center() + across * off;
            fPainter.drawLine(middle - along * reach, middle + along * reach);
        }
    }

    void PaintText(const Piece& piece, QRgb color) {
        const TextFrame& frame = *piece.text;
        const Affine& at = frame.placement;
        const QPolygonF corners = OnScreen(piece.lines.front());
        UsePen(color);
        // The hypotenuse is how much the placement stretches heights, so a small text in an
        // enlarged block is judged by its final size.
        if (Pixels(frame.height * std::hypot(at.xy, at.yy)) < kFinestDetail)
            return fPainter.drawLine(corners[0], corners[1]);
        if (piece.isMasked) {
            QPainterPath mask;
            mask.addPolygon(corners);
            fPainter.fillPath(mask, QColor(Scene::kBackground));
        }
        // The longest line fills the frame, so that a text is where clicks and boxes take it to be.
        const QFontMetricsF metrics(fPainter.font());
        // Starts at 1 so that a text of empty lines does not divide by zero.
        double longest = 1;
        for (const QString& line : frame.lines) longest = std::max(longest, metrics.horizontalAdvance(line));
        // With a frame 10 m wide, a longest line of 320 units and 0.05 m per pixel, each unit
        // becomes 0.625 pixels.
        const double wide = Pixels(frame.width / longest), high = Pixels(frame.height / metrics.capHeight());
        fPainter.setTransform(
            {at.xx * wide, -at.yx * wide, -at.xy * high, at.yy * high, corners[0].x(), corners[0].y()});
        for (qsizetype i = 0; i < frame.lines.size(); ++i)
            fPainter.drawText(QPointF(0, double(i + 1 - frame.lines.size()) * kLineSpacing * metrics.capHeight()),
                              frame.lines[i]);
        fPainter.resetTransform();
    }

    QPainter fPainter;
    const Viewport& fViewport;
};

}  // namespace

QPointF Viewport::ToScreen(const QPointF& world) const {
    // With the centre at (100, 200), 0.5 m per pixel and 800 by 600 pixels, (110, 205) goes to
    // (420, 290). ToWorld is the exact reverse and must change along with it.
    return {size.width() / 2.0 + (world.x() - centre.x) / metresPerPixel,
            size.height() / 2.0 - (world.y() - centre.y) / metresPerPixel};
}

QPointF Viewport::ToWorld(const QPointF& screen) const {
    return {centre.x + (screen.x() - size.width() / 2.0) * metresPerPixel,
            centre.y - (screen.y() - size.height() / 2.0) * metresPerPixel};
}

Box Viewport::World() const {
    const QPointF a = ToWorld({0, 0}), b = ToWorld(QPointF(size.width(), size.height()));
    return BoxOf({a.x(), a.y()}, {b.x(), b.y()});
}

QImage Scene::Painted(const Viewport& viewport, double pixelRatio) const {
    QImage image(viewport.size * pixelRatio, QImage::Format_RGB32);
    if (image.isNull()) return image;
    // The image has more real pixels than the viewport, 1200 by 900 for 800 by 600 at 1.5, yet the
    // painter goes on counting in the viewport's.
    image.setDevicePixelRatio(pixelRatio);
    image.fill(kBackground);
    {
        // The inner block ends the painter before the image is returned.
        ScenePainter painter(image, viewport);
        const Box seen = viewport.World();
        for (const auto& figure : fFigures)
            if (figure->box && seen.Meets(*figure->box)) painter.Paint(*figure, fMarked.contains(figure->handle));
    }
    return image;
}

}  // namespace cad::standin
