#pragma once
#include <span>
#include <vector>

#include "APPS/Fieldor/areas/AreaScale.h"
#include "APPS/Fieldor/core/points/Punkt.h"

// The areas of plots against that of the complex they make up.
namespace fieldor {

// Changes rounded areas so that they add up to `total`: the difference is spread in proportion to them, by whole units
// of the last decimal, the largest plots first.
std::vector<double> AdjustAreas(std::span<const double> areas, double total, const AreaScale& scale);

// How far, in square metres, the area of a complex may lie off when its boundary points are known to `mp` metres. Sides
// between two of its plots take no part.
double AllowedAreaDeviation(std::span<const std::vector<Punkt>> plots, double mp);

}  // namespace fieldor
