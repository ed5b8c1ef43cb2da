#pragma once
#include <QSet>

#include "APPS/Fieldor/core/points/PointParts.h"

namespace fieldor {

class Session;

// Points that lie where a transformation from another system has put them, whatever the reductions of the tasks that
// have measured them, or `within` so many metres of there.
QSet<QString> BroughtFromOtherSystem(Session& session, double within = PointPart::kConfirmed);
QSet<QString> BroughtUnderNewNumbers(Session& session);  // the former ones of those that have got others there

}  // namespace fieldor
