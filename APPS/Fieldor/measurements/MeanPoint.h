#pragma once
#include <expected>
#include <span>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"

namespace fieldor {

// A point determined several times. Heights count where they are known. Fails with a word for the user when there are
// fewer than two.
std::expected<Punkt, QString> MeanPoint(std::span<const Punkt> points);

// Which points may be the same: each group has a first point and all later ones within `radius` of it. A point joins
// the first group that reaches it; those without company are left out.
std::vector<std::vector<Punkt>> ClosePoints(std::span<const Punkt> points, double radius);

}  // namespace fieldor
