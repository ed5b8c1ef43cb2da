#pragma once
#include "COMMON/CAD/standin/core/Record.h"

namespace cad::standin {

// Makes `line` the one polyline of itself and `other`, put together at the two ends that are nearest to each other.
void JoinLines(Record& line, const Record& other, bool close);

}  // namespace cad::standin
