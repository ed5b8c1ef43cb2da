#pragma once
#include <optional>

#include "APPS/Fieldor/core/points/Punkt.h"

namespace fieldor {

class Session;

// Points have moved in their place, one of them from `before`. Whoever transforms the whole job means its system, too,
// by which its lengths and areas are reduced: he is asked once all points lie in another one. `system`: where they
// went, as the options number it. Nothing: he has only given parameters.
void OfferSystemOfPoints(Session& session, const Punkt& before, std::optional<int> system);

}  // namespace fieldor
