#pragma once
#include "COMMON/CAD/model/ICadModel.h"

namespace cad {

// Visible itself and not on a layer that is off.
bool IsEntityVisible(const ICadModelEntity& entity);

// By the collection's index; with `searchInside`, where no item has the handle, also among the texts of symbols and the
// members of complex entities. Letter case counts, and an empty handle names nothing.
Ref<ICadModelEntity> FindEntityByHandle(const ICadModelEntitiesCollection& entities, const QString& handle,
                                        bool searchInside);
// For a handle that several have: walks from `recentIndex` on, then from the beginning, and remembers where it stopped.
Ref<ICadModelEntity> FindEntityByHandleFromIndex(const ICadModelEntitiesCollection& entities, const QString& handle,
                                                 bool searchInside, int& recentIndex);

}  // namespace cad
