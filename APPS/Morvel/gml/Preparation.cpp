#include "APPS/Morvel/gml/Preparation.h"

#include "APPS/Morvel/gml/Edition.h"
#include "APPS/Morvel/gml/GeometryWriter.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/objects/Copies.h"
#include "COMMON/CAD/tools/Complexes.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/Region.h"
#include "COMMON/Misc/attributes/Gml.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;
using misc::GetXDataValue;
using misc::SetXDataValue;

namespace morvel::gml {
namespace {

constexpr double kMillimetre = 0.001, kChord = 0.01;
const QString kDirection = u"poliliniaKierunkowa"_s;

bool HasCodeOf(const QString& attributes, std::span<const QStringView> codes) {
    const QString code = GetXDataValue(attributes, u"KOD");
    return std::ranges::any_of(codes, [&](QStringView begin) { return code.startsWith(begin); });
}

void CompleteDrawnObject(const EntityRef& entity) {
    QString attributes = entity->Get_XDataString();
    if (!GmlUniformMeasurementDate.isEmpty() && attributes.contains(u"dataPomiaru="))
        SetXDataValue(attributes, u"dataPomiaru"_s, GmlUniformMeasurementDate);
    if (cad::IsPolylineEntity(*entity) && HasCodeOf(attributes, GmlEdition::The().DirectedCodes) &&
        GetXDataValue(attributes, kDirection).isEmpty())
        if (const auto points = PointsOf(entity); points.size() > 1)
            SetXDataValue(attributes, kDirection, XyzText(std::span(points).first(2)));
    entity->Set_XDataString(attributes);
}

bool IsSlopeLayer(const QString& layer) {
    return layer.startsWith(u"BUBZ") || layer.startsWith(u"OTRK") || layer.startsWith(u"OTRU") ||
           layer.contains(u"Skarpa") || layer.contains(u"Grobla") || layer.contains(u"przeciwpowodziowy");
}

bool IsBefore(const cad::PolylinePoint& a, const cad::PolylinePoint& b, cad::Vertices line) {
    const TCadPoint3D& start = line[a.Index - 1];
    return a.Index != b.Index ? a.Index < b.Index
                              : start.DistanceHorizontal(a.Point) < start.DistanceHorizontal(b.Point);
}

// The piece of the line from one place on it to another, either way.
cad::TCadPoint3DArray PieceOf(cad::Vertices line, const cad::PolylinePoint& from, const cad::PolylinePoint& to) {
    cad::TCadPoint3DArray piece{from.Point};
    for (int i = from.Index; i < to.Index; ++i) piece.push_back(line[i]);
    for (int i = from.Index; i > to.Index; --i) piece.push_back(line[i - 1]);
    piece.push_back(to.Point);
    return piece;
}

void MarkSlopeEnds(QString& attributes, const cad::TCadPoint3DArray& top, const cad::TCadPoint3DArray& bottom) {
    const int year = GmlEdition::The().Year;
    if (year == 2013) {
        SetXDataValue(attributes, u"poczatekDoluSkarpy"_s, u"(gml:pos="_s + FormatGmlPos(bottom.front()) + u')');
        return SetXDataValue(attributes, u"koniecDoluSkarpy"_s, u"(gml:pos="_s + FormatGmlPos(bottom.back()) + u')');
    }
    const QString slope = year == 2015 && attributes.contains(u"LINK=") ? u"GoryKolejnejSkarpy"_s : u"GorySkarpy"_s;
    SetXDataValue(attributes, u"poczatek"_s + slope, NorthEastText(top.front()));
    SetXDataValue(attributes, u"koniec"_s + slope, NorthEastText(top.back()));
}

// Null when the two enclose nothing.
EntityRef SurfaceBetween(Entity& line, Entity& parent) {
    const cad::TCadPoint3DArray own = cad::TracePoints(line, kChord);
    cad::TCadPoint3DArray back = cad::TracePoints(parent, kChord);
    if (own.size() < 2 || back.size() < 2) return nullptr;
    const auto first = cad::NearestPointOnPolyline(back, own.front()),
               last = cad::NearestPointOnPolyline(back, own.back());
    if (first.Index < 1 || last.Index < 1) return nullptr;
    QString attributes = line.Get_XDataString();
    misc::DeleteXDataValue(attributes, u"->"_s);
    if (IsSlopeLayer(line.Get_LayerName())) {
        back = PieceOf(back, last, first);
        MarkSlopeEnds(attributes, own, back);
    } else {
        if (!IsBefore(last, first, back)) std::ranges::reverse(back);
        if (HasCodeOf(attributes, GmlEdition::The().WallCodes)) SetXDataValue(attributes, kDirection, XyzText(own));
        parent.Set_Selected(true);
    }
    // The ends of the line stay, even in a straight side: the attributes name them.
    cad::TPointList front(own), rest(back);
    for (cad::TPointList* side : {&front, &rest}) cad::TPointListTools::SimplifyPolyline(*side, false, kMillimetre);
    for (const TCadPoint3D& p : rest)
        if (p.DistanceHorizontal(front.LastPoint()) > kMillimetre && p.DistanceHorizontal(own.front()) > kMillimetre)
            front.AddPoint(p);
    const auto surface = cad::PolylineCopyWithPoints(line, front);
    surface->Set_Closed(true);
    surface->Set_XDataString(attributes);
    return surface;
}

// Unlike cad::ComplexToPolygonWithInteriors(): a hole may be a circle or touch the outline, and an island in it is a
// part.
EntityRef WithHoles(const EntityRef& complex) {
    std::vector<EntityRef> areas;
    for (const EntityRef& part : PartsOf(complex)) {
        const auto around = std::ranges::find_if(areas, [&](const EntityRef& area) { return IsHoleOf(part, area); });
        if (around == areas.end()) {
            areas.push_back(part);
            continue;
        }
        if (!cad::IsPolylineEntity(**around)) *around = LineOf(PathOf(**around), true);
        As<cad::ICadModelPolylineEntity>(*around)->Interiors()->AddObject(part);
    }
    const EntityRef whole = areas.size() == 1 ? areas[0] : ComplexOf(areas);
    whole->CopyPropertiesFromEntity(*complex);
    whole->Set_Handle(complex->Get_Handle());
    whole->Set_XDataString(complex->Get_XDataString());
    return whole;
}

}  // namespace

bool IsHoleOf(const EntityRef& part, const EntityRef& area) {
    const auto box = area->GetBoundingBox();
    if (!box || !HolesOf(part).empty() || !cad::IsClosedShape(*part) || !cad::IsClosedShape(*area) ||
        !part->IsInsideRect(TCadPoint3D(box->Min).AddXYZ(-kChord, -kChord, 0),
                            TCadPoint3D(box->Max).AddXYZ(kChord, kChord, 0)))
        return false;
    const TCadPoint3D inside = cad::PointInside(cad::TraceRings(*part, kChord));
    return cad::IsPointInsideEntity(*area, inside.X, inside.Y);
}

void PrepareEntitiesForGml(const Ref<cad::ICadModelEntities>& entities) {
    for (int i = entities->Count() - 1; i >= 0; --i) {
        const EntityRef entity = entities->Item(i);
        if (entity->Get_EntityType() == cad::kText) continue;
        if (!misc::HasGeomReference(entity->Get_XDataString())) CompleteDrawnObject(entity);
        if (!cad::IsPolylineEntity(*entity)) continue;
        const EntityRef parent =
            cad::FindEntityByHandle(*entities, GetXDataValue(entity->Get_XDataString(), u"->"), false);
        if (!parent || parent == entity || !cad::IsPolylineEntity(*parent)) continue;
        if (const EntityRef surface = SurfaceBetween(*entity, *parent)) entities->Put(i, surface);
    }
    cad::GiveLonePartsToCopies(*entities);
    cad::GroupLinkedEntitiesIntoComplexes(entities);
    for (int i = 0; i < entities->Count(); ++i)
        if (const EntityRef entity = entities->Item(i); entity->Get_EntityType() == cad::kComplex)
            if (const QString kind = GetXDataValue(entity->Get_XDataString(), kKindKey);
                kind.isEmpty() || DimensionOfKind(kind) != 1)
                entities->Put(i, WithHoles(entity));
}

}  // namespace morvel::gml
