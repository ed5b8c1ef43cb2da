#include "APPS/Fieldor/areas/terrain/TerrainModel.h"

#include "APPS/Fieldor/core/services/Mesg.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor::terrain {
namespace {

PointXY PlaceOf(const T_Free_Point* point) { return {point->X, point->Y}; }

// Numbers are thinned out like those of a sketch.
void AddLabel(T_Object_List& model, PointXY at, const QString& text, const FontSetup& font, Layer layer) {
    const auto look = layer == kNumbers ? T_Text::Background::FixedSize : T_Text::Background::Plain;
    model.Add(std::make_unique<T_Text>(at.X, at.Y, Angle::FromGon(0), look, font, text, layer, 0));
}

}  // namespace

bool IsConnection(const T_Node& node) {
    return node.kind == T_Line::kKind && static_cast<const T_Line&>(node).ContourHeight == 1;
}

bool IsBoundaryLine(const T_Node& node) { return node.kind == T_Line::kKind && !IsConnection(node); }

const T_Line* FindBoundaryLine(const T_Object_List& model) {
    const auto found = std::ranges::find_if(model, [](const auto& node) { return IsBoundaryLine(*node); });
    return found == model.end() ? nullptr : static_cast<const T_Line*>(found->get());
}

ModelPoints::ModelPoints(const T_Object_List& model)
    : fPoints(model.All<T_Free_Point>()), fIndex(IndexOf(fPoints, PlaceOf)) {}

const T_Free_Point* ModelPoints::At(PointXY at) const {
    const int found = FirstAt(fIndex, fPoints, PlaceOf, at, 0.001);
    return found < 0 ? nullptr : fPoints[found];
}

QString ModelPoints::FreePointNumberAt(PointXY at) const {
    const T_Free_Point* point = At(at);
    return point ? point->Number : QString();
}

void AddModelPoint(T_Object_List& model, const Punkt& point, const QString& heightLabel, const FontSetup& font) {
    const UndoStep step(model);
    model.Add(std::make_unique<T_Free_Point>(point.Nr, point.X, point.Y, point.H, point.kod, 0, 0, false));
    AddLabel(model, {point.X, point.Y}, point.Nr, font, kNumbers);
    AddLabel(model, {point.X, point.Y}, heightLabel, font, kDescriptions);
}

bool RemoveModelPoints(T_Object_List& model, const QString& nr, const std::function<QString(double)>& heightLabel) {
    std::vector<std::pair<PointXY, QString>> heights;
    for (const T_Free_Point* point : model.All<T_Free_Point>())
        if (point->Number == nr) heights.emplace_back(PlaceOf(point), heightLabel(point->Height));
    if (heights.empty()) return false;
    model.RemoveWhere([&](const T_Node& node) {
        if (node.kind == T_Free_Point::kKind) return static_cast<const T_Free_Point&>(node).Number == nr;
        if (node.kind != T_Text::kKind) return false;
        const QString& text = static_cast<const T_Text&>(node).Text;
        if (node.LayerNumber == kNumbers) return text == nr;  // a volume may read like the number
        return std::ranges::any_of(heights, [&](const auto& height) {
            return text == height.second && IsAt(height.first, {node.X, node.Y});
        });
    });
    return true;
}

void MoveModelPoints(T_Object_List& model, std::span<const ModelMove> moves,
                     const std::function<QString(double)>& heightLabel) {
    const UndoStep step(model);
    const PlanIndex index = IndexOf(moves, &ModelMove::from);
    for (T_Line* line : model.All<T_Line>()) {
        std::vector<T_Line_Point> vertices = line->VertexList();
        bool moved = false;
        for (T_Line_Point& v : vertices) {
            const int found = FirstAt(index, moves, &ModelMove::from, {line->X + v.x, line->Y + v.y});
            if (found < 0) continue;
            const Punkt& to = moves[found].to;
            v = {to.X - line->X, to.Y - line->Y, IsConnection(*line) ? 0 : to.H};
            moved = true;
        }
        if (!moved) continue;
        model.AddUndo(*line, udModify);
        line->SetVertices(std::move(vertices));
    }
    for (T_Text* label : model.All<T_Text>()) {
        const int found = FirstAt(index, moves, &ModelMove::from, {label->X, label->Y});
        if (found < 0) continue;
        const auto& [from, to, point] = moves[found];
        const bool isHeight = label->LayerNumber == kDescriptions && point;
        if (!isHeight && (label->LayerNumber != kNumbers || to.Nr != label->Text)) continue;
        model.AddUndo(*label, udModify);
        label->X = to.X, label->Y = to.Y;
        if (isHeight) label->Text = heightLabel(to.H);
    }
    for (const auto& [from, to, point] : moves) {
        if (!point) continue;
        model.AddUndo(*point, udModify);
        point->X = to.X, point->Y = to.Y, point->Height = to.H;
    }
}

ModelSurface LoadModelIntoTriangulation(const T_Object_List& model) {
    ModelSurface surface;
    auto& [T, ogr, warnings] = surface;
    QStringList numbers, flat, flatCorners;
    for (const T_Free_Point* point : model.All<T_Free_Point>()) {
        numbers << point->Number;
        if (point->Height == 0)
            flat << point->Number;
        else
            T.Punkty.push_back({point->X, point->Y, point->Height});
    }
    if (const QString renumbered = HoldsRenumbered(numbers); !renumbered.isEmpty()) warnings << renumbered;
    if (!flat.isEmpty()) warnings << NoHeight(flat);

    const T_Line* boundary = FindBoundaryLine(model);
    if (!boundary) return surface;
    const PlanIndex index = IndexOf(T.Punkty, &TerrainPoint::Plan);
    for (int i = 0; i < int(boundary->VertexList().size()) - boundary->Closed(); ++i) {
        const T_Real_Point v = boundary->GetPoint(i);
        const int found = FirstAt(index, T.Punkty, &TerrainPoint::Plan, {v.X, v.Y});
        ogr.push_back(found >= 0 ? T.Punkty[found] : TerrainPoint{v.X, v.Y, v.Z});
        if (ogr.back().z == 0) flatCorners << QStringLiteral("%1.").arg(i + 1);
    }
    if (!flatCorners.isEmpty()) warnings << NamePoints(u"Brak wysokości punktów obwodnicy, z kolei", flatCorners);
    DropRepeatedBoundaryPoints(ogr);
    if (ogr.size() < 3) ogr.clear();
    return surface;
}

void LabelVolumes(T_Object_List& model, const TTriangulation& T, const FontSetup& font) {
    const UndoStep step(model);
    model.RemoveWhere([](const T_Node& node) { return node.LayerNumber == kDescriptions; });
    for (const Trojkat& t : T.Trojkaty)
        AddLabel(model, T.Centroid(t).Plan(), platform::FixedNumber(T.TrianVol(t), 0), font, kDescriptions);
}

}  // namespace fieldor::terrain
