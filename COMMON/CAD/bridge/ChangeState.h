#pragma once
#include "COMMON/CAD/bridge/State.h"

namespace cad {

// For the bridge itself and for tests. `ChangeBridge() = {}` is a fresh start.
TCadBridgeState& ChangeBridge();

}  // namespace cad
