#pragma once
#include "COMMON/CAD/dxf/WrittenObjects.h"
#include "COMMON/CAD/exchange/DrawEntities.h"

// What both ways of drawing entities do alike.
namespace cad::drawing {

inline QString LinkTo(const QString& handle) { return handle.isEmpty() ? QString() : "LINK=" + handle; }

// Copies of an area's holes that look like it and are linked to its element; none for other entities.
std::vector<Ref<ICadModelEntity>> HolesOf(const Ref<ICadModelEntity>& entity, const QString& handle);

bool HasHeights(const ICadModelVertexListEntity& line);
int HostColorOf(const ICadModelEntity& entity);

}  // namespace cad::drawing
