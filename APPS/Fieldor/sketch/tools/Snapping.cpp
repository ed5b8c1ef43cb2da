#include "APPS/Fieldor/sketch/tools/Snapping.h"

#include "APPS/Fieldor/sketch/model/Nodes.h"
#include "APPS/Fieldor/sketch/model/Viewport.h"

namespace fieldor {

std::optional<PointXY> Snap_Line_Point(std::span<const T_Line* const> lines, const T_Viewport& view, QPointF position,
                                       bool toLines) {
    constexpr double kVertex = 4, kLine = 5;  // pixels
    const double X = view.v2tx(position.y()), Y = view.v2ty(position.x());
    std::optional<PointXY> vertex, onLine;
    double toVertex = 2 * kVertex * kVertex, toLine = view.v2t(kLine);
    for (const T_Line* line : lines) {
        if (!line->inExtends(X, Y, view.v2t(kLine))) continue;
        for (int i = 0; i < int(line->VertexList().size()); ++i) {
            const T_Real_Point p = line->GetPoint(i);
            const QPointF off = view.ToCanvas(p.X, p.Y) - position;
            const double distance = QPointF::dotProduct(off, off);
            if (std::abs(off.x()) < kVertex && std::abs(off.y()) < kVertex && distance < toVertex)
                toVertex = distance, vertex = {p.X, p.Y};
            if (!toLines || i == 0) continue;
            const T_Real_Point before = line->GetPoint(i - 1);
            const auto nearest = SnapToSegment(X, Y, before.X, before.Y, p.X, p.Y, toLine);
            if (nearest) toLine = DistXY(X, Y, nearest->X, nearest->Y), onLine = nearest;
        }
    }
    return vertex ? vertex : onLine;
}

std::optional<Circle> CircleThrough(const PointXY& P1, const PointXY& P2, const PointXY& P3) {
    // From P1, so that the squares of large coordinates don't swallow the digits.
    const double x2 = P2.X - P1.X, y2 = P2.Y - P1.Y, x3 = P3.X - P1.X, y3 = P3.Y - P1.Y;
    const double twice = 2 * (x2 * y3 - x3 * y2);
    if (std::abs(twice) <= 1e-10) return {};
    const double d2 = x2 * x2 + y2 * y2, d3 = x3 * x3 + y3 * y3;
    const double x = (d2 * y3 - d3 * y2) / twice, y = (x2 * d3 - x3 * d2) / twice;
    return Circle{{P1.X + x, P1.Y + y}, std::hypot(x, y)};
}

}  // namespace fieldor
