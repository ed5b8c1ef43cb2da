#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/CAD/templates/ObjTemplate.h"

// Entities drawn as templates say.
namespace cad {

// Layer, colour, linetype and weight; for texts and symbols their size too. What the template leaves to the layer, or
// does not set, goes by layer; `force` takes what it holds all the same.
void ApplyTemplateToEntity(ICadModelEntity& entity, const TCadObjTemplate& objTemplate, bool force);

// Adds texts for a line, or for an area along its centre line: at each interval, or one in the middle where the
// interval is 0 or too long. They can be read from below, and are linked to the entity. An area gets a single text,
// level, where it has no centre line or the interval is not above 0.
//
// Returns how many there are; -1 for what is no polyline.
int PlaceLabelAlongCenterLine(ICadModelEntitiesCollection& entities, const ICadModelEntity& entity, const QString& text,
                              const TCadProperties& cadProps, const TTextProperties& textProps, double interval);

}  // namespace cad
