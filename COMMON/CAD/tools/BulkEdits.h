#pragma once
#include "COMMON/CAD/model/ICadModel.h"

// Changes to many entities at once, and to the documents that they go to.
namespace cad {

void DeleteXDataKeyFromEntities(const ICadModelEntitiesCollection& entities, const QString& key);
// Takes the working keys of the GML reader from those that are selected, and deselects them.
void RemoveTemporaryXDataKeysFromSelected(const ICadModelEntitiesCollection& entities);
void SetEntitiesColor(const ICadModelEntitiesCollection& entities, int color);

// A document around a collection that stays as it is: the entities keep their owner and their document.
Ref<ICadModelDocument> CreateDocumentWithEntities(const Ref<ICadModelEntities>& entities);

void CopyActiveProperties(ICadModelDocument& source, ICadModelDocument& target);

// Gives the document the layers, linetypes and blocks that the entities name; the last ones become active. With
// `fillEmptyBlocks` a symbol without a picture gets a small circle.
void RegisterEntityTables(ICadModelDocument& document, const ICadModelEntitiesCollection& entities,
                          bool fillEmptyBlocks);

}  // namespace cad
