#include "APPS/Fieldor/sketch/model/Letters.h"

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

Letters::Letters(const FontSetup& setup)
    : fSetup(setup), fFont(LaidOut(setup)), fMetrics(fFont), fPaperPerPixel(setup.size * kPoint / kPixels) {}

QSizeF Letters::PaperSize(const QString& text) const {
    double width = 0;
    for (const Piece& piece : PiecesOf(text)) width += fMetrics.horizontalAdvance(piece.text);
    return QSizeF(width, fMetrics.height()) * fPaperPerPixel;
}

void Letters::Draw(QPainter& canvas, const QString& text, const QTransform& place, double pixelsPerMetre) const {
    const double scale = fPaperPerPixel * pixelsPerMetre;
    const QTransform before = canvas.worldTransform();
    canvas.setWorldTransform(QTransform::fromScale(scale, scale) * place * before);
    canvas.setFont(fFont);
    double at = 0;
    for (const Piece& piece : PiecesOf(text)) {
        const double raise = piece.raised ? fMetrics.height() / 2 : 0;
        canvas.drawText(QPointF(at, fMetrics.ascent() - raise), piece.text);
        if (text.size() > piece.text.size()) at += fMetrics.horizontalAdvance(piece.text);
    }
    canvas.setWorldTransform(before);
}

}  // namespace fieldor
