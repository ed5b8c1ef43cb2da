#include "APPS/Morvel/editing/SplitAndJoin.h"

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/editing/HostEdit.h"
#include "APPS/Morvel/editing/Surfaces.h"
#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/HostPoints.h"
#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/geometry/Polygonizer.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/Copies.h"
#include "COMMON/CAD/objects/Identifiers.h"
#include "COMMON/CAD/objects/Relations.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/Region.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

using namespace editing;
using Line = Ref<ICadModelPolylineEntity>;

const QString kUnsupported = u"Nieobsługiwany element."_s;
constexpr double kRounding = 0.01;  // of the corners of a map

Line AsStraightLine(const Ref<ICadModelEntity>& entity) {
    const Line line = entity && IsStraightPolyline(*entity) ? As<ICadModelPolylineEntity>(entity) : nullptr;
    if (line) CloseAsItsTemplateSays(*line);
    return line;
}

std::vector<Ref<ICadModelEntity>> HolesOf(const ICadModelPolylineEntity& area) {
    std::vector<Ref<ICadModelEntity>> holes;
    if (const auto interiors = area.Interiors())
        for (const Ref<ICadModelEntity>& hole : *interiors) holes.push_back(hole);
    return holes;
}

bool LiesIn(const ICadModelEntity& hole, const ICadModelPolylineEntity& area) {
    const auto inside = TPointListTools::Centroid(TracePoints(hole, 0.01));
    return inside && area.Coordinates().IsPointInPolygon(*inside);
}

// "#" and the justification before the line style tell the bridge to draw a multiline.
void KeepMultiline(const QString& handle, const std::vector<Line>& replacements) {
    const HostValue element = CadGetElementByHandle(handle);
    if (!Bridge().HasAcadObjects() || CadGetElementKind(element) != kKindMultiline) return;
    const int justification = TryOr(0, [&] { return element["Justification"].Int(); });
    for (const Line& line : replacements)
        line->Set_Linetype(u'#' + QString::number(justification) + line->Get_Linetype());
}

// What the register says of the former outline stays.
QString ToBeChecked(const ICadModelEntity& former) {
    QStringList kept;
    for (const QString& name : {u"idDzialki"_s, u"poleEwidencyjne"_s, u"idBudynku"_s, u"powZabudowy"_s})
        if (!misc::GetXDataValueAnyPrefix(former.Get_XDataString(), name).isEmpty()) kept << name;
    return kept.isEmpty() ? QString() : u" Sprawdź atrybuty: %1."_s.arg(kept.join(u", "));
}

// ---------------------------------------------------------------------------------------------------------- splitting

using Chord = std::pair<TCadPoint3D, TCadPoint3D>;

std::optional<Chord> TopOfSlope(const QString& attributes) {
    TPointList ends;
    for (const QStringView key : {u"poczatekGorySkarpy", u"koniecGorySkarpy"})
        TPointListTools::AddXYZSpaceSeparatedText(ends, misc::GetXDataValue(attributes, key) + u" 0"_s);
    if (ends.Count() != 2) return std::nullopt;
    return Chord{HostPoint(ends[0].X, ends[0].Y), HostPoint(ends[1].X, ends[1].Y)};
}

std::optional<Chord> EndsOfDirectionLine(const QString& attributes) {
    const QString value = misc::GetXDataValue(attributes, u"poliliniaKierunkowa");
    if (!value.startsWith(u"$xyz[") || attributes.contains(u"KOD=KTOK06") || attributes.contains(u"KOD=EGBS10"))
        return std::nullopt;
    TPointList line;
    TPointListTools::AddXYZSpaceSeparatedText(line, value.mid(5, value.size() - 6));
    if (line.Count() < 2) return std::nullopt;
    return Chord{line.FirstPoint(), line.LastPoint()};
}

std::optional<Chord> OfferAutomaticSplit(const QString& attributes) {
    if (const auto top = TopOfSlope(attributes))
        return Confirm(
                   u"Wskazany element jest skarpą. Czy podzielić automatycznie na szczyt i podnóże?\r"
                   "Pamiętaj, aby po edycji skarpy użyć narzędzia do kreślenia wypełnienia."_s)
                   ? top
                   : std::nullopt;
    const auto ends = EndsOfDirectionLine(attributes);
    return ends && Confirm(
                       u"Czy podzielić automatycznie na dwie części zgodnie z polilinią kierunkową?\r"
                       "Pamiętaj, aby po edycji elementu użyć narzędzia do kreślenia wypełnienia."_s)
               ? ends
               : std::nullopt;
}

std::optional<TCadPoint3D> PickPointOn(const ICadModelPolylineEntity& line, const QString& prompt) {
    const auto click = PickPoint(prompt);
    if (!click) return std::nullopt;
    const auto foot =
        TPointListTools::GetHorizontalClosestProjectedPoint(line.Coordinates(), *click, line.Get_Closed());
    if (foot && IsPointNearPolyline(line, foot->Point.X, foot->Point.Y, 0.01)) return foot->Point;
    PromptAndWait(u"Nieprawidłowy punkt, nie mogę zrzutować na linię."_s, 1000);
    return std::nullopt;
}

std::optional<SplitParts> SplitAtPickedPoints(const ICadModelPolylineEntity& line) {
    if (!line.Get_Closed()) {
        const auto at = PickPointOn(line, u"Wskaż punkt podziału"_s);
        return at ? SplitPolylineAtPoint(line, *at) : std::nullopt;
    }
    const auto a = PickPointOn(line, u"Wskaż pierwszy punkt podziału"_s);
    const auto b = a ? PickPointOn(line, u"Wskaż drugi punkt podziału"_s) : std::nullopt;
    return b ? SplitOutline(line, *a, *b, true) : std::nullopt;
}

// Whether the line from `a` to `b` has the ring's inside, or its outside, on it or beside it all the way.
bool StaysOn(TCadPoint3DArray ring, bool inside, const TCadPoint3D& a, const TCadPoint3D& b) {
    const Region area({std::move(ring)});
    std::vector<double> stops = area.Cuts(a, b);
    stops.push_back(a.DistanceHorizontal(b));
    for (double from = 0; const double to : stops) {
        const auto isThere = [&](double offset) {
            return area.Contains(PointFromStationOffset(a, b, std::midpoint(from, to), offset)) == inside;
        };
        if (to - from > kRounding && !isThere(0) && !isThere(kRounding) && !isThere(-kRounding)) return false;
        from = to;
    }
    return true;
}

// Otherwise a part would get land that is not the area's.
bool CutsOnlyLandOf(const ICadModelPolylineEntity& area, const TCadPoint3D& a, const TCadPoint3D& b) {
    return StaysOn({area.Coordinates().begin(), area.Coordinates().end()}, true, a, b) &&
           std::ranges::all_of(HolesInHost(area), [&](const Ref<ICadModelEntity>& hole) {
               return StaysOn(TracePoints(*hole, kRounding), false, a, b);
           });
}

// A hole that is an element of its own, and a building, belong to the part in which they lie, not to the larger one.
void LinkToItsPart(ICadModelEntity& entity, const SplitParts& parts) {
    QString attributes = entity.Get_XDataString();
    const bool isHole = attributes.startsWith(u"LINK="), isBuilding = attributes.contains(u"dzialkaZabudowana");
    if (!IsClosedShape(entity) || !(isHole || isBuilding)) return;
    for (const auto& [part, other] : {std::pair(parts.Part1, parts.Part2), {parts.Part2, parts.Part1}})
        if (LiesIn(entity, *part))
            RemapXDataHandles(attributes, THandleStringList({other->Get_Handle()}), {part->Get_Handle()});
    entity.Set_XDataString(attributes);
}

void ShareRelations(HostEdit& edit, const QString& handleBefore, const SplitParts& parts) {
    const ICadModelEntities& drawing = edit.MapToChange();
    const auto first = FindEntityByHandle(drawing, parts.Part1->Get_Handle(), false);
    const auto second = FindEntityByHandle(drawing, parts.Part2->Get_Handle(), false);
    HostEdit::Expect(first && second);
    const EntityList changed = UpdateLinksAfterSplit(drawing, handleBefore, first, second);
    if (parts.Part1->Get_Closed())
        for (const Ref<ICadModelEntity>& entity : changed) LinkToItsPart(*entity, parts);
    edit.WriteAttributes({changed.begin(), changed.end()});
}

// ------------------------------------------------------------------------------------------------------------ joining

// The polygon builder works in plan and rounds; this gives its vertices back as they were.
class OriginalVertices {
public:
    explicit OriginalVertices(TCadPoint3DArray points) : fPoints(std::move(points)), fTree(BoxesOf(fPoints)) {}

    TCadPoint3DArray Reversed(Vertices ring) const {
        TCadPoint3DArray points(ring.rbegin(), ring.rend());
        for (TCadPoint3D& p : points) {
            const TCadPoint3D& near =
                fPoints[fTree.Nearest(p, [&](int i) { return fPoints[i].DistanceHorizontal(p); })];
            p = near.DistanceHorizontal(p) < 2 * kSamePointTolerance ? near : TCadPoint3D{p.X, p.Y, near.Z};
        }
        return points;
    }

private:
    static std::vector<Box> BoxesOf(Vertices points) {
        std::vector<Box> boxes;
        for (const TCadPoint3D& p : points) boxes.push_back(Box::Around(p, p));
        return boxes;
    }

    const TCadPoint3DArray fPoints;
    const BoxTree fTree;
};

Ref<ICadModelEntity> PickOtherThan(const ICadModelEntity& main) {
    for (const QString& prompt :
         {u"Wskaż element dołączany:"_s, u"Wskazano jeszcze raz główny element. Wskaż element dołączany:"_s}) {
        const Ref<ICadModelEntity> picked = PickEntity(prompt);
        if (!picked || picked->Get_Handle() != main.Get_Handle()) return picked;
    }
    return nullptr;
}

// False when the user would rather not join objects of two kinds.
bool TakeOverAttributes(ICadModelEntity& main, const ICadModelEntity& joined) {
    const QString own = main.Get_XDataString(), other = joined.Get_XDataString();
    if (!Morvel().Config.AttributeMode || other.isEmpty()) return true;
    if (!own.isEmpty() && misc::GetXDataValue(own, u"KOD") != misc::GetXDataValue(other, u"KOD") &&
        !Confirm(u"Typy obiektów nie są zgodne. Czy chcesz kontynuować?"_s))
        return false;
    main.Set_XDataString(own.isEmpty() ? other : MergeReferenceLists(own, other));
    return true;
}

// What the joined element said otherwise than the whole does, and nobody says any more.
QString AttributesLostWith(const ICadModelEntity& joined, const QString& whole) {
    QStringList lost;
    for (const gml::Item& item : gml::ItemsOf(WithoutIdentity(joined.Get_XDataString()))) {
        const QString kept = misc::GetXDataValue(whole, item.Key);
        const auto isKept = [&](QStringView value) { return misc::IsInPipeList(value.toString(), kept); };
        if (item.Key == u"KOD" || IsGmlWorkingKey(item.Key) || gml::IsGroup(item.Value)) continue;
        if (!std::ranges::all_of(item.Value.split(u'|', Qt::SkipEmptyParts), isKept))
            lost << u"%1=%2"_s.arg(item.Key, gml::UnescapeText(item.Value));
    }
    return lost.isEmpty() ? QString() : u" Dołączony element miał inne atrybuty: %1."_s.arg(lost.join(u", "));
}

// The main element comes first. A line stays the object that it was, so its labels follow it in every mode.
void ReplaceByWhole(const QStringList& handles, const Line& whole) {
    KeepMultiline(handles.front(), {whole});
    HostEdit edit;
    edit.Create({whole});
    if (Morvel().Config.AttributeMode || !whole->Get_Closed()) edit.MapToChange();
    edit.Delete(handles);
    if (Morvel().Config.AttributeMode)
        edit.Redirect(handles, QStringList(handles.size(), whole->Get_Handle()));
    else if (!whole->Get_Closed())
        edit.Redirect({handles.front()}, {whole->Get_Handle()});
    edit.Keep();
}

bool IsSameRing(const ICadModelEntity& ring, const ICadModelPolylineEntity& area) {
    const auto liesOn = [](const ICadModelPolylineEntity& a, const ICadModelPolylineEntity& b) {
        return std::ranges::all_of(a.Coordinates(),
                                   [&](const TCadPoint3D& p) { return IsPointNearPolyline(b, p.X, p.Y, 0.001); });
    };
    const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(&ring);
    return line && IsStraightPolyline(ring) && liesOn(*line, area) && liesOn(area, *line);
}

// The element of the drawing that is the hole of `area` which `enclave` fills.
Ref<ICadModelEntity> HoleFilledBy(const ICadModelPolylineEntity& enclave, const ICadModelPolylineEntity& area) {
    for (const Ref<ICadModelEntity>& entity : FreshCache())
        if (misc::GetXDataValue(entity->Get_XDataString(), u"LINK") == area.Get_Handle() &&
            IsSameRing(*entity, enclave))
            return entity;
    return nullptr;
}

// An area and the enclave in it give that area without the hole. False when the two are no such pair.
bool JoinEnclave(const ICadModelPolylineEntity& main, const ICadModelPolylineEntity& joined) {
    const bool isMainLarger =
        std::abs(TPointListTools::Area(main.Coordinates())) > std::abs(TPointListTools::Area(joined.Coordinates()));
    const ICadModelPolylineEntity &area = isMainLarger ? main : joined, &enclave = isMainLarger ? joined : main;
    if (!TPointListTools::IsPointsInPolygon(area.Coordinates(), enclave.Coordinates())) return false;

    std::vector<Ref<ICadModelEntity>> holes = HolesOf(area);
    QStringList replaced{main.Get_Handle(), joined.Get_Handle()};
    if (std::erase_if(holes, [&](const Ref<ICadModelEntity>& hole) { return IsSameRing(*hole, enclave); }) == 0) {
        const Ref<ICadModelEntity> hole = HoleFilledBy(enclave, area);
        if (!hole) return false;
        if (!replaced.contains(hole->Get_Handle())) replaced << hole->Get_Handle();
    }
    std::ranges::copy(HolesOf(enclave), std::back_inserter(holes));

    const Line whole = PolylineCopyWithPoints(main, area.Coordinates());
    whole->Set_Closed(true);
    for (const Ref<ICadModelEntity>& hole : holes) whole->Interiors()->AddObject(hole->Copy());
    ReplaceByWhole(replaced, whole);
    return true;
}

bool JoinAreas(const ICadModelPolylineEntity& main, const ICadModelPolylineEntity& joined) {
    if (JoinEnclave(main, joined)) return true;
    const Line surface = JoinSurfaces(main, joined);
    const auto isMain = [&](const Ref<ICadModelEntity>& hole) { return IsSameRing(*hole, main); };
    if (!surface || std::ranges::any_of(HolesOf(*surface), isMain))
        return false;  // all that is left of the main area would be a hole
    ReplaceByWhole({main.Get_Handle(), joined.Get_Handle()}, surface);
    return true;
}

void Extend(const Line& main, const QString& joined, const LineExtension& extension) {
    const QString handle = main->Get_Handle();
    const int countBefore = main->CoordinatesCount();
    const bool wasRing = IsClosedShape(*main);
    for (const TCadPoint3D& p : extension.Points)
        main->InsertVertex(extension.AtStart ? 0 : main->CoordinatesCount(), p);
    // A single segment may be an element that takes no vertices, and a flat line takes no other heights. A ring may be
    // closed in the host, and would stay so.
    if (countBefore == 2 || wasRing || !TPointListTools::HasUniformZ(main->Coordinates()))
        return ReplaceByWhole({handle, joined}, main);

    HostEdit edit;
    const HostValue element = CadGetElementByHandle(handle);
    for (int count = countBefore; const TCadPoint3D& p : extension.Points)
        HostEdit::Expect(CadInsertVertex(element, extension.AtStart ? 1 : ++count, p) == 1);
    if (!main->Get_XDataString().isEmpty()) edit.WriteAttributes({main});
    if (Morvel().Config.AttributeMode) edit.MapToChange();
    edit.Delete({joined});
    if (Morvel().Config.AttributeMode) edit.Redirect({joined}, {handle});
    edit.Keep();
}

}  // namespace

std::optional<SplitParts> SplitOutline(const ICadModelPolylineEntity& outline, const TCadPoint3D& a,
                                       const TCadPoint3D& b, bool closeParts) {
    const auto opened = SplitPolylineAtPoint(outline, a);
    const auto parts = opened ? SplitPolylineAtPoint(*opened->Part1, b) : std::nullopt;
    if (!parts || !parts->Part2) return std::nullopt;
    for (const Line& part : {parts->Part1, parts->Part2}) {
        part->Set_Closed(closeParts);
        if (closeParts && std::abs(part->Area()) < 1e-6) return std::nullopt;  // both points on one side
    }
    for (const Ref<ICadModelEntity>& hole : HolesOf(outline))
        (LiesIn(*hole, *parts->Part2) ? parts->Part2 : parts->Part1)->Interiors()->AddObject(hole->Copy());
    return parts;
}

void BreakElement(const QString& handle) {
    const HostCommand command(u"Podziel"_s);
    RequireObjects();
    const Ref<ICadModelEntity> element =
        handle.isEmpty() ? PickEntity(u"Wskaż element:"_s) : CadReadElementByHandle(handle);
    if (!element && handle.isEmpty()) return;
    const Line line = AsStraightLine(element);
    if (!line) return Prompt(kUnsupported);

    const auto automatic = line->Get_Closed() ? OfferAutomaticSplit(line->Get_XDataString()) : std::nullopt;
    const auto parts =
        automatic ? SplitOutline(*line, automatic->first, automatic->second, false) : SplitAtPickedPoints(*line);
    if (!parts || !parts->Part2) return Prompt(u"Błąd podczas dzielenia elementu."_s);

    const TPointList& side = parts->Part1->Coordinates();
    if (parts->Part1->Get_Closed() && !CutsOnlyLandOf(*line, side.FirstPoint(), side.LastPoint()))
        return ShowError(
            u"Linia podziału przecina otwór w powierzchni, np. dziedziniec, albo wychodzi poza jej obrys. "
            "Poprowadź ją inaczej albo narysuj obie części osobno."_s);

    const QString before = line->Get_Handle();
    Morvel().ShowElement(nullptr);
    KeepMultiline(before, {parts->Part1, parts->Part2});
    HostEdit edit;
    edit.Create({parts->Part1, parts->Part2});
    if (Morvel().Config.AttributeMode) edit.MapToChange();
    edit.Delete({before});
    if (Morvel().Config.AttributeMode) {
        // The two edges of a slope are still one object.
        if (automatic)
            edit.Redirect({before}, {parts->Part1->Get_Handle()});
        else
            ShareRelations(edit, before, *parts);
    }
    edit.Keep();
    Prompt(u"Element podzielono."_s + ToBeChecked(*line));
}

Line JoinSurfaces(const ICadModelPolylineEntity& main, const ICadModelPolylineEntity& joined) {
    TNvPolygonizer builder;
    builder.AddVectors(main.Coordinates(), true);
    builder.AddVectorsOrSubstarctIfExists(joined.Coordinates());
    builder.CreateJoinPolygons();
    const TNvPolygonizer::Polygons& polygons = builder.ResultPolygonsList();
    const auto outer = std::ranges::find(polygons, polygons.size(), [](const auto& p) { return p->Holes.size() + 1; });
    if (outer == polygons.end()) return nullptr;

    TCadPoint3DArray corners(main.Coordinates().begin(), main.Coordinates().end());
    corners.insert(corners.end(), joined.Coordinates().begin(), joined.Coordinates().end());
    const OriginalVertices original(std::move(corners));
    const Line surface = PolylineCopyWithPoints(main, original.Reversed((*outer)->Outline));
    surface->Set_Closed(true);
    for (const TNvPolygonizer::Polygon* hole : (*outer)->Holes)
        surface->Interiors()->Add3DPoly(original.Reversed(hole->Outline))->Set_Closed(true);
    for (const ICadModelPolylineEntity* part : {&main, &joined})
        for (const Ref<ICadModelEntity>& hole : HolesOf(*part)) surface->Interiors()->AddObject(hole->Copy());
    return surface;
}

std::optional<LineExtension> ExtensionByLine(Vertices main, Vertices joined) {
    if (main.size() < 2 || joined.size() < 2) return std::nullopt;
    for (const bool atStart : {true, false}) {
        const TCadPoint3D& end = atStart ? main.front() : main.back();
        if (end.Distance3D(joined.front()) < 0.001) return LineExtension{atStart, {joined.begin() + 1, joined.end()}};
        if (end.Distance3D(joined.back()) < 0.001) return LineExtension{atStart, {joined.rbegin() + 1, joined.rend()}};
    }
    return std::nullopt;
}

QString MergeReferenceLists(QString main, const QString& joined) {
    for (const QString& name : {u"rodzajPunkt"_s, u"rzednaObiektu"_s, u"idMaterialu"_s, u"punktGranicyDzialki"_s}) {
        const auto added = misc::TryGetXDataValuePrefixed(joined, name);
        if (!added || added->Value.isEmpty()) continue;
        const misc::XDataItem own =
            misc::TryGetXDataValuePrefixed(main, name).value_or(misc::XDataItem{added->Key, added->Qualifier, {}});
        QStringList list = own.Value.split(u'|', Qt::SkipEmptyParts);
        for (const QString& handle : added->Value.split(u'|', Qt::SkipEmptyParts))
            if (!list.contains(handle)) list << handle;
        misc::SetXDataValueOrdered(main, own.Key, own.Qualifier, list.join(u'|'), u';', joined);
    }
    return main;
}

void JoinElements() {
    const HostCommand command(u"Połącz"_s);
    RequireObjects();
    const Ref<ICadModelEntity> first = PickEntity(u"Wskaż element główny:"_s);
    if (!first) return;
    const Line main = AsStraightLine(first);
    if (!main) return Prompt(kUnsupported);
    const Ref<ICadModelEntity> second = PickOtherThan(*main);
    if (!second) return;
    const Line joined = AsStraightLine(second);
    if (!joined) return ShowError(kUnsupported);
    if (main->Get_Closed() != joined->Get_Closed()) return ShowError(u"Nieprawidłowa geometria."_s);
    if (!TakeOverAttributes(*main, *joined)) return;

    if (main->Get_Closed()) {
        if (!JoinAreas(*main, *joined)) return ShowError(u"Nie udało się utworzyć powierzchni."_s);
    } else {
        const auto extension = ExtensionByLine(main->Coordinates(), joined->Coordinates());
        if (!extension) return ShowError(u"Linie powinny się stykać."_s);
        Extend(main, joined->Get_Handle(), *extension);
    }
    Morvel().ShowElement(nullptr);
    Prompt(u"Element połączony."_s + ToBeChecked(*main) + AttributesLostWith(*joined, main->Get_XDataString()));
}

}  // namespace morvel
