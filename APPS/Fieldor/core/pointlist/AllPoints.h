#pragma once
#include <QMap>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"

namespace platform {
class Database;
}

namespace fieldor {

// All points of a job, by their numbers.
std::vector<Punkt> AllPoints(platform::Database& job);
// Their numbers by their keys, which stay when points are renumbered.
using PointKeys = QMap<std::int64_t, QString>;
PointKeys KeysOfPoints(platform::Database& job);

}  // namespace fieldor
