#include "COMMON/CAD/tools/EntityQueries.h"

#include <QSet>

#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/CAD/model/Entities.h"

namespace cad {
namespace {

Ref<ICadModelTextEntities> AttributesOf(const Ref<ICadModelEntity>& entity) {
    const auto symbol = As<ICadModelSymbolEntity>(entity);
    return symbol && symbol->HasAttributes() ? symbol->GetAttributes() : nullptr;
}

class LayerNames {
public:
    void AddAll(const ICadModelEntitiesCollection& entities) {
        for (const Ref<ICadModelEntity>& entity : entities) {
            Add(entity->Get_LayerName());
            if (const auto attributes = AttributesOf(entity)) AddAll(*attributes);
            const auto text = As<ICadModelTextEntity>(entity);
            if (const auto leader = text ? text->Get_Leader() : nullptr) Add(leader->Get_LayerName());
        }
    }
    QStringList Names;

private:
    void Add(const QString& name) {
        const auto before = fKnown.size();
        fKnown.insert(name.toCaseFolded());
        if (fKnown.size() > before) Names.append(name);
    }
    QSet<QString> fKnown;
};

// With what belongs to it but stands elsewhere: texts of symbols.
std::optional<Box> ReachOf(const Ref<ICadModelEntity>& entity) {
    std::optional<Box> reach;
    const auto add = [&](const Box& box) {
        if (!reach) reach = box;
        *reach = {std::min(reach->MinX, box.MinX), std::min(reach->MinY, box.MinY), std::max(reach->MaxX, box.MaxX),
                  std::max(reach->MaxY, box.MaxY)};
    };
    const auto addAll = [&](const ICadModelEntitiesCollection& parts) {
        for (const Ref<ICadModelEntity>& part : parts)
            if (const auto box = ReachOf(part)) add(*box);
    };
    if (const auto box = entity->GetBoundingBox()) add(Box::Around(box->Min, box->Max));
    if (const auto attributes = AttributesOf(entity)) addAll(*attributes);
    if (const auto complex = As<ICadModelComplexEntity>(entity)) addAll(*complex->Get_Members());
    return reach;
}

}  // namespace

Ref<ICadModelEntity> FindEntityByHandlePart(const ICadModelEntitiesCollection& entities, const QString& part) {
    if (part.isEmpty()) return nullptr;
    return entities.ForEach([&](const Ref<ICadModelEntity>& entity) {
        if (entity->Get_Handle().contains(part)) return entity;
        const auto attributes = AttributesOf(entity);
        return attributes ? FindEntityByHandlePart(*attributes, part) : nullptr;
    });
}

QString GetTextOfEntityByHandle(const ICadModelEntitiesCollection& entities, const QString& handle) {
    const auto text = As<ICadModelTextEntity>(FindEntityByHandle(entities, handle, true));
    return text ? text->Get_TextString() : QString();
}

QStringList CollectLayerNames(const ICadModelEntitiesCollection& entities) {
    LayerNames names;
    names.AddAll(entities);
    return names.Names;
}

QString LayerNamesText(const ICadModelLayers& layers) {
    QStringList names;
    for (int i = 0; i < layers.Count(); ++i) names.append(layers.Item(i)->Get_Name());
    return names.join(u"\r\n"_qs).trimmed();
}

Ref<ICadModelEntities> FilterEntitiesByLayer(const QString& layerName, const ICadModelEntitiesCollection& entities) {
    const auto found = std::make_shared<CmEntities>();
    for (const Ref<ICadModelEntity>& entity : entities)
        if (entity->Get_LayerName() == layerName) found->InternalAdd(entity);
    return found;
}

Ref<ICadModelTextEntity> FindNearestFreeText(const ICadModelEntitiesCollection& entities, const QString& layerName,
                                             double x, double y, double height) {
    double nearest = ReachOfFreeTexts(height);
    Ref<ICadModelTextEntity> found;
    for (const Ref<ICadModelEntity>& entity : entities) {
        if (entity->Get_EntityType() != kText || !entity->Get_XDataString().isEmpty() ||
            entity->Get_LayerName().compare(layerName, Qt::CaseInsensitive) != 0)
            continue;
        const auto text = As<ICadModelTextEntity>(entity);
        const double distance = text->GetDestinationPoint().DistanceHorizontal({x, y});
        if ((height != 0 && text->Get_Height() != height) || !(distance < nearest)) continue;
        nearest = distance;
        found = text;
    }
    return found;
}

std::optional<TCadPoint3D> GetEntityReferencePoint(const ICadModelEntity& entity) {
    switch (entity.Get_EntityType()) {
        case kPolyline:
        case kPolyarc: {
            const TPointList& vertices = dynamic_cast<const ICadModelPolylineEntity&>(entity).Coordinates();
            return vertices.Count() > 0 ? std::optional(vertices.FirstPoint()) : std::nullopt;
        }
        case kArc:
        case kCircle:
        case kPoint:
        case kSymbol:
        case kText:
            return dynamic_cast<const ICadModelInsertionPointEntity&>(entity).Get_InsertionPoint();
        case kComplex: {
            const auto members = dynamic_cast<const ICadModelComplexEntity&>(entity).Get_Members();
            return members->IsEmpty() ? std::nullopt : GetEntityReferencePoint(*members->Item(0));
        }
        default:
            return {};
    }
}

std::optional<TCadPoint3D> GetFirstReferencePoint(const ICadModelEntitiesCollection& entities) {
    const auto placeOf = [&](int index) {
        const auto entity = entities.Item(index);
        auto p = entity ? GetEntityReferencePoint(*entity) : std::nullopt;
        if (p && p->X == 0 && p->Y == 0) p.reset();
        return p;
    };
    if (entities.IsEmpty()) return {};
    if (const auto p = placeOf(entities.Count() / 2)) return p;
    for (int i = entities.Count() - 1; i >= 0; --i)
        if (const auto p = placeOf(i)) return p;
    return {};
}

// ------------------------------------------------------------------------------------------------------------- nearby

static Ref<ICadModelEntity> FindClosestIn(ICadModelDocument& document, const TCadPoint3D& min, const TCadPoint3D& max,
                                          bool includeLinear, bool includeTexts, bool includeSymbols) {
    const auto set = As<ICadModelSelectionSet>(document.Get_SelectionSets()->Add(u"tmpss"_qs));
    set->Select(kCrossing, min, max, includeLinear, includeTexts, includeSymbols);
    const auto closest = set->GetClosestEntity(MidPoint(min, max), true);
    set->Delete();
    return closest;
}

Ref<ICadModelEntity> FindClosestEntityInSquare(ICadModelDocument& document, bool includeLinear, bool includeTexts,
                                               double x, double y, double halfSize, bool includeSymbols) {
    return FindClosestIn(document, {x - halfSize, y - halfSize}, {x + halfSize, y + halfSize}, includeLinear,
                         includeTexts, includeSymbols);
}

Ref<ICadModelEntity> FindClosestEntityInRect(ICadModelDocument& document, double minX, double minY, double maxX,
                                             double maxY) {
    return FindClosestIn(document, {minX, minY}, {maxX, maxY}, true, true, true);
}

static std::vector<Box> TakeWithBoxes(const ICadModelEntitiesCollection& entities,
                                      std::vector<Ref<ICadModelEntity>>& taken) {
    std::vector<Box> boxes;
    for (const Ref<ICadModelEntity>& entity : entities)
        if (const auto reach = ReachOf(entity);
            reach && !std::isnan(reach->MinX + reach->MinY + reach->MaxX + reach->MaxY)) {
            boxes.push_back(*reach);
            taken.push_back(entity);
        }
    return boxes;
}

NearbyEntities::NearbyEntities(const ICadModelEntitiesCollection& entities)
    : fTree(TakeWithBoxes(entities, fEntities)) {}

Ref<ICadModelEntity> NearbyEntities::FindClosest(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint,
                                                 const Test& isWanted) const {
    const TCadPoint3D middle = MidPoint(minPoint, maxPoint);
    double nearest = std::numeric_limits<double>::infinity();
    int found = -1;
    fTree.AnyOf(Box::Around(minPoint, maxPoint, kZeroLength), [&](int i) {
        const ICadModelEntity& entity = *fEntities[i];
        if ((isWanted && !isWanted(entity)) || !IsEntityVisible(entity)) return false;
        if (!entity.IsInsideRect(minPoint, maxPoint) && !entity.IsCrossingRect(minPoint, maxPoint)) return false;
        const auto point = entity.GetClosestPoint(middle);
        const double distance = point ? point->DistanceHorizontal(middle) : std::numeric_limits<double>::infinity();
        if (distance < nearest || (distance == nearest && i < found)) {
            nearest = distance;
            found = i;
        }
        return false;
    });
    return found < 0 ? nullptr : fEntities[found];
}

}  // namespace cad
