#include "APPS/Fieldor/sketch/model/Letters.h"

#include <QFontMetricsF>
#include <vector>

namespace fieldor {
namespace {

constexpr int kPixels = 64;             // letters are laid out at this size and scaled to the one asked
constexpr double kPoint = 0.0254 / 72;  // metres

QFont LaidOut(const FontSetup& setup) {
    QFont font(setup.name);
    font.setPixelSize(kPixels);
    font.setBold(setup.bold);
    font.setItalic(setup.italic);
    font.setUnderline(setup.underline);
    font.setStrikeOut(setup.strikeout);
    font.setHintingPreference(QFont::PreferNoHinting);
    return font;
}

double PaperPerPixel(const FontSetup& font) { return font.size * kPoint / kPixels; }

struct Piece {
    QString text;
    bool raised;
};

std::vector<Piece> PiecesOf(const QString& text) {
    std::vector<Piece> pieces;
    qsizetype from = 0;
    for (bool raised = false; from <= text.size(); raised = !raised) {
        const qsizetype mark = text.indexOf(raised ? u' ' : u'^', from);
        const qsizetype end = mark < 0 ? text.size() : mark;
        pieces.push_back({text.sliced(from, end - from), raised});
        from = end + 1;
    }
    return pieces;
}

}  // namespace

QString OneLine(QString text) {
    return text.replace(QLatin1String("\r\n"), QLatin1String(" ")).replace(u'\n', u' ').replace(u'\r', u' ');
}

QSizeF PaperSize(const FontSetup& font, const QString& text) {
    const QFontMetricsF metrics(LaidOut(font));
    double width = 0;
    for (const Piece& piece : PiecesOf(text)) width += metrics.horizontalAdvance(piece.text);
    return QSizeF(width, metrics.height()) * PaperPerPixel(font);
}

void DrawLetters(QPainter& canvas, const FontSetup& font, const QString& text, double pixelsPerMetre) {
    const double scale = PaperPerPixel(font) * pixelsPerMetre;
    canvas.scale(scale, scale);
    canvas.setFont(LaidOut(font));
    const QFontMetricsF metrics(canvas.font());
    double at = 0;
    for (const Piece& piece : PiecesOf(text)) {
        canvas.drawText(QPointF(at, metrics.ascent() - (piece.raised ? metrics.height() / 2 : 0)), piece.text);
        at += metrics.horizontalAdvance(piece.text);
    }
}

}  // namespace fieldor
