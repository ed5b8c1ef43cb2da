#pragma once
#include "COMMON/CAD/model/ICadModel.h"

namespace cad {

// The pattern of a line style from what is drawn: the selected polylines and points, along the Y axis from the base
// point. It repeats after `segmentLength`; for -1 the user is asked. The drawing stays as it is.
// Throws std::invalid_argument when the answer is no number, and platform::Abort when the user breaks it off.
PLDf BuildLinetypeDefinition(const ICadModelEntitiesCollection& entities, const QString& name, double baseX,
                             double baseY, double segmentLength);

}  // namespace cad
