#include "APPS/Fieldor/sketch/tools/SketchEdits.h"

#include "APPS/Fieldor/sketch/model/Grids.h"

namespace fieldor {
namespace {

using Background = T_Text::Background;

void AddText(T_Object_List& objects, double x, double y, const LabelStyle& style, const QString& text,
             Background background = Background::Plain) {
    objects.Add(std::make_unique<T_Text>(x, y, Angle(), background, style.font, text, style.layer, style.color));
}

PointXY BeginOf(const T_Node& node) {
    if (node.kind == T_Node::Kind::Arc) return static_cast<const T_Arc&>(node).Centre();
    if (node.kind != T_Node::Kind::Line) return {node.X, node.Y};
    const auto& line = static_cast<const T_Line&>(node);
    if (line.VertexList().empty()) return {line.X, line.Y};
    const T_Real_Point first = line.GetPoint(0);
    return {first.X, first.Y};
}

}  // namespace

void AddHeights(T_Object_List& objects, const T_Viewport& view, const LabelStyle& style, const Formats& format,
                const std::function<double(const QString&)>& stored) {
    const UndoStep step(objects);
    for (const T_Free_Point* point : objects.All<T_Free_Point>()) {
        const double height = point->Height != 0 ? point->Height : stored(point->Number);
        if (height != 0)
            AddText(objects, point->X + view.mm2t(2), point->Y + view.mm2t(1), style, format.FloatToStrH(height));
    }
}

void AddCoordinates(T_Object_List& objects, const T_Viewport& view, const LabelStyle& style, const Formats& format) {
    constexpr double kAbove = 2, kBelow = 6, kLetter = 2.8;  // millimetres on paper
    const UndoStep step(objects);
    for (const T_Free_Point* point : objects.All<T_Free_Point>()) {
        const QString X = format.FloatToStrXY(point->X), Y = format.FloatToStrXY(point->Y);
        const double right = point->Y + view.mm2t(kAbove);
        AddText(objects, point->X - view.mm2t(kAbove), right, style, X);
        AddText(objects, point->X - view.mm2t(kBelow + 1), right, style, Y, Background::Opaque);

        const double down = -view.mm2t(kBelow), begin = view.mm2t(kBelow / 4);
        auto leader = std::make_unique<T_Line>(point->X, point->Y, style.layer, 0);
        leader->SetVertices({{0, 0}, {down, begin}, {down, begin + view.mm2t(std::max(X.size(), Y.size()) * kLetter)}});
        objects.Add(std::move(leader));
    }
}

bool InsertGrid(T_Object_List& objects, const T_Viewport& view) {
    const GridCrosses grid = CrossesInView(view);
    if (grid.crosses.empty()) return false;
    const UndoStep step(objects);
    for (const T_Text& label : GridLabels(view, grid.crosses.front())) objects.Add(label.Duplicate());
    for (const PointXY& cross : grid.crosses)
        for (const T_Line_Point& end : {T_Line_Point{0, grid.arm}, T_Line_Point{grid.arm, 0}}) {
            auto line = std::make_unique<T_Line>(cross.X, cross.Y, 0, 0, 0, 0);
            line->SetVertices({{-end.x, -end.y}, end});
            objects.Add(std::move(line));
        }
    return true;
}

void ExplodeLines(T_Object_List& objects) {
    const auto isLong = [](const T_Node& node) {
        return node.kind == T_Node::Kind::Line && static_cast<const T_Line&>(node).VertexList().size() > 2;
    };
    T_Object_List::Nodes segments;
    for (const T_Line* line : objects.All<T_Line>()) {
        if (!isLong(*line)) continue;
        for (int i = 1; i < int(line->VertexList().size()); ++i) {
            const T_Real_Point from = line->GetPoint(i - 1), to = line->GetPoint(i);
            auto segment =
                std::make_unique<T_Line>(from.X, from.Y, line->LayerNumber, line->Color, line->LineCode, line->Width);
            segment->ContourHeight = line->ContourHeight;
            segment->SetVertices({{0, 0, from.Z}, {to.X - from.X, to.Y - from.Y, to.Z}});
            segments.push_back(std::move(segment));
        }
    }
    const UndoStep step(objects);
    objects.RemoveWhere(isLong);
    for (auto& segment : segments) objects.Add(std::move(segment));
}

int RemovePoints(T_Object_List& objects, const QString& number) {
    return objects.RemoveWhere([&](const T_Node& node) {
        if (node.kind == T_Node::Kind::FreePoint) return static_cast<const T_Free_Point&>(node).Number == number;
        if (node.kind != T_Node::Kind::Text) return false;
        const auto& text = static_cast<const T_Text&>(node);
        return text.HideBackground == Background::FixedSize && text.Text == number;
    });
}

bool SelectByLines(T_Object_List& objects, const T_Viewport& view, bool inside) {
    std::vector<T_Line*> borders = objects.All<T_Line>();
    std::erase_if(borders, [](const T_Line* line) { return !line->Selected; });
    for (T_Line* line : borders) line->Selected = false;
    const auto closed = std::ranges::partition(borders, &T_Line::Closed).begin();
    for (const auto& node : objects) {
        const PointXY at = BeginOf(*node);
        const auto takes = [&](const T_Line* line) { return line != node.get() && line->Inside(at.X, at.Y) == inside; };
        if (node->Showed(view) && std::any_of(borders.begin(), closed, takes)) node->Selected = true;
    }
    return closed == borders.end();
}

}  // namespace fieldor
