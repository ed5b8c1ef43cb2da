#pragma once
#include <functional>

#include "COMMON/CAD/model/ICadModel.h"

namespace cad {

// Whether two entities draw the same line or stand at the same place, within a tenth of a millimetre. Lines may run
// either way, and one may be closed where the other comes back to its first vertex. A complex entity of one member
// counts as that member. Ellipses are never the same.
bool SameEntityGeometry(const ICadModelEntity& a, const ICadModelEntity& b);

// What is as its layer says may look like anything: drawn objects have their weight and style from the layer, imported
// ones have the same as their own.
bool SameLineweight(const ICadModelEntity& a, const ICadModelEntity& b);
bool SameLinetype(const ICadModelEntity& a, const ICadModelEntity& b);

struct DuplicateRules {
    bool SameLayer = false, SameColor = false, SameLineweight = false, SameLinetype = false;
    bool SameScale = false;  // of linetypes and symbols
};

// The entities that repeat an earlier one: of the same type, geometry, text and block, alike as the rules say, and by
// what the caller knows of them. They stay in their drawing.
using Repeats = std::function<bool(const ICadModelEntity& earlier, const ICadModelEntity& later)>;
Ref<ICadModelEntities> FindDuplicateEntities(const ICadModelEntitiesCollection& entities, const DuplicateRules& rules,
                                             const Repeats& repeats = {});

}  // namespace cad
