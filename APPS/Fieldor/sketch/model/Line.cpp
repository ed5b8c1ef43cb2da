#include "APPS/Fieldor/core/geometry/EnclosedArea.h"
#include "APPS/Fieldor/sketch/model/Nodes.h"
#include "APPS/Fieldor/sketch/model/Strokes.h"

namespace fieldor {
namespace {

constexpr double kSamePlace = 0.00001;  // metres

std::vector<PointXY> PointsOf(const T_Line& line) {
    std::vector<PointXY> points;
    points.reserve(line.VertexList().size());
    for (const T_Line_Point& v : line.VertexList()) points.push_back({line.X + v.x, line.Y + v.y});
    return points;
}

}  // namespace

void T_Line::SetVertices(std::vector<T_Line_Point> vertices) {
    fVertices = std::move(vertices);
    SetExtends();
}

void T_Line::SetExtends() {
    fExtent = {};
    for (const T_Line_Point& v : fVertices) fExtent.Add(v.x, v.y);
}

void T_Line::AddVertex(const T_Line_Point& vertex) {
    fVertices.push_back(vertex);
    fExtent.Add(vertex.x, vertex.y);
}

void T_Line::RemoveVertex(int index) {
    fVertices.erase(fVertices.begin() + index);
    SetExtends();
}

T_Real_Point T_Line::GetPoint(int index) const {
    const T_Line_Point& v = fVertices[index];
    return {X + v.x, Y + v.y, v.h};
}

bool T_Line::inExtends(double x0, double y0, double tolerance) const {
    return X + fExtent.minx - tolerance <= x0 && x0 <= X + fExtent.maxx + tolerance &&
           Y + fExtent.miny - tolerance <= y0 && y0 <= Y + fExtent.maxy + tolerance;
}

bool T_Line::Closed() const {
    if (fVertices.size() < 3) return false;
    const T_Line_Point &first = fVertices.front(), &last = fVertices.back();
    return std::abs(first.x - last.x) < kSamePlace && std::abs(first.y - last.y) < kSamePlace;
}

bool T_Line::Inside(double xx, double yy) const {
    if (!Closed() || !inExtends(xx, yy, kSamePlace)) return false;
    const std::vector<PointXY> points = PointsOf(*this);
    bool inside = false;
    for (size_t i = 1; i < points.size(); ++i) {
        const PointXY &a = points[i - 1], &b = points[i];
        if (SnapToSegment(xx, yy, a.X, a.Y, b.X, b.Y, kSamePlace)) return true;
        // A ray to the north crosses the side.
        if ((a.Y > yy) != (b.Y > yy) && xx < a.X + (yy - a.Y) / (b.Y - a.Y) * (b.X - a.X)) inside = !inside;
    }
    return inside;
}

void T_Line::Draw(QPainter& canvas, const T_Viewport& view) const {
    if (fVertices.size() < 2) return;
    const std::vector<PointXY> points = PointsOf(*this);
    if (BrushColor != 0) FillArea(canvas, view, points, BrushColor);
    const bool plain = LineCode == 0 || LineCode == 1;
    TakePen(canvas, view, Color, plain ? Width : 0, LineCode == 1);
    DrawPolyline(canvas, view, points);
}

void T_Line::DrawShape(QPainter& canvas, const T_Viewport& view) const { DrawPolyline(canvas, view, PointsOf(*this)); }

bool T_Line::VisibleCut(const TerrainRect& cut) const {
    const std::vector<PointXY> points = PointsOf(*this);
    for (size_t i = 1; i < points.size(); ++i)
        if (PointXY a = points[i - 1], b = points[i]; VisibleCutOne(cut, a, b)) return true;
    return false;
}

bool T_Line::Selection(const T_Viewport& view, QPointF click) const {
    const double x = view.v2tx(click.y()), y = view.v2ty(click.x());
    if (!inExtends(x, y, view.v2t(4))) return false;
    const std::vector<PointXY> points = PointsOf(*this);
    for (size_t i = 1; i < points.size(); ++i)
        if (SnapToSegment(x, y, points[i - 1].X, points[i - 1].Y, points[i].X, points[i].Y, view.v2t(5))) return true;
    return false;
}

void T_Line::GetMax(TerrainRect& extent) const {
    if (fVertices.empty()) return;
    extent.Add(X + fExtent.minx, Y + fExtent.miny);
    extent.Add(X + fExtent.maxx, Y + fExtent.maxy);
}

double LineEnclosedArea(const T_Line& Line) {
    const std::vector<PointXY> points = PointsOf(Line);
    return std::copysign(EnclosedArea(points), PolygonAreaXY(points));
}

}  // namespace fieldor
