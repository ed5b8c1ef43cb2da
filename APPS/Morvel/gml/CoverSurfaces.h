#pragma once
#include "APPS/Morvel/gml/ExportRules.h"
#include "APPS/Morvel/gml/Features.h"
#include "COMMON/CAD/geometry/Polygonizer.h"

namespace morvel::gml {

struct CoverSurface {
    Feature Object;  // not yet identified
    std::vector<Text> Labels;
};

// A text or a symbol that says what the surface around it is.
bool IsCoverMarker(const Entity& entity, const ExportRuleIndex& rules, bool onlyWithAttributes);

// The polygons that the builder's lines enclose and that a marker, a text or a symbol, stands in. Markers and labels
// are selected; height points that come to belong to a surface leave their list.
std::vector<CoverSurface> FindCoverSurfaces(cad::TNvPolygonizer& builder, const ExportRuleIndex& rules,
                                            const Entities& entities, std::vector<EntityRef>& heightPoints);

}  // namespace morvel::gml
