#pragma once
#include <QString>
#include <functional>

namespace cad {

class Detection;

// The windows that the bridge opens. The one in use at first shows none, and acts as a user who cancels every one;
// a program puts the real ones in with BridgeSession (windows/BridgeSession.h).
class BridgeWindows {
public:
    struct Wait {
        QString info, timeoutText;
        int limitSeconds = 0;
        bool hiddenUntilLimit = false;
        std::function<int()> arrived;  // 0: not yet
    };

    static BridgeWindows& The();
    static void Use(BridgeWindows* windows);  // nullptr: the one without windows
    virtual ~BridgeWindows() = default;

    virtual int ShowWait(const Wait&) { return 0; }  // what `arrived` gave, or 0 when the user broke off
    virtual bool ShowNotRunning() { return false; }  // true: the user wants the settings
    virtual bool ShowPlatformSelect() { return false; }
    virtual bool ShowSettings(bool /*otherSheets*/) { return false; }  // true: changed and saved
    virtual void ShowDetection(Detection& detection);                  // ticks it to its end
    virtual void PauseDetection(bool /*paused*/) {}
    // A call to the host has been waiting so long. False: the user breaks it off.
    virtual bool ShowLateCall(qint64 /*milliseconds*/) { return true; }
    virtual void HideLateCall() {}
    // The host has been refusing a call so long, being busy. False: the user breaks it off.
    virtual bool ShowBusyHost(qint64 milliseconds);
    virtual void ShowPrompt(const QString& /*text*/) {}  // that the host has not shown
    virtual void TellRestartNeeded() {}
    virtual void BringProgramToFront() {}
};

}  // namespace cad
