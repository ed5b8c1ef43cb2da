#pragma once
#include "APPS/Morvel/gml/Shapes.h"
#include "COMMON/CAD/geometry/BoxTree.h"

// What the schemas ask for and a drawing lacks. All this changes the copy of the drawing that is being exported.
namespace morvel::gml {

// Dates of measurement, directions, surfaces between a line and its parent; parts and holes join their objects.
// A line that a surface has absorbed is selected.
void PrepareEntitiesForGml(const Ref<cad::ICadModelEntities>& entities);

// Whether this part of an object lies inside that one.
bool IsHoleOf(const EntityRef& part, const EntityRef& area);

// The artificial height points that no object names.
std::vector<EntityRef> FindUnreferencedHeightPoints(const Entities& entities);
// Those that lie on a line, in an area or under a symbol of BDOT500 become that object's, and leave the list.
void RepairHeightPointRelations(const std::vector<EntityRef>& objects, std::vector<EntityRef>& points, bool forSurface);
void RepairManholeChambers(const Entities& entities);
void RepairBuildingRelations(const Entities& entities);

// Entities that stay as they are, found by their place.
class PlacedEntities {
public:
    explicit PlacedEntities(std::vector<EntityRef> entities);
    bool IsEmpty() const { return fEntities.empty(); }
    std::vector<EntityRef> Near(const Entity& entity, double margin = 0) const;  // in their order

private:
    std::vector<EntityRef> fEntities;
    cad::BoxTree fTree;
};

}  // namespace morvel::gml
