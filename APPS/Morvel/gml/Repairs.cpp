#include <QSet>

#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/Identity.h"
#include "APPS/Morvel/gml/Items.h"
#include "APPS/Morvel/gml/Preparation.h"
#include "APPS/Morvel/gml/Session.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/Gml.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;

namespace morvel::gml {
namespace {

constexpr double kReachOfBuilding = 6;

cad::Box BoxOf(const Entity& entity, double margin = 0) {
    if (const auto* point = dynamic_cast<const cad::ICadModelRotatedEntity*>(&entity))
        return cad::Box::Around(point->Get_InsertionPoint(), point->Get_InsertionPoint(), margin);
    const cad::Box3D box = entity.GetBoundingBox().value_or(cad::Box3D());
    return cad::Box::Around(box.Min, box.Max, margin);
}

std::vector<cad::Box> BoxesOf(const std::vector<EntityRef>& entities) {
    std::vector<cad::Box> boxes;
    for (const EntityRef& entity : entities) boxes.push_back(BoxOf(*entity));
    return boxes;
}

// What is history in the register says nothing: it neither gets relations nor is their target.
bool Says(const Entity& entity, std::initializer_list<QStringView> texts) {
    const QString attributes = entity.Get_XDataString();
    return std::ranges::any_of(texts, [&](QStringView text) { return attributes.contains(text); }) &&
           !IsHistory(attributes);
}

std::vector<EntityRef> ThoseThatSay(const Entities& entities, std::initializer_list<QStringView> texts) {
    std::vector<EntityRef> found;
    for (const EntityRef& entity : entities)
        if (Says(*entity, texts)) found.push_back(entity);
    return found;
}

bool IsImported(const Entity& entity) { return misc::HasGeomReference(entity.Get_XDataString()); }

bool IsArtificialHeightPoint(const Entity& entity) {
    return entity.Get_EntityType() == cad::kSymbol &&
           Says(entity, {u"rodzajPunktu=punktWysokosciowySztuczny", u"KOD=RTPW02"});
}

bool IsBdot500Object(const Entity& entity) {
    return Says(entity, {u"bdz:", u".BDOT500", u"KOD=BU", u"KOD=KT", u"KOD=OB", u"KOD=PT", u"KOD=RT"});
}

// In an imported object the item must stand where the schema has it.
void AddHeightPointRelation(Entity& object, const QString& handle) {
    const QString key = misc::SharedAttributeSettings().GesutHeightAttribute;
    QString attributes = object.Get_XDataString();
    if (const auto item = FindItem(attributes, key)) {
        attributes.insert(item->Text.end() - attributes.constData(), item->Value.isEmpty() ? handle : u'|' + handle);
    } else if (!IsImported(object)) {
        Append(attributes, ItemText(key, handle));
    } else {
        qsizetype pos = attributes.indexOf(kGeometryMark);
        for (const QString& next : {u"rodzajPrzepr"_s, u"rodzajTor"_s, u"rodzajBudInz"_s})
            if (const auto found = FindItem(attributes, next))
                pos = std::min<qsizetype>(pos, found->Text.begin() - attributes.constData());
        attributes.insert(pos, ItemText(key, handle) + u';');
    }
    object.Set_XDataString(attributes);
}

bool IsOnLine(const EntityRef& object, const TCadPoint3D& p) { return cad::PolylineHasVertexAt(*object, p.X, p.Y); }

bool IsInArea(const EntityRef& object, const TCadPoint3D& p) {
    return cad::IsClosedShape(*object) && cad::IsPointInsideEntity(*object, p.X, p.Y);
}

bool IsUnderSymbol(const EntityRef& object, const TCadPoint3D& p) {
    return object->Get_EntityType() == cad::kSymbol && !IsArtificialHeightPoint(*object) &&
           PointsOf(object)[0].DistanceHorizontal(p) == 0;
}

void Link(Entity& entity, const QString& key, const Entity& target) {
    QString attributes = entity.Get_XDataString();
    misc::SetXDataValue(attributes, key, target.Get_Handle());
    entity.Set_XDataString(attributes);
}

EntityRef BuildingOf(const EntityRef& part, const PlacedEntities& buildings) {
    const cad::TCadPoint3DArray points = PointsOf(part);
    const std::vector<EntityRef> near = buildings.Near(*part, kReachOfBuilding);
    for (const EntityRef& building : near)
        for (const TCadPoint3D& p : points)
            if (IsOnLine(building, p) || cad::IsPointInsideEntity(*building, p.X, p.Y)) return building;
    for (const EntityRef& building : near)
        for (const TCadPoint3D& corner : PointsOf(building))
            if (std::ranges::any_of(
                    points, [&](const TCadPoint3D& p) { return p.DistanceHorizontal(corner) < kReachOfBuilding; }))
                return building;
    return nullptr;
}

QString MissingBuildingKey(const QString& attributes) {
    const GmlEdition& edition = GmlEdition::The();
    for (const QStringView key : {edition.PartOfBuildingKey, edition.BlockOfBuildingKey})
        if (const auto item = misc::ParseXDataValue(attributes, key))
            return item->Value.isEmpty() && item->Qualifier.isEmpty() ? key.toString() : QString();
    return {};
}

}  // namespace

PlacedEntities::PlacedEntities(std::vector<EntityRef> entities)
    : fEntities(std::move(entities)), fTree(BoxesOf(fEntities)) {}

std::vector<EntityRef> PlacedEntities::Near(const Entity& entity, double margin) const {
    std::vector<int> found;
    fTree.AnyOf(BoxOf(entity, margin), [&](int i) { return found.push_back(i), false; });
    std::ranges::sort(found);
    std::vector<EntityRef> near;
    for (const int i : found) near.push_back(fEntities[i]);
    return near;
}

std::vector<EntityRef> FindUnreferencedHeightPoints(const Entities& entities) {
    std::vector<EntityRef> points;
    QSet<QString> named;
    for (const EntityRef& entity : entities) {
        if (IsArtificialHeightPoint(*entity)) points.push_back(entity);
        const QString handles = misc::GetXDataValueAnyPrefix(entity->Get_XDataString(),
                                                             misc::SharedAttributeSettings().GesutHeightAttribute);
        for (const QString& handle : handles.split(u'|', Qt::SkipEmptyParts)) named.insert(handle);
    }
    std::erase_if(points, [&](const EntityRef& point) { return named.contains(point->Get_Handle()); });
    return points;
}

void RepairHeightPointRelations(const std::vector<EntityRef>& objects, std::vector<EntityRef>& points,
                                bool forSurface) {
    std::vector<EntityRef> owners = objects;
    std::erase_if(owners,
                  [](const EntityRef& object) { return !IsBdot500Object(*object) || Says(*object, {u"KOD=KTUL"}); });
    const PlacedEntities placed(std::move(owners));
    const auto bind = [&](const EntityRef& point) {
        const std::vector<EntityRef> near = placed.Near(*point);
        for (const auto holds : {IsOnLine, IsInArea, IsUnderSymbol})
            for (const EntityRef& object : near) {
                // Between two imported objects the register would have had the relation.
                if ((!forSurface && IsImported(*object) && IsImported(*point)) || !holds(object, PointsOf(point)[0]))
                    continue;
                AddHeightPointRelation(*object, point->Get_Handle());
                return true;
            }
        return false;
    };
    for (auto point = points.rbegin(); point != points.rend(); ++point)
        if (bind(*point)) *point = nullptr;
    std::erase(points, nullptr);
}

void RepairManholeChambers(const Entities& entities) {
    const PlacedEntities chambers(ThoseThatSay(entities, {u"KOD=SUBP02_"}));
    for (const EntityRef& manhole : ThoseThatSay(entities, {u"KOD=SUUS22_01", u"KOD=SUUS22_1a", u"KOD=SUUS22_1b"})) {
        if (FindItem(manhole->Get_XDataString(), u"wlazKomora")) continue;
        const std::vector<EntityRef> near = chambers.Near(*manhole);
        const auto chamber = std::ranges::find_if(near, [&](const EntityRef& one) {
            return manhole->Get_EntityType() == cad::kSymbol && !(IsImported(*manhole) && IsImported(*one)) &&
                   IsInArea(one, PointsOf(manhole)[0]);
        });
        if (chamber != near.end())
            Link(*manhole, u"wlazKomora"_s, **chamber);
        else
            Report(u"Właz bez komory podziemnej"_s, TEntityError::kError, *manhole);
        if (chambers.IsEmpty()) return;
    }
}

void RepairBuildingRelations(const Entities& entities) {
    const QString code = u"KOD="_s + GmlEdition::The().BuildingCode.toString();
    std::optional<PlacedEntities> buildings;
    for (const EntityRef& part : entities) {
        const QString key = MissingBuildingKey(part->Get_XDataString());
        if (key.isEmpty()) continue;
        if (!buildings) buildings.emplace(ThoseThatSay(entities, {code}));
        if (const EntityRef building = BuildingOf(part, *buildings))
            Link(*part, key, *building);
        else
            Report(u"Obiekt bez relacji do budynku"_s, TEntityError::kError, *part);
        if (buildings->IsEmpty()) return;
    }
}

}  // namespace morvel::gml
