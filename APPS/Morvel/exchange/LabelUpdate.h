#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/Misc/attributes/Gml.h"

// Labels follow the attributes of their objects.
namespace morvel {

class ExportRuleIndex;

// The first rule that suits the entity's geometry and look; null when there is none.
const misc::TGM_rule* FindLabelsForTemplate(const ExportRuleIndex& rules, const cad::ICadModelEntity& entity);

// Rewrites them in the host and in `entities`, and tells how many changed. An unrecognised object keeps its own.
int UpdateEntityLabels(const cad::ICadModelEntitiesCollection& entities, const cad::ICadModelEntity& entity);

void UpdateAllLabels();

}  // namespace morvel
