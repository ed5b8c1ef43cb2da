#pragma once
#include <vector>

#include "APPS/Fieldor/core/geometry/Reductions.h"

namespace fieldor {

// Where a line, also beyond the points that it is given by, crosses the frame of a map sheet: one point, at a corner
// that it only touches, or two. They come by the sides north, west, south, east. The corners are any two that lie
// opposite each other. Fails with a word for the user.
std::expected<std::vector<PointXY>, QString> CrossFrame(const TSetup& setup, const std::optional<PointXY>& corner1,
                                                        const std::optional<PointXY>& corner2, const LineFields& line);

}  // namespace fieldor
