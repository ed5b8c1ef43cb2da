#include "COMMON/CAD/bridge/BridgeWindows.h"

#include "COMMON/CAD/bridge/Detection.h"

namespace cad {
namespace {
BridgeWindows* windowsInUse = nullptr;
}

BridgeWindows& BridgeWindows::The() {
    static BridgeWindows none;
    return windowsInUse ? *windowsInUse : none;
}

void BridgeWindows::Use(BridgeWindows* windows) { windowsInUse = windows; }

void BridgeWindows::ShowDetection(Detection& detection) {
    while (detection.Tick()) continue;
}

}  // namespace cad
