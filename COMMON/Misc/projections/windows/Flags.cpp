#include "COMMON/Misc/projections/windows/Flags.h"

#include <QPainter>
#include <QPainterPath>
#include <vector>

namespace misc {
namespace {

constexpr int kWidth = 21, kHeight = 14;

struct Flag {
    std::vector<QRgb> stripes;  // from the top; a colour twice makes a broad one
    void (*emblem)(QPainter&) = nullptr;
};

void Fill(QPainter& painter, const QPolygon& shape, QRgb colour) {
    QPainterPath path;
    path.addPolygon(shape);
    path.closeSubpath();
    painter.fillPath(path, QColor(colour));
}

void CzechWedge(QPainter& painter) { Fill(painter, QPolygon({{0, 0}, {10, 7}, {0, 14}}), 0x11457e); }

void SlovakShield(QPainter& painter) {
    Fill(painter, QPolygon({{3, 2}, {11, 2}, {11, 8}, {7, 13}, {3, 8}}), 0xffffff);
    Fill(painter, QPolygon({{4, 3}, {10, 3}, {10, 8}, {7, 11}, {4, 8}}), 0xee1c25);
    painter.fillRect(6, 4, 2, 5, Qt::white);
    painter.fillRect(5, 5, 4, 1, Qt::white);
}

void BelarusianOrnament(QPainter& painter) {
    painter.fillRect(0, 0, 3, kHeight, Qt::white);
    for (int y = 1; y < kHeight; y += 4) painter.fillRect(0, y, 3, 2, QColor(0xc8313e));
}

void Globe(QPainter& painter) {
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::white);
    painter.drawEllipse(QRectF(4.5, 1, 12, 12));
    painter.drawEllipse(QRectF(8, 1, 5, 12));
    painter.drawLine(QPointF(4.5, 7), QPointF(16.5, 7));
}

const std::vector<Flag>& Flags() {
    static const std::vector<Flag> flags = {
        {{0xffffff, 0xdc143c}},
        {{0x000000, 0xdd0000, 0xffce00}},
        {{0xffffff, 0xd7141a}, CzechWedge},
        {{0xffffff, 0x0b4ea2, 0xee1c25}, SlovakShield},
        {{0x0057b7, 0xffd700}},
        {{0xc8313e, 0xc8313e, 0x4aa657}, BelarusianOrnament},
        {{0xfdb913, 0x006a44, 0xc1272d}},
        {{0xffffff, 0x0039a6, 0xd52b1e}},
        {{0x3c78b4}, Globe},
    };
    return flags;
}

}  // namespace

QIcon CountryFlag(int index) {
    if (index < 0 || index >= int(Flags().size())) return {};
    const Flag& flag = Flags()[index];
    QPixmap picture(kWidth, kHeight);
    QPainter painter(&picture);
    const int count = int(flag.stripes.size());
    for (int i = 0; i < count; ++i) {
        const int top = i * kHeight / count;
        painter.fillRect(0, top, kWidth, kHeight - top, QColor(flag.stripes[i]));
    }
    if (flag.emblem) flag.emblem(painter);
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.setPen(QColor(0x808080));
    painter.drawRect(0, 0, kWidth - 1, kHeight - 1);
    return picture;
}

}  // namespace misc
