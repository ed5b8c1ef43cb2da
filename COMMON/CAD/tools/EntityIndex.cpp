#include "COMMON/CAD/tools/EntityIndex.h"

#include "COMMON/CAD/geometry/Cells.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/tools/EntityLabels.h"
#include "COMMON/Misc/attributes/XData.h"

namespace cad {
namespace {

QString LocalIdOf(const ICadModelEntity& entity) {
    return misc::GetXDataValueAnyPrefix(entity.Get_XDataString(), u"lokalnyId"_qs);
}

QString LinkOf(const ICadModelEntity& entity) {
    return entity.Get_EntityType() == kText ? misc::GetXDataValue(entity.Get_XDataString(), u"LINK") : QString();
}

template <class Table>
std::vector<Ref<ICadModelEntity>> FindByKey(std::optional<Table>& table, const ICadModelEntitiesCollection& entities,
                                            QString (*keyOf)(const ICadModelEntity&), const QString& key) {
    if (!table) {
        table.emplace();
        for (const Ref<ICadModelEntity>& entity : entities)
            if (const QString own = keyOf(*entity); !own.isEmpty()) (*table)[own].push_back(entity);
    }
    auto found = table->value(key);
    std::erase_if(found, [&](const auto& entity) { return keyOf(*entity) != key; });
    return found;
}

// The words that have an underscore on both sides.
QStringList InnerWords(const QString& text) {
    const QStringList words = text.split(u'_');
    return words.size() < 3 ? QStringList() : words.mid(1, words.size() - 2);
}

// For the functions that would walk a whole drawing.
Ref<CmEntities> CollectionOf(const EntityIndex::Texts& texts) {
    const auto collection = std::make_shared<CmEntities>();
    for (const auto& text : texts) collection->InternalAdd(text);
    return collection;
}

}  // namespace

void EntityIndex::AddHandleParts(const ICadModelEntitiesCollection& entities) const {
    for (const Ref<ICadModelEntity>& entity : entities) {
        for (const QString& word : InnerWords(entity->Get_Handle())) (*fByHandlePart)[word].push_back(entity);
        const auto symbol = As<ICadModelSymbolEntity>(entity);
        if (symbol && symbol->HasAttributes()) AddHandleParts(*symbol->GetAttributes());
    }
}

Ref<ICadModelEntity> EntityIndex::FindEntityByHandlePart(const QString& part) const {
    const QStringList words = InnerWords(part);
    if (words.isEmpty()) return cad::FindEntityByHandlePart(fEntities, part);
    if (!fByHandlePart) {
        fByHandlePart.emplace();
        AddHandleParts(fEntities);
    }
    const ByKey::mapped_type* fewest = nullptr;
    for (const QString& word : words) {
        const auto found = fByHandlePart->constFind(word);
        if (found == fByHandlePart->cend()) return nullptr;
        if (!fewest || found->size() < fewest->size()) fewest = &*found;
    }
    const auto found = std::ranges::find_if(*fewest, [&](const auto& e) { return e->Get_Handle().contains(part); });
    return found == fewest->end() ? nullptr : *found;
}

std::vector<Ref<ICadModelEntity>> EntityIndex::FindByLocalId(const QString& localId) const {
    return FindByKey(fByLocalId, fEntities, LocalIdOf, localId);
}

EntityIndex::Texts EntityIndex::FindLinkedTexts(const QString& handle) const {
    Texts texts;
    for (const auto& entity : FindByKey(fByLink, fEntities, LinkOf, handle))
        texts.push_back(As<ICadModelTextEntity>(entity));
    return texts;
}

EntityIndex::Texts EntityIndex::TextsIn(const QString& layerName, const Box& box) const {
    if (!fTexts) {
        fTexts.emplace();
        for (const Ref<ICadModelEntity>& entity : fEntities)
            if (const auto text = As<ICadModelTextEntity>(entity); text && IsOnMap(text->GetDestinationPoint()))
                (*fTexts)[text->Get_LayerName().toCaseFolded()].texts.push_back(text);
    }
    TextsOfLayer& layer = (*fTexts)[layerName.toCaseFolded()];
    if (!layer.places) {
        std::vector<Box> boxes;
        for (const auto& text : layer.texts) {
            const TCadPoint3D p = text->GetDestinationPoint();
            boxes.push_back(Box::Around(p, p));
        }
        layer.places.emplace(std::move(boxes));
    }
    std::vector<int> found;
    layer.places->AnyOf(box, [&](int i) {
        found.push_back(i);
        return false;
    });
    std::ranges::sort(found);
    Texts texts;
    for (const int i : found) texts.push_back(layer.texts[i]);
    return texts;
}

EntityIndex::Texts EntityIndex::FindEntityLabels(const ICadModelEntity& entity, const QString& labelLayer) const {
    Texts linked = FindLinkedTexts(entity.Get_Handle());
    const auto box = linked.empty() && !labelLayer.isEmpty() ? entity.GetBoundingBox() : std::nullopt;
    if (!box) return linked;
    const auto near = CollectionOf(TextsIn(labelLayer, Box::Around(box->Min, box->Max, kSamePointReach)));
    return cad::FindEntityLabels(entity, *near, labelLayer, false);
}

Ref<ICadModelTextEntity> EntityIndex::FindNearestFreeText(const QString& layerName, double x, double y,
                                                          double height) const {
    const auto near = CollectionOf(TextsIn(layerName, Box::Around({x, y}, {x, y}, ReachOfFreeTexts(height))));
    return cad::FindNearestFreeText(*near, layerName, x, y, height);
}

const NearbyEntities& EntityIndex::Nearby() const {
    if (!fNearby) fNearby.emplace(fEntities);
    return *fNearby;
}

}  // namespace cad
