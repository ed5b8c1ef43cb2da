#include "COMMON/CAD/bridge/Detection.h"

#include <QScopedValueRollback>

#include "COMMON/CAD/bridge/BridgeWindows.h"
#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/bridge/Server.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/CAD/bridge/Waiting.h"

namespace cad {

bool Detection::Tick() {
    TCadBridgeState& bridge = ChangeBridge();
    if (fStep >= 1 && Answers(bridge.Settings.PreferredPlatforms[fStep - 1])) return false;
    bridge.CadType = kCadNone;
    if (fStep == kLastStep) return false;
    ++fStep;
    return true;
}

int Detection::Progress() const { return qRound((fStep - kFirstStep) * 99.0 / (kLastStep - kFirstStep)); }

bool Detection::Answers(TCadPlatformCode code) const {
    if (!IsPlatformSupported(code)) return false;
    TCadBridgeState& bridge = ChangeBridge();
    if (OnTrying)
        OnTrying(BridgeMessage("TandemdetectFrmMsg2", "Wykrywanie") + u' ' + PlatformCodeToLongName(code) + " ...");
    bridge.CadType = code;
    bridge.ConnectionOpen = false;
    CadInitialize();
    CadDisconnect();
    return bridge.LinkOk;
}

bool CadDetectPlatform() {
    const TCadBridgeState& bridge = Bridge();
    const QuietBridge quiet;
    Detection detection;
    BridgeWindows::The().ShowDetection(detection);
    if (bridge.CadType == kCadNone)
        RegisterRunningCadWithServer();
    else if (bridge.CadType == kCadAcad && !bridge.Settings.UseOleAutomation && bridge.Settings.UseAutoSettings)
        TakeDdeHostFromServer();
    return bridge.CadType != kCadNone;
}

void PauseDetection() { BridgeWindows::The().PauseDetection(true); }
void ResumeDetection() { BridgeWindows::The().PauseDetection(false); }

bool ShowPlatformSelectDialog() { return BridgeWindows::The().ShowPlatformSelect(); }

std::vector<TCadPlatformCode> OfferedPlatforms() {
    std::vector<TCadPlatformCode> offered;
    std::ranges::copy_if(Bridge().Settings.PreferredPlatforms, std::back_inserter(offered), IsPlatformSupported);
    return offered;
}

void ChoosePlatform(TCadPlatformCode code) {
    ChangeBridge().CadType = code;
    ChangeBridge().CadProductName = PlatformCodeToShortName(code);
    CadLoadSettings();
}

}  // namespace cad
