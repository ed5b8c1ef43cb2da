#pragma once
#include <QDateTime>
#include <optional>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/text/Xml.h"

namespace fieldor {

class Points;

// Of the system in which a point with this Y lies. `system` is the job's, as the option `nr_strefy` numbers them; local
// ones have no code.
std::optional<int> EpsgCode(int system, double Y);
inline constexpr int kUsualEpsgCode = 2177;  // where there is none, but the file must name one

// Points as boundary points of the land register, in its schemas of 2015. `job` has their attributes.
platform::XmlNode BoundaryPointsGml(Points& job, const std::vector<Punkt>& points, int system, const QDateTime& now);

}  // namespace fieldor
