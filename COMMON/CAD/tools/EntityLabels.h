#pragma once
#include "COMMON/CAD/model/ICadModel.h"

// The texts that describe other entities.
namespace cad {

// The texts linked to the entity by its handle. If there are none and it is an area: the texts on the layer that
// describe a place inside it. With `select` they are selected, and nothing else.
std::vector<Ref<ICadModelTextEntity>> FindEntityLabels(const ICadModelEntity& entity,
                                                       ICadModelEntitiesCollection& entities, const QString& labelLayer,
                                                       bool select);

// Where a label stands, at the height 0, and the direction in which it runs along a line, never upside down. None for
// texts, ellipses, and what has no length.
struct LabelPoint {
    TCadPoint3D Point;
    double Angle = 0;
};
std::optional<LabelPoint> GetEntityLabelPoint(const ICadModelEntity& entity);

inline constexpr int kDefaultAlignment = -1;  // in the middle; beside symbols, points and small circles

struct LabelSettings {
    QString AttrName;  // what the text shows
    double Height = 0;
    int Alignment = kDefaultAlignment;
    bool LabelAttributes = false;  // symbols take the text among their own
};

// Adds a text for the entity to the model space, and one for each member of a complex entity. False if there was
// nothing to write or no place for it.
bool CreateEntityLabel(ICadModelDocument& document, ICadModelEntity& entity, const QString& text,
                       const LabelSettings& settings);

// With the value of the attribute and in the document's text height.
void CreateLabelsForEntities(ICadModelDocument& document, const ICadModelEntitiesCollection& entities,
                             const QString& attrName, bool labelAttributes);

}  // namespace cad
