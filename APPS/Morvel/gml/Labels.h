#pragma once
#include "APPS/Morvel/gml/ExportRules.h"
#include "APPS/Morvel/gml/Identity.h"
#include "COMMON/CAD/tools/EntityIndex.h"

// The labels of an object in a drawing, and the attributes that they show.
namespace morvel::gml {

// The texts that are linked to it, else those of the layer that stand inside of it and are not a neighbour's.
std::vector<Text> FindOwnLabels(const Entities& entities, const cad::EntityIndex& index, const Entity& object,
                                const QString& layer);

// A label still names the object from which it was copied. When that was deleted since, or is in another drawing, or
// the text was corrected, it becomes that of the nearest object without one whose value it shows. Gives those that have
// none.
std::vector<Text> GiveLoneLabelsToCopies(const Entities& entities, const ExportRuleIndex& rules);
std::vector<Text> TextsOfSymbol(const Entity& entity);  // the attributes of its block; none for what is no symbol

QString AttributeShownBy(const cad::ICadModelTextEntity& textOfSymbol);
bool ShowsAValueOf(const QString& attributes, const misc::TGM_rule& rule, const Text& label);  // in any form
QString LabelOfAttribute(const QString& attributes, const QString& name);  // some heights have one decimal

}  // namespace morvel::gml
