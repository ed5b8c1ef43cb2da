#pragma once
#include "COMMON/CAD/model/ICadModel.h"

// Complex entities taken apart and put together.
namespace cad {

// One entity for a complex one, or null where there is none:
// - its only member, which leaves it;
// - its members chained end to end, those that run the wrong way turned round: a polyline, or a polyarc if there are
//   arcs among them;
// - if asked, a polyline through members that are symbols without a name.
// A polyarc without arcs gives a polyline.
Ref<ICadModelEntity> ComplexEntityToPolyarc(const Ref<ICadModelEntity>& entity, bool symbolsToPolyline);

// An entity, not a text, whose attributes begin with "LINK=" and the handle of another one joins that one in a complex
// entity, which takes the other's place, handle and attributes.
void GroupLinkedEntitiesIntoComplexes(const Ref<ICadModelEntitiesCollection>& entities);

// The other way: members and holes come to stand after each other in the place of their entity. The first keeps its
// handle and attributes, the others get a handle of their own and the attribute "LINK=" with that of the first.
void FlattenComplexEntities(const Ref<ICadModelEntitiesCollection>& entities);

// In complex entities, closed lines that lie inside an earlier one become its holes. Where one member is left it takes
// the place, handle and attributes of its entity.
void ComplexToPolygonWithInteriors(const Ref<ICadModelEntitiesCollection>& entities);

}  // namespace cad
