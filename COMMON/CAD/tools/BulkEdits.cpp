#include "COMMON/CAD/tools/BulkEdits.h"

#include "COMMON/CAD/model/Document.h"
#include "COMMON/Misc/attributes/Gml.h"
#include "COMMON/Misc/attributes/XData.h"

namespace cad {

void DeleteXDataKeyFromEntities(const ICadModelEntitiesCollection& entities, const QString& key) {
    for (const Ref<ICadModelEntity>& entity : entities) {
        QString attributes = entity->Get_XDataString();
        if (misc::DeleteXDataValue(attributes, key)) entity->Set_XDataString(attributes);
    }
}

void RemoveTemporaryXDataKeysFromSelected(const ICadModelEntitiesCollection& entities) {
    for (const Ref<ICadModelEntity>& entity : entities) {
        if (!entity->Get_Selected()) continue;
        QString attributes = entity->Get_XDataString();
        misc::RemoveTemporaryXDataKeys(attributes);
        entity->Set_XDataString(attributes);
        entity->Set_Selected(false);
    }
}

void SetEntitiesColor(const ICadModelEntitiesCollection& entities, int color) {
    for (const Ref<ICadModelEntity>& entity : entities) entity->Set_Color(color);
}

Ref<ICadModelDocument> CreateDocumentWithEntities(const Ref<ICadModelEntities>& entities) {
    const auto document = CmDocument::Create();
    document->fModelSpace = entities;
    return document;
}

void CopyActiveProperties(ICadModelDocument& source, ICadModelDocument& target) {
    if (const auto layer = source.Get_ActiveLayer()) target.SetActiveLayer(layer->Get_Name());
    if (source.Get_ActiveColor() == kDirectColor)
        target.Set_ActiveDisplayColor(source.Get_ActiveDisplayColor());
    else
        target.Set_ActiveColor(source.Get_ActiveColor());
    if (const auto linetype = source.Get_ActiveLinetype()) target.SetActiveLinetype(linetype->Get_Name());
    target.Set_ActiveLineweight(source.Get_ActiveLineweight());
    target.Set_ActiveFontHeight(source.Get_ActiveFontHeight());
}

void RegisterEntityTables(ICadModelDocument& document, const ICadModelEntitiesCollection& entities,
                          bool fillEmptyBlocks) {
    const auto registerNames = [&](const ICadModelEntity& entity) {
        if (!entity.Get_LayerName().isEmpty()) document.SetActiveLayer(entity.Get_LayerName());
        QString linetype = entity.Get_Linetype();
        LinetypeCodeToName(linetype);
        if (!linetype.isEmpty()) document.SetActiveLinetype(linetype);
    };
    for (const Ref<ICadModelEntity>& entity : entities) {
        registerNames(*entity);
        if (const auto symbol = As<ICadModelSymbolEntity>(entity)) {
            if (!symbol->Get_Name().isEmpty()) {
                const auto block = As<ICadModelBlock>(document.Get_Blocks()->GetOrCreate(symbol->Get_Name()));
                if (fillEmptyBlocks && block->IsEmpty()) block->AddCircle({}, 0.1);
            }
            if (symbol->HasAttributes()) RegisterEntityTables(document, *symbol->GetAttributes(), false);
        }
        const auto text = As<ICadModelTextEntity>(entity);
        if (const auto leader = text ? text->Get_Leader() : nullptr) registerNames(*leader);
        if (const auto complex = As<ICadModelComplexEntity>(entity))
            RegisterEntityTables(document, *complex->Get_Members(), false);
    }
}

}  // namespace cad
