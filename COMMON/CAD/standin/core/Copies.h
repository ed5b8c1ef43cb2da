#pragma once
#include "COMMON/CAD/standin/core/Record.h"

namespace cad::standin {

// Records were copied together, and the copies have their handles: where the extended data of one name an original,
// they name its copy from now on.
void FollowCopies(const std::vector<Ref>& originals, const std::vector<Ref>& copies);

}  // namespace cad::standin
