#pragma once
#include "COMMON/CAD/model/ICadModel.h"

namespace cad {

// Visible itself and not on a layer that is off.
bool IsEntityVisible(const ICadModelEntity& entity);

// One by one; with `searchInside` also the texts of symbols and the members of complex entities, each before the next
// item. Letter case counts, and an empty handle names nothing.
Ref<ICadModelEntity> FindEntityByHandle(const ICadModelEntitiesCollection& entities, const QString& handle,
                                        bool searchInside);
// The same from `recentIndex` on, then from the beginning; it remembers where the entity was found. Handles that are
// asked for in the order of the drawing thus cost one step each.
Ref<ICadModelEntity> FindEntityByHandleFromIndex(const ICadModelEntitiesCollection& entities, const QString& handle,
                                                 bool searchInside, int& recentIndex);

}  // namespace cad
