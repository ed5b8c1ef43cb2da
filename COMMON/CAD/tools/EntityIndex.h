#pragma once
#include <QHash>

#include "COMMON/CAD/tools/EntityQueries.h"

namespace cad {

// Answers what is asked once for every object of a drawing, without walking the drawing each time. Its answers are
// those of the functions of the same names in EntityQueries.h and Labels.h. (FindEntityByHandle needs none: the
// collection itself keeps an index of handles.)
//
// Each of its tables is made at the first question that needs it and knows the entities as they were then. What it
// finds is tested again, so an entity that has lost what it was found by is no answer any more.
class EntityIndex {
public:
    using Texts = std::vector<Ref<ICadModelTextEntity>>;

    explicit EntityIndex(const ICadModelEntitiesCollection& entities) : fEntities(entities) {}  // which outlive it

    // Quick for a part between underscores, as the local identifier in "PL.PZGiK.1_0a3f_2024-05-06".
    Ref<ICadModelEntity> FindEntityByHandlePart(const QString& part) const;
    // Those whose "lokalnyId", with any prefix, is this one; in the order of the drawing.
    std::vector<Ref<ICadModelEntity>> FindByLocalId(const QString& localId) const;

    Texts FindLinkedTexts(const QString& handle) const;  // by their "LINK="
    Texts FindEntityLabels(const ICadModelEntity& entity, const QString& labelLayer) const;
    Ref<ICadModelTextEntity> FindNearestFreeText(const QString& layerName, double x, double y, double height) const;

    const NearbyEntities& Nearby() const;

private:
    using ByKey = QHash<QString, std::vector<Ref<ICadModelEntity>>>;
    struct TextsOfLayer {
        Texts texts;
        std::optional<BoxTree> places;
    };

    void AddHandleParts(const ICadModelEntitiesCollection& entities) const;
    Texts TextsIn(const QString& layerName, const Box& box) const;

    const ICadModelEntitiesCollection& fEntities;
    mutable std::optional<ByKey> fByHandlePart, fByLocalId, fByLink;
    mutable std::optional<QHash<QString, TextsOfLayer>> fTexts;  // by the layer's name, case-folded
    mutable std::optional<NearbyEntities> fNearby;
};

}  // namespace cad
