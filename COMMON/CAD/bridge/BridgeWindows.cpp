#include "COMMON/CAD/bridge/BridgeWindows.h"

#include "COMMON/CAD/bridge/Detection.h"
#include "COMMON/CAD/bridge/Waiting.h"

namespace cad {
namespace {
BridgeWindows* windowsInUse = nullptr;
}

BridgeWindows& BridgeWindows::The() {
    static BridgeWindows none;
    return windowsInUse ? *windowsInUse : none;
}

void BridgeWindows::Use(BridgeWindows* windows) { windowsInUse = windows; }

bool BridgeWindows::ShowBusyHost(qint64 milliseconds) { return milliseconds < kHostAnswerSeconds * 1000; }

void BridgeWindows::ShowDetection(Detection& detection) {
    while (detection.Tick()) continue;
}

}  // namespace cad
