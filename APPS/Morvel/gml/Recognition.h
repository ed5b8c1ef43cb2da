#pragma once
#include "APPS/Morvel/gml/Features.h"

namespace morvel::gml {

// Tells which object of the drawing is which of the register, for a difference file. An object of the register goes on
// as the one that has most in common with it: its place, its identity, the handle that its identifier was made from,
// the identity that a copy has from its original, or only the neighbourhood, in this order. Copies that are left over
// are new.
void RecogniseObjects(const std::vector<Feature*>& features, const Entities& source, const Entities& drawing);

constexpr double kSamePlace = 0.0101;  // files may have it to a centimetre
bool HaveSamePlace(const Entity& a, const Entity& b);

}  // namespace morvel::gml
