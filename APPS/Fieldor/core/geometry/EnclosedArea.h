#pragma once
#include "APPS/Fieldor/core/geometry/Plane.h"

namespace fieldor {

// Of a boundary in the plane that goes on to its enclaves and further parts, whichever way it walks round them.
double EnclosedArea(std::span<const PointXY> ring);
double EnclosedArea(std::span<const Punkt> ring);

}  // namespace fieldor
