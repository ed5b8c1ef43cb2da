#pragma once
#include "COMMON/CAD/model/ICadModel.h"

// The attributes of a slope tell by coordinates where its crest begins and ends. A host that moves, turns or copies the
// outline leaves them behind.
namespace cad {

// Notes in the attributes at which vertices of the outline they lie; nothing when one lies elsewhere. For whoever sets
// them.
void RememberSlopeEnds(ICadModelEntity& slope);

// Those that the outline has left get the places of their vertices. An outline of another shape keeps them as they are.
void FollowSlopeEnds(ICadModelEntity& slope);

inline constexpr QStringView kSlopeVerticesKey = u"GSk";

}  // namespace cad
