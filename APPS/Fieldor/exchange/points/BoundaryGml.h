#pragma once
#include <QDateTime>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/text/Xml.h"

namespace fieldor {

class Points;

// Points as boundary points of the land register, in its schemas of 2015. `job` has their attributes; `system` is the
// job's, as the option `nr_strefy` numbers them.
platform::XmlNode BoundaryPointsGml(Points& job, const std::vector<Punkt>& points, int system, const QDateTime& now);

}  // namespace fieldor
