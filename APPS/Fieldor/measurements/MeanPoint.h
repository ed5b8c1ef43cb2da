#pragma once
#include <expected>
#include <span>
#include <vector>

#include "APPS/Fieldor/core/geometry/Plane.h"

namespace fieldor {

// One determination of a point; it may lack either.
struct Determination {
    std::optional<PointXY> at;
    std::optional<double> H;
};
// Positions and heights count where they are known. Fails with a word for the user when there are fewer than two.
std::expected<Determination, QString> MeanPoint(std::span<const Determination> points);

// Which points may be the same: each group has a first point and all later ones within `radius` of it. A point joins
// the first group that reaches it; those without company are left out.
std::vector<std::vector<Punkt>> ClosePoints(std::span<const Punkt> points, double radius);

}  // namespace fieldor
