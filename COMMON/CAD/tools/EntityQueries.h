#pragma once
#include <QStringList>
#include <functional>

#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/model/EntitySearch.h"

// Finding entities and what they say. These walk the collection: whoever asks once for every object takes
// EntityIndex.h.
namespace cad {

// The first whose handle contains the text, looking into symbols too; none for an empty text.
Ref<ICadModelEntity> FindEntityByHandlePart(const ICadModelEntitiesCollection& entities, const QString& part);
QString GetTextOfEntityByHandle(const ICadModelEntitiesCollection& entities, const QString& handle);

// Each once in any letter case, in the order of their first use; also those of symbols' texts and of leaders.
QStringList CollectLayerNames(const ICadModelEntitiesCollection& entities);
QString LayerNamesText(const ICadModelLayers& layers);  // a line for each
Ref<ICadModelEntities> FilterEntitiesByLayer(const QString& layerName, const ICadModelEntitiesCollection& entities);

// Among the texts of the layer (in any letter case) that have no attributes, the one that describes the nearest place,
// if that is nearer than 8 times the height. A height of 0 takes texts of all heights that are nearer than 20.
Ref<ICadModelTextEntity> FindNearestFreeText(const ICadModelEntitiesCollection& entities, const QString& layerName,
                                             double x, double y, double height);
inline double ReachOfFreeTexts(double height) { return height == 0 ? 20 : 8 * height; }

// The first vertex, the centre or the insertion point; of a complex entity that of its first member.
std::optional<TCadPoint3D> GetEntityReferencePoint(const ICadModelEntity& entity);
// Of some entity that was placed, best of one in the middle of the collection.
std::optional<TCadPoint3D> GetFirstReferencePoint(const ICadModelEntitiesCollection& entities);

// The visible entity nearest to the middle, among those that reach into the square or the rectangle.
Ref<ICadModelEntity> FindClosestEntityInSquare(ICadModelDocument& document, bool includeLinear, bool includeTexts,
                                               double x, double y, double halfSize, bool includeSymbols);
Ref<ICadModelEntity> FindClosestEntityInRect(ICadModelDocument& document, double minX, double minY, double maxX,
                                             double maxY);

// The same for many places among entities that stay as they are.
class NearbyEntities {
public:
    using Test = std::function<bool(const ICadModelEntity&)>;

    explicit NearbyEntities(const ICadModelEntitiesCollection& entities);
    Ref<ICadModelEntity> FindClosest(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint,
                                     const Test& isWanted = {}) const;

private:
    std::vector<Ref<ICadModelEntity>> fEntities;
    BoxTree fTree;
};

}  // namespace cad
