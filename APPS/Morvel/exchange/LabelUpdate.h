#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/Misc/attributes/Gml.h"

// Labels follow the attributes of their objects.
namespace morvel {

class ExportRuleIndex;

// The first rule that suits the entity's geometry and look; null when there is none.
const misc::TGM_rule* FindLabelsForTemplate(const ExportRuleIndex& rules, const cad::ICadModelEntity& entity);

// Rewrites them in the host and in `entities`. A label that had shown something else than the attributes `before` stays
// as the user corrected it, unless what it should say has changed. An unrecognised object keeps its own.
void UpdateEntityLabels(const cad::ICadModelEntitiesCollection& entities, cad::ICadModelEntity& entity,
                        const QString& before);
void UpdateAllLabels();

// The register gets the attributes: labels that the user corrected on the map are reported, and those that he erased
// though an object has its value from them.
void ReportOtherLabels(const cad::ICadModelEntitiesCollection& entities);

}  // namespace morvel
