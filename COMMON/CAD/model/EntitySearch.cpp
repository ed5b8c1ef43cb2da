/*
 * Answers whether an entity shows and finds entities by handle. One lookup asks the collection
 * itself; the other first uses that lookup as a gate, then walks the items in a circle, descending
 * into symbols and complex entities through the same lookup.
 */
#include "COMMON/CAD/model/EntitySearch.h"

#include <algorithm>

#include "COMMON/CAD/model/Collection.h"

namespace cad {
namespace {

Ref<ICadModelEntity> FindIn(const ICadModelEntitiesCollection& entities, int index, const QString& handle,
                            bool searchInside) {
    const Ref<ICadModelEntity> entity = entities.Item(index);
    // A null item, an object that is no entity, ends here as no match.
    if (!entity || entity->Get_Handle() == handle) return entity;
    if (!searchInside) return nullptr;
    switch (entity->Get_EntityType()) {
        case kSymbol: {
            const auto symbol = As<ICadModelSymbolEntity>(entity);
            return symbol->HasAttributes() ? FindEntityByHandle(*symbol->GetAttributes(), handle, true) : nullptr;
        }
        case kComplex:
            return FindEntityByHandle(*As<ICadModelComplexEntity>(entity)->Get_Members(), handle, true);
        default:
            return nullptr;
    }
}

}  // namespace

bool IsEntityVisible(const ICadModelEntity& entity) {
    if (!entity.Get_Visible()) return false;
    const auto layer = entity.GetLayer();
    // An entity without a layer counts as visible.
    return !layer || layer->Get_LayerOn();
}

Ref<ICadModelEntity> FindEntityByHandle(const ICadModelEntitiesCollection& entities, const QString& handle,
                                        bool searchInside) {
    const auto* inMemory = searchInside ? dynamic_cast<const CmCollection*>(&entities) : nullptr;
    return As<ICadModelEntity>(inMemory ? inMemory->HandleToObjectInside(handle) : entities.HandleToObject(handle));
}

Ref<ICadModelEntity> FindEntityByHandleFromIndex(const ICadModelEntitiesCollection& entities, const QString& handle,
                                                 bool searchInside, int& recentIndex) {
    // Stops an empty handle, which the comparison in FindIn would match with an entity that has
    // none.
    if (!FindEntityByHandle(entities, handle, searchInside)) return nullptr;
    // With 5 items, 3 visits 3, 4, 0, 1, 2; 5 or more wraps to 0. The item at recentIndex is
    // tested first, so repeating the call unchanged finds it again.
    const int count = entities.Count(), start = std::clamp(recentIndex, 0, count);
    for (int step = 0; step < count; ++step) {
        const int index = (start + step) % count;
        if (const auto found = FindIn(entities, index, handle, searchInside)) {
            recentIndex = index;
            return found;
        }
    }
    return nullptr;
}

}  // namespace cad
