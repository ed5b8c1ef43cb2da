#pragma once
#include "COMMON/CAD/standin/core/Record.h"

namespace cad::standin {

// A file gives a clockwise arc as one that is seen from below. This makes it the same curve as seen from above, with
// its ends exchanged. False, and no change, for any other record.
bool TurnUpright(Record& arc);

}  // namespace cad::standin
