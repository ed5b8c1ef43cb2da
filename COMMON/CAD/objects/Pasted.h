#pragma once
#include "COMMON/CAD/objects/Identifiers.h"

namespace cad {

// Lets what was pasted from another drawing name what was pasted with it, else nobody. What is written back to the host
// must not come from here, for the rest would no longer fit it.
void NameWhatWasPasted(const ICadModelEntitiesCollection& drawing);

// The same for good: afterwards a pasted map is like one that was drawn here. Gives all whose attributes changed, which
// must reach the host together.
EntityList SettlePasted(const ICadModelEntitiesCollection& drawing);

// Lets two of a drawing whose pasted parts are settled find each other also where they are pasted together.
void NoteTogether(ICadModelEntity& one, ICadModelEntity& other, const ICadModelEntitiesCollection& drawing);

}  // namespace cad
