#pragma once
#include <optional>
#include <vector>

#include "COMMON/CAD/geometry/PolyarcSegments.h"

namespace cad {

// The parallel of a line with arcs, as OffsetPolyline() gives that of a straight one: a positive distance lies to the
// right of the direction of travel, arcs keep their centres, corners are prolonged until they meet.
// None if a segment would vanish, if neighbours don't meet any more, or if it came nearer to the original than asked.
std::optional<std::vector<BulgeVertex>> OffsetPolyarc(const std::vector<BulgeVertex>& line, bool isClosed,
                                                      double distance);

}  // namespace cad
