#include "APPS/Fieldor/sketch/tools/ArcTools.h"

#include "APPS/Fieldor/sketch/tools/Snapping.h"

namespace fieldor {
namespace {

std::unique_ptr<T_Arc> Make(const SketchStyle& style, const PointXY& centre, double radius, const PointXY& start,
                            const PointXY& end) {
    return std::make_unique<T_Arc>(centre, radius, start, end, style.ActiveLayer, style.ActiveColor, style.ActiveLine,
                                   style.ActiveWidth);
}

}  // namespace

void RoundTool::Press(const Mouse& mouse) {
    if (mouse.button == Qt::RightButton) return fPoints.clear();
    if (mouse.button != Qt::LeftButton) return;
    const auto P = fPaper.PointAt(mouse);
    if (!P) return;
    fPoints.push_back(*P);
    MovePt = *P;
    if (fPoints.size() < fNeeded) return;
    if (auto figure = Figure(fPoints)) {
        fPaper.ObjectList.Add(std::move(figure));
        fPoints.clear();
        fPaper.ValidateObjects();
    } else {
        fPoints.pop_back();
    }
}

void RoundTool::Move(const Mouse& mouse) { MovePt = {mouse.X, mouse.Y}; }

void RoundTool::DrawRubber(QPainter& canvas) const {
    if (fPoints.empty()) return;
    const T_Viewport& view = fPaper.Viewport;
    std::vector<PointXY> points = fPoints;
    points.push_back(MovePt);
    if (points.size() < fNeeded)
        canvas.drawLine(view.ToCanvas(points[0].X, points[0].Y), view.ToCanvas(MovePt.X, MovePt.Y));
    else if (const auto figure = Figure(points))
        figure->DrawShape(canvas, view);
}

std::unique_ptr<T_Arc> ArcTool::Figure(const std::vector<PointXY>& points) const {
    PointXY P1 = points[0], P2 = points[1];
    const PointXY P3 = points[2];
    const auto circle = CircleThrough(P1, P2, P3);
    if (!circle) return nullptr;
    // It runs counter-clockwise from the start to the end, and the third point must lie on this way.
    if ((P3.X - P1.X) * (P2.Y - P1.Y) - (P3.Y - P1.Y) * (P2.X - P1.X) > 0) std::swap(P1, P2);
    return Make(fPaper.Style, circle->centre, circle->radius, P1, P2);
}

std::unique_ptr<T_Arc> CircleTool::Figure(const std::vector<PointXY>& points) const {
    const double radius = DistXY(points[0].X, points[0].Y, points[1].X, points[1].Y);
    return radius > 0 ? Make(fPaper.Style, points[0], radius, points[1], points[1]) : nullptr;
}

}  // namespace fieldor
