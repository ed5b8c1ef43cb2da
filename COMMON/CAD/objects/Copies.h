#pragma once
#include "COMMON/CAD/model/ICadModel.h"

namespace cad {

// A host copies attributes to the letter, so the parts, holes, labels and relations of a copied object still name the
// original. This lets them name the copy, where they lie beside it as their like does beside the original; a label that
// was moved since goes to the copy if it is nearer to that. The collection must be a whole drawing, in the order in
// which it was drawn.
void SeparateCopies(const ICadModelEntitiesCollection& entities);

}  // namespace cad
