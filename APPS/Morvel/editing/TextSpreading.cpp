#include "APPS/Morvel/editing/TextSpreading.h"

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/editing/HostEdit.h"
#include "APPS/Morvel/strokes/TextBox.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "COMMON/CAD/geometry/OffsetPolyline.h"
#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/geometry/Polygons.h"
#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

constexpr int kRings = 9;
constexpr double kStep = 0.3;            // in heights of the text
constexpr double kSearchRadius = 4.05;   // in half diagonals of its box
constexpr double kLeaderDistance = 1.1;  // in heights
constexpr double kNeighbourhood = 1.3;   // in distances from the old place
constexpr double kLeaderBoxHeight = 0.9;

const QString kTitle = u"Rozsuwanie tekstów"_s;

// Clockwise.
TCadPoint3DArray CornersOf(const ICadModelTextEntity& text, const TCadPoint3D& shift = {}) {
    TextBox box = text.GetTextBox();
    return {box.BottomLeft.Add(shift), box.TopLeft.Add(shift), box.TopRight.Add(shift), box.BottomRight.Add(shift)};
}

Box BoxAround(Vertices points, double margin = 0) {
    const auto [min, max] = TPointListTools::GetBoundingBox(points);
    return Box::Around(min, max, margin);
}

TCadPoint3DArray ShapeOf(const ICadModelSymbolEntity& symbol) {
    TCadPoint3D min, max;
    if (!Morvel().GetBoundingBoxOfBlock(symbol.Get_Name(), min, max)) return {symbol.Get_InsertionPoint()};
    TCadPoint3DArray corners{min, {min.X, max.Y}, max, {max.X, min.Y}};
    for (TCadPoint3D& p : corners)
        p.ScaleBy(Morvel().DefaultSymbolScale())
            .RotateAboutOrigin(symbol.Get_Rotation())
            .Add(symbol.Get_InsertionPoint());
    return corners;
}

bool Touches(Vertices shape, Vertices box) {
    if (shape.size() == 1) return PointInPolygon(box, shape[0]);
    if (shape.size() > 2) return PolygonsOverlap(shape, box);
    const Edges sides(box, true);
    for (int i = 0; i < sides.Count(); ++i)
        if (SegmentsIntersect(shape[0], shape[1], sides.Start(i), sides.End(i))) return true;
    return PointInPolygon(box, shape[0]);
}

bool TextBoxOverlapsPolygon(const ICadModelTextEntity& text, Vertices polygon) {
    return PolygonsOverlap(CornersOf(text), polygon);
}

// In steps, ring by ring: the columns on the right and on the left in turn, then the rows above and below.
const TCadPoint3DArray& Candidates() {
    static const TCadPoint3DArray candidates = [] {
        TCadPoint3DArray all;
        for (double i = 1; i <= kRings; ++i) {
            for (double j = -i; j < i; ++j) all.insert(all.end(), {{i, j + 1}, {-i, j}});
            for (double k = -i; k < i; ++k) all.insert(all.end(), {{k + 1, i}, {k, -i}});
        }
        return all;
    }();
    return candidates;
}

void DrawLeader(const ICadModelTextEntity& moved, const TCadPoint3D& oldPlace) {
    const TCadVector3D shelf =
        LeaderAnchorOnTextBox(moved.Get_TextString(), kLeaderLowerEdge, moved.Get_Height() * moved.Get_ScaleFactor(),
                              kLeaderBoxHeight * moved.Get_Height(), -moved.Get_Rotation(),
                              TPointListTools::CenterOfMass(CornersOf(moved)), oldPlace);
    const std::array north{shelf.P1.Y, shelf.P2.Y, oldPlace.Y}, east{shelf.P1.X, shelf.P2.X, oldPlace.X};
    DrawLinkedTo(moved.Get_Handle(), [&] { CadPlacePolyline(north, east, 3); });
}

// False when the host doesn't move it.
bool TextAutoMoveText(TextObstacles& obstacles, ICadModelTextEntity& text, bool addLeader) {
    const auto move = obstacles.FindPlace(text);
    if (!move) return true;
    if (CadMoveElement(CadGetElementByHandle(text.Get_Handle()), move->Shift) != 1) return false;
    const TCadPoint3D oldPlace = text.Get_InsertionPoint();
    text.Move(move->Shift);
    if (addLeader && move->NeedsLeader) DrawLeader(text, oldPlace);
    return true;
}

}  // namespace

TextObstacles::TextObstacles(const ICadModelEntitiesCollection& model) {
    Add(model);
    fTree.emplace(Reaches());
}

void TextObstacles::Add(const ICadModelEntitiesCollection& entities) {
    for (const Ref<ICadModelEntity>& entity : entities) {
        if (IsPolylineEntity(*entity)) {
            const TCadPoint3DArray points = TracePoints(*entity, 0.05);
            const Edges edges(points, IsClosedCurve(*entity));
            for (int i = 0; i < edges.Count(); ++i) fObstacles.push_back({nullptr, {edges.Start(i), edges.End(i)}});
        } else if (const auto text = As<ICadModelTextEntity>(entity)) {
            if (!text->Get_TextString().isEmpty()) fObstacles.push_back({text, {}});
        } else if (const auto symbol = As<ICadModelSymbolEntity>(entity)) {
            fObstacles.push_back({nullptr, ShapeOf(*symbol)});
            if (symbol->HasAttributes()) Add(*symbol->GetAttributes());
        } else if (const auto complex = As<ICadModelComplexEntity>(entity)) {
            Add(*complex->Get_Members());
        }
    }
}

// That of a text holds every place to which it may move.
std::vector<Box> TextObstacles::Reaches() const {
    std::vector<Box> boxes;
    for (const auto& [text, shape] : fObstacles)
        boxes.push_back(text ? BoxAround(CornersOf(*text), kRings * kStep * text->Get_Height()) : BoxAround(shape));
    return boxes;
}

void TextObstacles::MarkEntitiesNearPoint(double radius, const TCadPoint3D& centre, const ICadModelTextEntity& except) {
    fMarked.clear();
    fTree->AnyNearer(Box::Around(centre, centre), radius, [&](int i) {
        const auto& [text, fixed] = fObstacles[i];
        TCadPoint3DArray shape = text ? CornersOf(*text) : fixed;
        if (const Box box = BoxAround(shape); text.get() != &except && box.Distance(centre) <= radius)
            fMarked.push_back({text.get(), std::move(shape), box});
        return false;
    });
}

bool TextObstacles::TextOverlapsAny(Vertices box) const {
    const Box around = BoxAround(box);
    return std::ranges::any_of(fMarked,
                               [&](const Near& near) { return near.box.Meets(around) && Touches(near.shape, box); });
}

bool TextObstacles::IsAmongOthers(const ICadModelTextEntity& text, Vertices box, double distance) const {
    const auto surroundings = OffsetPolyline(box, true, -kNeighbourhood * distance);
    return surroundings && std::ranges::count_if(fMarked, [&](const Near& near) {
                               return near.text && near.text->Get_LayerName() == text.Get_LayerName() &&
                                      TextBoxOverlapsPolygon(*near.text, *surroundings);
                           }) >= 2;
}

std::optional<TextMove> TextObstacles::FindPlace(const ICadModelTextEntity& text) {
    if (text.Get_TextString().isEmpty() || !(text.Get_Height() > 0)) return std::nullopt;
    const TCadPoint3DArray corners = CornersOf(text);
    const TCadPoint3D centre = TPointListTools::CenterOfMass(corners);
    MarkEntitiesNearPoint(kSearchRadius * centre.DistanceHorizontal(corners[1]), centre, text);
    if (!TextOverlapsAny(corners)) return std::nullopt;

    for (TCadPoint3D shift : Candidates()) {
        const TCadPoint3DArray box = CornersOf(text, shift.ScaleBy(kStep * text.Get_Height()));
        if (TextOverlapsAny(box)) continue;
        const double distance =
            TPointListTools::GetHorizontalClosestProjectedPoint(box, text.Get_InsertionPoint(), true)->DistanceFromRef;
        return TextMove{shift, distance > kLeaderDistance * text.Get_Height() && IsAmongOthers(text, box, distance)};
    }
    return std::nullopt;
}

void TextAutoMoveCollect(const ICadModelEntitiesCollection& source, MovableTexts& texts) {
    for (const Ref<ICadModelEntity>& entity : source) {
        if (const auto text = As<ICadModelTextEntity>(entity))
            texts.push_back(text);
        else if (const auto symbol = As<ICadModelSymbolEntity>(entity); symbol && symbol->HasAttributes())
            TextAutoMoveCollect(*symbol->GetAttributes(), texts);
        else if (const auto complex = As<ICadModelComplexEntity>(entity))
            TextAutoMoveCollect(*complex->Get_Members(), texts);
    }
}

void TextAutoMoveResolve(const ICadModelEntitiesCollection& model, const MovableTexts& items, bool addLeaders) {
    TextObstacles obstacles(model);
    int refused = 0;
    {
        const HostBatch batch;
        platform::Progress progress(kTitle, std::ssize(items));
        for (const auto& text : items) {
            if (!progress.GoOn()) break;
            refused += !TryOr(false, [&] { return TextAutoMoveText(obstacles, *text, addLeaders); });
        }
        if (refused > 0) RequireHost();
    }
    if (refused == 0) return;
    platform::Prompts::The().Tell(
        u"Nie udało się przesunąć tekstów: %1. Sprawdź, czy ich warstwy nie są zablokowane."_s.arg(refused),
        platform::Prompts::Icon::Warning);
}

void TextAutoMoveRun(bool onlySelected, bool addLeaders) {
    const HostCommand command(kTitle, HostCommand::kPaletteStays);
    RequireObjects();
    MovableTexts texts;
    if (onlySelected) TextAutoMoveCollect(*editing::ReadDrawing(true), texts);
    if (onlySelected && texts.empty()) return command.Prompt(u"Brak zaznaczonych elementów."_s);

    const Ref<ICadModelEntities> model = editing::ReadDrawing();
    QSet<QString> selected;
    for (const auto& text : std::exchange(texts, {})) selected << text->Get_Handle();
    TextAutoMoveCollect(*model, texts);
    if (onlySelected) std::erase_if(texts, [&](const auto& text) { return !selected.contains(text->Get_Handle()); });
    if (!texts.empty()) TextAutoMoveResolve(*model, texts, addLeaders);
}

}  // namespace morvel
