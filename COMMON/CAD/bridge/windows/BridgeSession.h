#pragma once
#include <QPointer>
#include <QWidget>
#include <memory>

#include "COMMON/CAD/bridge/BridgeWindows.h"
#include "PLATFORM/system/HostWindows.h"

namespace cad {

class TTandemdetectFrm;
class TWaitFrm;

// The start and the end of the bridge in a program: make one after the application object, and keep it to the end.
// While it lives the bridge shows its windows, sees those of the host, asks a busy host again, and lets the user break
// off a call to a silent one. Its end releases the host.
//
//     cad::BridgeSession bridge;
//     cad::SetSupportedPlatforms({...});  // where the program offers fewer than all
//     bridge.SetMainWindow(&window);
//     cad::CadApplyCommandLine();         // once the window is shown
class BridgeSession : private BridgeWindows {
public:
    BridgeSession();
    BridgeSession(const BridgeSession&) = delete;
    ~BridgeSession() override;

    void SetMainWindow(QWidget* window) { fMainWindow = window; }  // comes back to the front after the host was there

    // After which the user is offered to break off a call that has no answer, or that a busy host refuses.
    qint64 lateCallMs = 15'000, busyCallMs = 3'000;

private:
    int ShowWait(const Wait& wait) override;
    bool ShowNotRunning() override;
    bool ShowPlatformSelect() override;
    bool ShowSettings(bool otherSheets) override;
    void ShowDetection(Detection& detection) override;
    void PauseDetection(bool paused) override;
    bool ShowLateCall(qint64 milliseconds) override;
    void HideLateCall() override;
    bool ShowBusyHost(qint64 milliseconds) override;
    void ShowPrompt(const QString& text) override;
    void TellRestartNeeded() override;
    void BringProgramToFront() override;

    std::unique_ptr<platform::HostWindows> fHostWindows;
    bool ShowBreakOff(std::unique_ptr<TWaitFrm>& window, const QString& info);

    std::unique_ptr<TWaitFrm> fLateCall, fBusyHost;
    QPointer<TTandemdetectFrm> fDetection;
    QPointer<QWidget> fMainWindow;
};

}  // namespace cad
