#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/GisCommons/tables/GeoTableAbstract.h"

namespace morvel {

// The vertices and the symbols of a drawing as points numbered from 1; of the host's drawing when `entities` is null.
//
// A point's code is its object's own, with `useAttributes`; else what the template of its layer and symbol has under
// `codeKey`: "kod" or the title of a further column. With `heightsFromAttributes` only symbols have heights, and one
// that has a top and a bottom gives two points.
std::vector<gis::TGeoPoint> CollectPointsFromDrawing(cad::Ref<cad::ICadModelEntities> entities, const QString& codeKey,
                                                     bool useAttributes, bool heightsFromAttributes);

}  // namespace morvel
