#pragma once
#include <QMultiHash>

#include "COMMON/CAD/model/ICadModel.h"

// The short texts that stand beside objects of the national schemas: "2w110", "m3", "j.mb.". They depend on the
// program's version of the schema and on its dictionaries. Classes are GML names such as "ges:GES_PrzewodGazowy".
namespace cad {

// A building with blocks of its own is labelled without its floors. To find them the collection is walked, unless it
// holds more than 100 000 entities.
QString BuildObjectLabelText(const QString& attributes, const QString& className,
                             const ICadModelEntitiesCollection* entities, const ICadModelEntity* entity);
QString GetObjectLabelText(const QString& attributes, const QString& className);
bool HasBuildingBlockInside(const ICadModelEntitiesCollection& entities, const ICadModelEntity& building);

// The blocks of a drawing by their buildings: for labelling many objects, in a drawing of any size.
class BuildingBlocks {
public:
    explicit BuildingBlocks(const ICadModelEntitiesCollection& entities);
    bool HasAnyInside(const ICadModelEntity& building) const;

private:
    QMultiHash<QString, Ref<ICadModelEntity>> fBlocks;
};
QString BuildObjectLabelText(const QString& attributes, const QString& className, const BuildingBlocks& blocks,
                             const ICadModelEntity& entity);

// Of a utility line, a casing or a linear accessory. Without a letter the rules find it.
QString BuildUtilityLineLabel(const QString& attributes, const QString& className, const QString& networkLetter);
// In upper case, or empty. Each argument may be empty; the layer counts only without a class.
QString GetUtilityNetworkLetter(const QString& attributes, const QString& className, const QString& layerName);

}  // namespace cad
