#pragma once
#include <array>
#include <expected>

#include "APPS/Fieldor/core/geometry/Plane.h"

namespace fieldor {

// Where a column should stand: two axes meet there, the first through points 1 and 2, the second through points 3
// and 4. Fails with a word for the user.
std::expected<PointXY, QString> ColumnAxis(const std::array<std::optional<PointXY>, 4>& points);

}  // namespace fieldor
