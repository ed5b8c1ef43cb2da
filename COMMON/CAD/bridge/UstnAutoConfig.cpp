#include <QScopedValueRollback>

#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/bridge/HostObjects.h"
#include "COMMON/CAD/bridge/HostQueries.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/Misc/settings/DebugLog.h"

namespace cad {
namespace {

using platform::Automation;

constexpr float kFirstVersion8 = 8.01f;

// The steps of finding the channel. The log tells the two orders apart by their spelling.
class UstnTrial {
public:
    struct Spelling {
        const char *ole, *dde, *getObject;
    };
    explicit UstnTrial(Spelling spelling) : fWords(spelling) {}

    bool Attach(TCadPlatformCode code) const {
        Log("Próbuję %1 dla Ustn %2", fWords.ole, Version(code));
        if (!Try([&] { ChangeBridge().CadAppInterface = Automation::The().Running(UstnClassName(code)); })) {
            Log("%1 dla Ustn %2 nie powiodło się", fWords.getObject, Version(code));
            return false;
        }
        ChangeBridge().CadType = code;
        ChangeBridge().Settings.UseOleAutomation = true;
        return true;
    }

    // Which of the two platforms answers over DDE, if any.
    std::optional<TCadPlatformCode> AskByDde(TCadPlatformCode assumed) const {
        TCadBridgeState& bridge = ChangeBridge();
        Log("Próbuję %1 dla ustn", fWords.dde);
        bridge.Settings.UseOleAutomation = false;
        bridge.CadType = assumed;
        const QuietBridge quiet;
        const Connection connection;
        if (!connection) {
            Log("%1 dla ustn nie powiodło się", fWords.dde);
            return std::nullopt;
        }
        Log("%1 powiodło się, sprawdzam wersję ustn", fWords.dde);
        return CadGetVersion() < kFirstVersion8 ? kCadUstn7 : kCadUstn8;
    }

    // DDE works; automation is used if an object can be made.
    bool CreateOrKeepDde(TCadPlatformCode code) const {
        const bool created = Create(Version(code), [&] { CreateCadOleObjectGuarded(UstnClassName(code)); });
        return Settle(code, created);
    }

    bool CreateXm(const std::function<HostValue(const QString&)>& create) const {
        if (!Create("v8 (XM)", [&] { ChangeBridge().CadAppInterface = create(UstnClassName(kCadUstn8)); }))
            return GiveUp();
        ChangeBridge().CadVersion = kUstnXm;
        return Settle(kCadUstn8, true);
    }

    bool GiveUp() const {
        ChangeBridge().CadType = fTypeBefore;
        return false;
    }

private:
    static const char* Version(TCadPlatformCode code) { return code == kCadUstn7 ? "v7" : "v8"; }
    static void Log(const char* text, const auto&... words) {
        misc::WriteDebugLog(QString(text).arg(QString(words)...));
    }

    bool Create(const char* version, const std::function<void()>& create) const {
        Log("Próbuję jeszcze raz %1 z użyciem CreateOleObject dla ustn %2", fWords.ole, version);
        if (Try(create)) return true;
        Log("%1 z użyciem CreateOleObject dla ustn %2 nie powiodło się", fWords.ole, version);
        return false;
    }

    static bool Settle(TCadPlatformCode code, bool automation) {
        ChangeBridge().CadType = code;
        CadLoadSettings();
        if (automation) ChangeBridge().Settings.GetComObjMode = 1;
        ChangeBridge().Settings.UseOleAutomation = automation;
        return true;
    }

    Spelling fWords;
    TCadPlatformCode fTypeBefore = Bridge().CadType;
};

}  // namespace

bool UstnAutoConfigV8First(bool version7Allowed) {
    if (!HasUstnWindow()) return false;
    const UstnTrial trial({"ole", "dde", "getobj"});
    if (trial.Attach(kCadUstn8)) return true;
    const auto answered = trial.AskByDde(kCadUstn8);
    if (!answered) return trial.CreateXm([](const QString& name) { return Automation::The().Create(name); });
    if (answered == kCadUstn8) return trial.CreateOrKeepDde(kCadUstn8);
    if (!version7Allowed) return trial.GiveUp();
    return trial.Attach(kCadUstn7) || trial.CreateOrKeepDde(kCadUstn7);
}

bool UstnAutoConfigV7First(bool version8Allowed) {
    if (!HasUstnWindow()) return false;
    const UstnTrial trial({"OLE", "DDE", "GetObj"});
    if (trial.Attach(kCadUstn7) && version8Allowed) {
        if (CadGetVersion() < kFirstVersion8) return true;
        ChangeBridge().CadType = kCadUstn8;
        return UstnAutoConfigV8First(false);
    }
    const auto answered = trial.AskByDde(kCadUstn7);
    if (answered == kCadUstn7) return trial.CreateOrKeepDde(kCadUstn7);
    if (!version8Allowed) return trial.GiveUp();
    if (!answered) return trial.CreateXm(CreateCadOleObjectGuarded);
    return trial.Attach(kCadUstn8) || trial.CreateOrKeepDde(kCadUstn8);
}

}  // namespace cad
