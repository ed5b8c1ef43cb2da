#include "COMMON/CAD/tools/Complexes.h"

#include <QHash>
#include <cmath>
#include <numbers>

#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/model/ComplexEntity.h"
#include "COMMON/CAD/model/VertexEntities.h"
#include "COMMON/CAD/tools/Chain.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"

namespace cad {
namespace {

using Items = std::vector<Ref<ICadModelBaseObject>>;

Items ItemsOf(const ICadModelCollection& collection) {
    Items items;
    for (int i = 0; i < collection.Count(); ++i) items.push_back(collection.BaseItem(i));
    return items;
}

// All at once: single insertions and deletions would each move what follows. Null items are left out.
void Refill(ICadModelCollection& collection, const Items& items) {
    collection.Clear();
    for (const auto& item : items)
        if (item) collection.InternalAdd(item);
}

void TakePlaceOf(ICadModelEntity& entity, const ICadModelEntity& other) {
    entity.Set_Document(other.Get_Document());
    entity.Set_Owner(other.Get_Owner());
}

void TakeHandleAndAttributes(ICadModelEntity& entity, const ICadModelEntity& other) {
    entity.Set_Handle(other.Get_Handle());
    entity.Set_XDataString(other.Get_XDataString());
}

// ------------------------------------------------------------------------------------------------- to one polyline

ChainLink LinkOfArc(const ICadModelArcEntity& arc) {
    const double sweep = arc.Get_SweepAngle();
    const bool isFullCircle = std::abs(sweep) > 2 * std::numbers::pi - 1e-6;  // no single bulge can say that
    if (!isFullCircle) return {{arc.Get_StartPoint(), std::tan(sweep / 4)}, {arc.Get_EndPoint()}};
    const double half = std::tan(sweep / 8);
    return {{arc.Get_StartPoint(), half}, {arc.Get_MidPoint(), half}, {arc.Get_EndPoint()}};
}

// Empty for what has no two ends.
ChainLink LinkOf(const ICadModelEntity& entity) {
    if (entity.Get_EntityType() == kArc) return LinkOfArc(dynamic_cast<const ICadModelArcEntity&>(entity));
    const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(&entity);
    if (!line || line->Get_Closed()) return {};
    const auto* polyarc = dynamic_cast<const ICadModelPolyarcEntity*>(line);
    ChainLink link;
    for (int i = 0; i < line->CoordinatesCount(); ++i)
        link.push_back({line->Get_Vertex(i), polyarc ? polyarc->GetBulge(i) : 0});
    if (!link.empty()) link.back().Bulge = 0;
    return link;
}

Ref<ICadModelEntity> ChainMembers(const ICadModelEntities& members) {
    std::vector<ChainLink> links;
    for (int i = 0; i < members.Count(); ++i) {
        links.push_back(LinkOf(*members.Item(i)));
        if (links.back().empty()) return nullptr;
    }
    const auto chain = JoinChain(std::move(links));
    if (chain.empty()) return nullptr;
    const auto isPolyline = [](const Ref<ICadModelEntity>& member) {
        return member->Get_EntityType() == kPolyline ? nullptr : member;
    };
    if (!members.ForEach(isPolyline)) {
        const auto polyline = std::make_shared<CmPolylineEntity>();
        for (const ChainVertex& vertex : chain) polyline->AppendVertex(vertex.Point);
        return polyline;
    }
    const auto polyarc = std::make_shared<CmPolyarcEntity>();
    for (const auto& [p, bulge] : chain) polyarc->AddVertexB(p.X, p.Y, p.Z, bulge);
    return polyarc;
}

// Null unless all members are symbols without a name.
Ref<ICadModelPolylineEntity> LineThroughSymbols(const ICadModelEntities& members) {
    const auto line = std::make_shared<CmPolylineEntity>();
    for (int i = 0; i < members.Count(); ++i) {
        const auto symbol = As<ICadModelSymbolEntity>(members.Item(i));
        if (!symbol || !symbol->Get_Name().isEmpty()) return nullptr;
        line->AppendVertex(symbol->Get_InsertionPoint());
    }
    return line;
}

Ref<ICadModelEntity> WithoutBulges(const ICadModelEntity& entity) {
    if (entity.Get_EntityType() != kPolyarc || !IsStraightPolyline(entity)) return nullptr;
    const auto polyline = PolylineCopyWithPoints(entity, {});
    polyline->CopyGeometryFromEntity(entity);
    polyline->Set_Selected(entity.Get_Selected());
    return polyline;
}

// -------------------------------------------------------------------------------------------------------- grouping

// The ends of slopes that follow each other in one object are listed with "|" between them.
void MergeSlopes(QString& attributes, const QString& added) {
    const bool isNext = added.contains(u"poczatekGoryKolejnejSkarpy=");
    if (!isNext && !added.contains(u"poczatekGorySkarpy=")) return;
    for (const QString& key : isNext ? QStringList{u"poczatekGoryKolejnejSkarpy"_qs, u"koniecGoryKolejnejSkarpy"_qs}
                                     : QStringList{u"poczatekGorySkarpy"_qs, u"koniecGorySkarpy"_qs}) {
        const QString before = misc::GetXDataValue(attributes, key), value = misc::GetXDataValue(added, key);
        misc::SetXDataValue(attributes, key, before.isEmpty() && isNext ? value : before + u'|' + value);
    }
}

Ref<ICadModelComplexEntity> ComplexInPlaceOf(const Ref<ICadModelEntity>& entity) {
    const auto complex = std::make_shared<CmComplexEntity>();
    complex->CopyPropertiesFromEntity(*entity);
    TakeHandleAndAttributes(*complex, *entity);
    TakePlaceOf(*complex, *entity);
    entity->Set_XDataString({});
    complex->Get_Members()->AddObject(entity);
    return complex;
}

void JoinComplex(ICadModelComplexEntity& complex, const Ref<ICadModelEntity>& entity) {
    QString attributes = complex.Get_XDataString();
    MergeSlopes(attributes, entity->Get_XDataString());
    complex.Set_XDataString(attributes);
    entity->Set_XDataString({});
    const auto members = complex.Get_Members();
    members->Insert(std::min(members->Count(), 1), entity);
    entity->Set_Document(members->Get_Document());
    entity->Set_Owner(members);
}

// ------------------------------------------------------------------------------------------------------ flattening

using Parts = std::vector<Ref<ICadModelEntity>>;

Parts TakeHoles(const Ref<ICadModelEntity>& entity) {
    const auto area = As<ICadModelPolylineEntity>(entity);
    Parts holes;
    if (!area || !std::as_const(*area).Interiors()) return holes;
    for (const Ref<ICadModelEntity>& hole : *area->Interiors()) {
        hole->CopyPropertiesFromEntity(*entity);
        holes.push_back(hole);
    }
    area->Interiors()->Clear();
    return holes;
}

// What the entity consists of. Parts without a layer are drawn as the entity is, or as its first part.
Parts TakeApart(const Ref<ICadModelEntity>& entity) {
    Parts parts;
    const auto complex = As<ICadModelComplexEntity>(entity);
    if (!complex) {
        parts = TakeHoles(entity);
        parts.insert(parts.begin(), entity);
        return parts;
    }
    for (const Ref<ICadModelEntity>& member : *complex->Get_Members()) {
        const Parts inner = TakeApart(member);
        parts.insert(parts.end(), inner.begin(), inner.end());
    }
    for (const auto& part : parts)
        if (part->Get_LayerName().isEmpty())
            part->CopyPropertiesFromEntity(part == parts.front() ? *entity : *parts.front());
    return parts;
}

// ----------------------------------------------------------------------------------------------------------- holes

constexpr double kArcDeviation = 0.1;

// A closed line among the members of a complex entity; another kind of member has no points.
struct Ring {
    TCadPoint3DArray Points;
    Box Around{};
};

Ring RingOf(const ICadModelEntity& member) {
    if (!IsPolylineEntity(member) || !IsClosedShapeEx(member, false)) return {};
    Ring ring{TracePoints(member, kArcDeviation)};
    const auto [min, max] = TPointListTools::GetBoundingBox(ring.Points);
    ring.Around = Box::Around(min, max);
    return ring;
}

bool LiesIn(const Ring& inner, const Ring& outer) {
    return !inner.Points.empty() && inner.Around.Meets(outer.Around) &&
           TPointListTools::IsPointsInPolygon(outer.Points, inner.Points);
}

void TakeInteriors(ICadModelEntities& members) {
    Items items = ItemsOf(members);
    std::vector<Ring> rings;
    for (int i = 0; i < members.Count(); ++i) rings.push_back(RingOf(*members.Item(i)));
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (!items[i] || rings[i].Points.empty()) continue;
        for (std::size_t k = i + 1; k < items.size(); ++k)
            if (items[k] && LiesIn(rings[k], rings[i])) {
                As<ICadModelPolylineEntity>(items[i])->Interiors()->AddObject(items[k]);
                items[k] = nullptr;
            }
    }
    Refill(members, items);
}

}  // namespace

Ref<ICadModelEntity> ComplexEntityToPolyarc(const Ref<ICadModelEntity>& entity, bool symbolsToPolyline) {
    const auto complex = As<ICadModelComplexEntity>(entity);
    if (!complex) return WithoutBulges(*entity);
    const auto members = complex->Get_Members();
    if (members->IsEmpty()) return nullptr;
    if (members->Count() == 1) {
        const auto only = members->Item(0);
        members->Delete(0);
        return only;
    }
    if (const auto line = LineThroughSymbols(*members)) return symbolsToPolyline ? line : nullptr;
    return ChainMembers(*members);
}

void GroupLinkedEntitiesIntoComplexes(const Ref<ICadModelEntitiesCollection>& entities) {
    Items items = ItemsOf(*entities);
    const auto entityAt = [&](int i) { return As<ICadModelEntity>(items[i]); };
    const auto isText = [](const ICadModelEntity& entity) { return entity.Get_EntityType() == kText; };
    QHash<QString, int> places;  // of the first one with the handle
    for (int i = int(items.size()) - 1; i >= 0; --i)
        if (const auto entity = entityAt(i); entity && !isText(*entity)) places[entity->Get_Handle()] = i;

    for (int i = int(items.size()) - 1; i >= 0; --i) {
        const auto entity = entityAt(i);
        if (!entity || isText(*entity) || !entity->Get_XDataString().startsWith(u"LINK=")) continue;
        const QString handle = misc::GetXDataValue(entity->Get_XDataString(), u"LINK");
        const int place = handle.isEmpty() ? -1 : places.value(handle, -1);
        if (place < 0 || place == i) continue;
        auto target = As<ICadModelComplexEntity>(items[place]);
        if (!target) items[place] = target = ComplexInPlaceOf(entityAt(place));
        JoinComplex(*target, entity);
        items[i] = nullptr;
        if (places.value(entity->Get_Handle()) == i) places.remove(entity->Get_Handle());
    }
    Refill(*entities, items);
}

void FlattenComplexEntities(const Ref<ICadModelEntitiesCollection>& entities) {
    Items flat;
    const Items items = ItemsOf(*entities);
    for (std::size_t i = 0; i < items.size(); ++i) {
        const auto entity = As<ICadModelEntity>(items[i]);
        const Parts parts = entity ? TakeApart(entity) : Parts{};
        if (!entity) flat.push_back(items[i]);
        for (std::size_t m = 0; m < parts.size(); ++m) {
            flat.push_back(parts[m]);
            if (parts[m] == entity) continue;
            TakePlaceOf(*parts[m], *entity);
            TakeHandleAndAttributes(*parts[m], *entity);
            if (m == 0) continue;
            parts[m]->Set_Handle(u"cplx_%1_%2"_qs.arg(i).arg(m));
            parts[m]->Set_XDataString(u"LINK="_qs + entity->Get_Handle());
        }
    }
    Refill(*entities, flat);
}

void ComplexToPolygonWithInteriors(const Ref<ICadModelEntitiesCollection>& entities) {
    for (int i = 0; i < entities->Count(); ++i) {
        const auto complex = As<ICadModelComplexEntity>(entities->BaseItem(i));
        if (!complex) continue;
        const auto members = complex->Get_Members();
        TakeInteriors(*members);
        if (members->Count() != 1) continue;
        const auto only = members->Item(0);
        members->Clear();
        TakeHandleAndAttributes(*only, *complex);
        TakePlaceOf(*only, *complex);
        entities->Put(i, only);
    }
}

}  // namespace cad
