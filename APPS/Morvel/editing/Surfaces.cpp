#include "APPS/Morvel/editing/Surfaces.h"

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/editing/HostEdit.h"
#include "APPS/Morvel/gml/Items.h"
#include "APPS/Morvel/gml/Shapes.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/ElementHelpers.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/HostHelpers.h"
#include "COMMON/CAD/bridge/Senders.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/geometry/Polygonizer.h"
#include "COMMON/CAD/geometry/Polygons.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/Identifiers.h"
#include "COMMON/CAD/templates/EntityTemplates.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/DivideEntities.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/EntityQueries.h"
#include "COMMON/CAD/tools/Region.h"
#include "COMMON/Misc/attributes/Gml.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/system/Stepping.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

using namespace editing;
using Line = Ref<ICadModelPolylineEntity>;

const QString kFillTitle = u"Kreślenie wypełnienia"_s, kFillGroup = u"Szrafura"_s;

// An outline that has shrunk to a point stands for a single tree.
QString SymbolFor(const QString& name, Vertices outline) {
    const auto isAtFirst = [&](int i) { return outline[i].DistanceHorizontal(outline[0]) <= 0.05; };
    const bool isSingle = (name == u"pttl04" || name == u"otzk") && (outline.size() == 3 || outline.size() == 4) &&
                          isAtFirst(1) && isAtFirst(2);
    if (!isSingle) return name;
    return misc::SharedAttributeSettings().GesutSchemaVersion > 2 ? u"otzkj"_s : u"pttl05j"_s;
}

// Round the symbol's insertion point.
Box SymbolBox(const QString& name, const SymbolPattern& pattern) {
    TCadPoint3D min, max;
    if (!Morvel().GetBoundingBoxOfBlock(name, min, max)) {
        const double across = pattern.ColumnStep * 2 / 3, up = pattern.RowStep * 2 / 3;
        return {-across, -up, across, up};
    }
    return Box::Around(min.ScaleBy(Morvel().DefaultSymbolScale()), max.ScaleBy(Morvel().DefaultSymbolScale()));
}

bool Holds(const Region& area, const Box& box) {
    const double x = std::midpoint(box.MinX, box.MaxX), y = std::midpoint(box.MinY, box.MaxY);
    const TCadPoint3D points[] = {{box.MinX, box.MinY}, {x, box.MinY}, {box.MaxX, box.MinY}, {box.MaxX, y},
                                  {box.MaxX, box.MaxY}, {x, box.MaxY}, {box.MinX, box.MaxY}, {box.MinX, y}};
    return std::ranges::all_of(points, [&](const TCadPoint3D& p) { return area.Contains(p); });
}

// The nodes of a grid through `centre` that `accepts` takes, row by row.
TCadPoint3DArray GridNodes(Vertices outline, const TCadPoint3D& centre, const SymbolPattern& pattern,
                           const std::function<bool(const TCadPoint3D&)>& accepts) {
    const int period = pattern.Mode == u"H2" ? 2 : pattern.Mode == u"H4" ? 4 : 1;  // rows after which it repeats
    const auto firstLine = [&](double middle, double lowest, double step) {
        return middle - (std::trunc(std::trunc((middle - lowest) / step) / period) * period + period - 1) * step;
    };
    const auto [min, max] = TPointListTools::GetBoundingBox(outline);
    const TCadPoint3D origin{firstLine(centre.X, min.X, pattern.ColumnStep),
                             firstLine(centre.Y, min.Y, pattern.RowStep)};

    TCadPoint3DArray nodes;
    platform::Progress progress(kFillTitle);
    for (qint64 row = 0; origin.Y + row * pattern.RowStep <= max.Y; ++row) {
        const double shift = double((row + 1) * (period - 1) % period) / period;
        for (qint64 column = 0; origin.X + (column - shift) * pattern.ColumnStep <= max.X; ++column) {
            progress.Step();
            const TCadPoint3D node{origin.X + (column - shift) * pattern.ColumnStep, origin.Y + row * pattern.RowStep};
            if (accepts(node)) nodes.push_back(node);
        }
    }
    return nodes;
}

TCadPoint3DArray FillPlaces(const Region& area, const QString& symbol, const SymbolPattern& pattern,
                            const std::function<bool(const Box&)>& isFree) {
    const TCadPoint3DArray& outline = area.Outlines().front();
    const TCadPoint3D centre = TPointListTools::CenterOfMass(outline);
    const bool isInside = PointInPolygon(outline, centre);
    if (pattern.Mode == u"C") return {isInside ? centre : PolygonLabelPoint(outline).value_or(centre)};
    const bool isGrid = pattern.Mode == u"H" || pattern.Mode == u"H2" || pattern.Mode == u"H4";
    if (!isGrid || !(pattern.RowStep > 0 && pattern.ColumnStep > 0) || !isInside) return {};

    const Box around = SymbolBox(symbol, pattern);
    const TCadPoint3DArray nodes = GridNodes(outline, centre, pattern, [&](const TCadPoint3D& p) {
        const Box box{p.X + around.MinX, p.Y + around.MinY, p.X + around.MaxX, p.Y + around.MaxY};
        return Holds(area, box) && isFree(box);
    });
    return nodes.empty() ? TCadPoint3DArray{centre} : nodes;
}

Ref<ICadModelEntities> FillByCall(const UserCall& call, const ICadModelEntity& outline,
                                  const ICadModelEntitiesCollection* context) {
    if (call.Args.size() != 2 && call.Args.size() != 4) return nullptr;
    const SymbolPattern pattern{call.Args[1].trimmed(), call.Number(2, 0), call.Number(3, 0)};
    return PlaceSymbolInOutline(call.TemplateOf(0), pattern, outline, context, !context);
}

// Neighbours become one hole: the rings of an area may not share a side.
void AddHolesOf(const TNvPolygonizer::Polygon& polygon, ICadModelPolylineEntity& surface) {
    TNvPolygonizer holes;
    for (const TNvPolygonizer::Polygon* hole : polygon.Holes) holes.AddVectorsOrSubstarctIfExists(hole->Outline);
    holes.CreatePolygons();
    for (const auto& hole : holes.ResultPolygonsList()) surface.Interiors()->Add3DPoly(hole->Outline)->Set_Closed(true);
}

// An area that stays keeps its holes, so the one beside it gets copies.
void TakeHolesAlong(const ICadModelEntities& areas) {
    for (const Ref<ICadModelEntity>& hole : FreshCache()) {
        const QString link = misc::GetXDataValue(hole->Get_XDataString(), u"LINK");
        const auto area = As<ICadModelPolylineEntity>(FindEntityByHandle(areas, link, false));
        if (area && IsClosedShape(*hole)) area->Interiors()->AddObject(hole->Copy());
    }
}

// The old elements take the new geometry, and so keep their identity.
void ReplaceInPlace(HostEdit& edit, const QStringList& sources, const std::vector<Line>& lines) {
    const HostValue model = UstnActiveModel();
    QStringList passing;  // to which the holes are linked
    std::vector<Ref<ICadModelEntity>> withAttributes;
    for (qsizetype i = 0; const Line& line : lines) {
        const HostValue fresh = CadGetElementByHandle(line->Get_Handle());
        model("RemoveElement", fresh);
        model("ReplaceElement", CadGetElementByHandle(sources[i]), fresh);
        passing << line->Get_Handle();
        line->Set_Handle(sources[i++]);
        if (!line->Get_XDataString().isEmpty()) withAttributes.push_back(line);
    }
    edit.WriteAttributes(withAttributes);
    if (std::ranges::any_of(lines, [](const Line& line) { return !line->Interiors()->IsEmpty(); }))
        edit.Redirect(passing, sources);
}

void TakePlaceOfSources(const QStringList& sources, const std::vector<Line>& lines, int mode) {
    HostEdit edit;
    if (mode == kReplaceSource && Bridge().HasUstnObjects()) {
        ReplaceInPlace(edit, sources, lines);
    } else if (mode != kKeepSource) {
        edit.MapToChange();
        edit.Delete(sources);
        QStringList made;
        for (const Line& line : lines) made << line->Get_Handle();
        edit.Redirect(sources, made);
    }
    edit.Keep();
}

}  // namespace

Line DetectSurfaceAtPoint(const QString& coverSet, double x, double y) {
    const Connection connection;
    TNvPolygonizer builder;
    for (const Ref<ICadModelEntity>& entity : FreshCache()) {
        if (!IsPolylineEntity(*entity)) continue;
        if (!coverSet.isEmpty() &&
            Morvel().GetTemplateForEntity(*entity, Morvel().Config.AttributeMode).CoverSet != coverSet)
            continue;
        const Line chords = EntityToPolylineApprox(*entity, 0.01);
        AddEntityEdgesToPolygonizer(builder, chords ? *chords : *entity);
    }
    builder.CreatePolygons();
    for (const auto& polygon : builder.ResultPolygonsList()) {
        if (!PolygonWithHolesContains(*polygon, true, x, y)) continue;
        const Line surface = std::make_shared<CmEntities>()->Add3DPoly(polygon->Outline);
        surface->Set_Closed(true);
        AddHolesOf(*polygon, *surface);
        return surface;
    }
    return nullptr;
}

void CloseAsItsTemplateSays(ICadModelPolylineEntity& line) {
    if (!IsClosedShape(line)) return;
    const int dimension = gml::DimensionOfKind(misc::GetXDataValue(line.Get_XDataString(), gml::kKindKey));
    const QString drawnAs = Morvel().GetTemplateForEntity(line).GeometryType;
    const bool isSurface = dimension > 0       ? dimension == 2
                           : line.Get_Closed() ? drawnAs != u"Linear"
                                               : drawnAs == u"Shape";
    if (isSurface == line.Get_Closed()) return;
    if (isSurface)
        line.DeleteVertex(line.CoordinatesCount() - 1);
    else
        line.AppendVertex(line.Coordinates()[0]);
    line.Set_Closed(isSurface);
}

void DrawByDetectingSurface() {
    const TCadObjTemplate t = Morvel().ActiveTemplate();
    if (!IsTemplateAssigned(t) || !IsLinearTemplate(t))
        return ShowError(u"Wybierz najpierw z listy obiekt liniowy lub powierzchniowy."_s);
    const HostCommand command(t.Description);
    const auto point = PickPoint(u"Wskaż punkt wewnątrz powierzchni"_s);
    if (!point) return;
    const Line surface = DetectSurfaceAtPoint(t.CoverSet, point->X, point->Y);
    if (!surface) return Prompt(u"Nie znaleziono powierzchni w tym punkcie."_s);
    ApplyTemplateToEntity(*surface, t, true);
    if (!HostEdit::CreateIfWanted({surface}, [] { return Confirm(u"Wykryto powierzchnię. Kontynuować?"_s); })) return;
    Morvel().CompleteNewElement(t, surface->Get_Handle(), surface->Interiors().get());
}

Ref<ICadModelEntities> PlaceSymbolInOutline(const TCadObjTemplate& t, const SymbolPattern& pattern,
                                            const ICadModelEntity& outline, const ICadModelEntitiesCollection* context,
                                            bool interactive) {
    Rings rings = TraceRings(outline, 0.1);
    if (rings.empty() || rings.front().empty()) return nullptr;
    const QString name = SymbolFor(t.SymbolName, rings.front());
    const bool givesWay = Morvel().Config.SmartFills && (interactive || context) && pattern.Mode != u"C";
    if (interactive) {
        Morvel().MrvLoadBlockDef(name);
        CadShowCommandPrompt(kFillTitle, u"Trwa analiza obszaru..."_s);
        context = givesWay && !FreshCache().IsEmpty() ? Morvel().EntitiesCache.get() : nullptr;
    }
    std::optional<NearbyEntities> others;
    if (givesWay && context) others.emplace(*context);
    const TCadPoint3DArray places = FillPlaces(Region(std::move(rings)), name, pattern, [&](const Box& box) {
        if (others) return !others->FindClosest({box.MinX, box.MinY}, {box.MaxX, box.MaxY});
        return !givesWay || CadIsRectangleEmpty(box.MinY, box.MinX, box.MaxY, box.MaxX) != 0;
    });
    if (interactive) CadShowCommandPrompt(kFillTitle, u"Proszę czekać..."_s);
    if (places.empty()) return nullptr;

    TCadObjTemplate scaled = t;
    scaled.SymbolScale *= Morvel().DefaultSymbolScale();
    const Ref<ICadModelEntities> symbols = std::make_shared<CmEntities>();
    for (const TCadPoint3D& p : places) ApplyTemplateToEntity(*symbols->InsertBlock(p, name, 1, 1, 1, 0), scaled, true);
    symbols->Set_Handle(kFillGroup);
    return symbols;
}

void DrawSymbolFill(const UserCall& call) {
    const bool followsPlacement = call.Template.UserCommand.isEmpty();
    const Ref<ICadModelEntity> outline = WithItsHoles(
        followsPlacement ? CadReadElementByHandle(Bridge().LastElementHandle) : PickEntity(u"Wskaż obrys:"_s));
    if (const auto symbols = outline ? FillByCall(call, *outline, nullptr) : nullptr)
        DrawInHost(symbols, HostBatch::Fill(kFillGroup));
    Prompt({});
}

void SymbolFillOfElement(const UserCall& call, const OnElement& element) {
    const Ref<ICadModelEntities> symbols = FillByCall(call, *element.Source, &element.Reference);
    if (!symbols) return;
    element.Result.AddCollection(*symbols);
    element.Result.Set_Handle(kFillGroup);
}

int ArcsToPolylinesRun(bool onlySelected, int mode, double largestSagitta,
                       const std::function<bool(int count)>& isWanted) {
    const QString title = u"Zamiana łuków na polilinie"_s;
    const HostCommand command(title, HostCommand::kPaletteStays);
    const Ref<ICadModelEntities> entities = ReadDrawing(onlySelected);
    if (mode == kKeepSource) TakeHolesAlong(*entities);
    QStringList sources;
    std::vector<Line> lines;
    platform::Progress progress(title, entities->Count());
    for (const Ref<ICadModelEntity>& entity : *entities) {
        progress.Step();
        const QString attributes = entity->Get_XDataString();
        if (mode == kKeepSource && attributes.startsWith(u"LINK=")) continue;  // its object would have it twice
        if (const Line line = EntityToPolylineApprox(*entity, largestSagitta)) {
            line->Set_XDataString(mode == kKeepSource ? WithoutIdentity(attributes) : attributes);
            lines.push_back(line);
            sources << entity->Get_Handle();
        }
    }
    if (lines.empty()) return 0;

    const int count = int(lines.size());
    const auto created = HostEdit::CreateIfWanted(lines, [&] { return isWanted(count); });
    if (!created) return 0;
    try {
        TakePlaceOfSources(sources, lines, mode);
    } catch (const std::exception&) {
        CadDeleteElementsByHandles(*created);
        throw;
    }
    return count;
}

}  // namespace morvel
