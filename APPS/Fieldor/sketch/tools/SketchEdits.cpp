#include "APPS/Fieldor/sketch/tools/SketchEdits.h"

#include <tuple>

#include "APPS/Fieldor/sketch/model/Grids.h"

namespace fieldor {
namespace {

using Background = T_Text::Background;

void AddLabel(T_Object_List& objects, const T_Node& of, const T_Line_Point& off, const LabelStyle& style,
              const QString& text, Background background = Background::Plain) {
    objects.Add(std::make_unique<T_Text>(of.X + off.x, of.Y + off.y, Angle(), background, style.font, text, style.layer,
                                         style.color));
}

PointXY BeginOf(const T_Node& node) {
    if (node.kind == T_Node::Kind::Arc) return static_cast<const T_Arc&>(node).Centre();
    if (node.kind != T_Node::Kind::Line) return {node.X, node.Y};
    const auto& line = static_cast<const T_Line&>(node);
    if (line.VertexList().empty()) return {line.X, line.Y};
    const T_Real_Point first = line.GetPoint(0);
    return {first.X, first.Y};
}

template <class T>
void ChangeLookOf(T_Object_List& objects, int T::*code, const LineLook& look) {
    for (T* item : objects.All<T>()) {
        const std::tuple wanted{look.color.value_or(item->Color), look.code, look.width.value_or(item->Width)};
        auto now = std::tie(item->Color, item->*code, item->Width);
        if (!item->Selected || now == wanted) continue;
        objects.AddUndo(*item, udModify);
        now = wanted;
    }
}

// Millimetres on paper to the right and downwards, as an offset in the terrain.
T_Line_Point OnPaper(const T_Viewport& view, double right, double down) {
    return {view.mm2t(view.Setup().MirrorRows() ? down : -down),
            view.mm2t(view.Setup().MirrorColumns() ? -right : right)};
}

}  // namespace

void UnselectObjects(T_Object_List& objects) {
    for (const auto& node : objects) node->Selected = false;
}

void MarkObjects(T_Object_List& objects, const T_Viewport& view, const TerrainRect& cut) {
    for (const auto& node : objects)
        if (node->Showed(view) && node->VisibleCut(cut)) node->Selected = true;
}

std::vector<T_Node*> MovableSelection(const T_Object_List& objects) {
    std::vector<T_Node*> movable;
    for (const auto& node : objects)
        if (node->Selected && node->kind != T_Node::Kind::FreePoint) movable.push_back(node.get());
    return movable;
}

void MoveSelected(T_Object_List& objects, double dX, double dY) {
    if (dX == 0 && dY == 0) return;
    const UndoStep step(objects);
    for (T_Node* node : MovableSelection(objects)) {
        objects.AddUndo(*node, udModify);
        node->X += dX;
        node->Y += dY;
    }
}

void ChangeLook(T_Object_List& objects, T_Node::Kind kind, const LineLook& look) {
    const UndoStep step(objects);
    if (kind == T_Node::Kind::Line) ChangeLookOf(objects, &T_Line::LineCode, look);
    if (kind == T_Node::Kind::Arc) ChangeLookOf(objects, &T_Arc::Code, look);
}

void ChangeText(T_Object_List& objects, T_Text& text, const T_Text& like) {
    const auto look = [](auto& t) { return std::tie(t.Text, t.Font, t.HideBackground, t.Color, t.Angle); };
    if (look(text) == look(like)) return;
    objects.AddUndo(text, udModify);
    look(text) = look(like);
}

void ChangeTexts(T_Object_List& objects, const T_Text& first, const T_Text& edited) {
    const UndoStep step(objects);
    const bool turned = edited.Angle != first.Angle;
    for (T_Text* text : objects.All<T_Text>()) {
        if (!text->Selected) continue;
        T_Text like = edited;
        if (text != &first) like.Text = text->Text;
        if (!turned) like.Angle = text->Angle;
        ChangeText(objects, *text, like);
    }
}

void AddHeights(T_Object_List& objects, const T_Viewport& view, const LabelStyle& style, const Formats& format,
                const std::function<double(const T_Free_Point&)>& heightOf) {
    const UndoStep step(objects);
    for (T_Free_Point* point : objects.All<T_Free_Point>()) {
        const double height = heightOf(*point);
        if (height == 0) continue;
        if (height != point->Height) {
            objects.AddUndo(*point, udModify);
            point->Height = height;  // so that a later correction is noticed
        }
        AddLabel(objects, *point, OnPaper(view, 1, -2), style, format.FloatToStrH(height));
    }
}

void AddCoordinates(T_Object_List& objects, const T_Viewport& view, const LabelStyle& style, const Formats& format) {
    constexpr double kAbove = 2, kBelow = 6, kLetter = 2.8;  // millimetres on paper
    const UndoStep step(objects);
    for (const T_Free_Point* point : objects.All<T_Free_Point>()) {
        const QString X = format.FloatToStrXY(point->X), Y = format.FloatToStrXY(point->Y);
        AddLabel(objects, *point, OnPaper(view, kAbove, kAbove), style, X);
        AddLabel(objects, *point, OnPaper(view, kAbove, kBelow + 1), style, Y, Background::Opaque);

        const double begin = kBelow / 4, end = begin + std::max(X.size(), Y.size()) * kLetter;
        auto leader = std::make_unique<T_Line>(point->X, point->Y, style.layer, 0);
        leader->SetVertices({{0, 0}, OnPaper(view, begin, kBelow), OnPaper(view, end, kBelow)});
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

int RemovePoints(T_Object_List& objects, const QSet<QString>& numbers) {
    return objects.RemoveWhere([&](const T_Node& node) {
        if (node.kind == T_Node::Kind::FreePoint)
            return numbers.contains(static_cast<const T_Free_Point&>(node).Number);
        if (node.kind != T_Node::Kind::Text) return false;
        const auto& text = static_cast<const T_Text&>(node);
        return text.HideBackground == Background::FixedSize && numbers.contains(text.Text);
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
