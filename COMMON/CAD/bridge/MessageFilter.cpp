#include "COMMON/CAD/bridge/MessageFilter.h"

#include "COMMON/CAD/bridge/BridgeWindows.h"
#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/State.h"
#include "COMMON/CAD/bridge/WatchedWork.h"
#include "PLATFORM/automation/Automation.h"

namespace cad {

void IOleMessageFilter::RegisterFilter() {
    platform::Automation& automation = platform::Automation::The();
    automation.RetryWhenBusy = RetryRejectedCall;
    automation.GoOnWaiting = MessagePending;
    automation.WaitIsOver = [] { BridgeWindows::The().HideLateCall(); };
}

void IOleMessageFilter::RevokeFilter() {
    platform::Automation& automation = platform::Automation::The();
    automation.RetryWhenBusy = automation.GoOnWaiting = nullptr;
    automation.WaitIsOver = nullptr;
}

bool IOleMessageFilter::RetryRejectedCall(qint64 millisecondsSinceCall) {
    bool& isGivenUp = ChangeBridge().HostBusy;  // until the next operation, so that this one's other roads end at once
    return !isGivenUp && !(isGivenUp = !BridgeWindows::The().ShowBusyHost(millisecondsSinceCall));
}

bool IOleMessageFilter::MessagePending(qint64 millisecondsSinceCall) {
    ShowWatchedWait();
    if (BridgeWindows::The().ShowLateCall(millisecondsSinceCall)) return true;
    ChangeBridge().HostBusy = true;
    return false;
}

}  // namespace cad
