#include "COMMON/CAD/bridge/State.h"

#include <QFileInfo>

#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/bridge/TextSettings.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Shell.h"

namespace cad {

TCadBridgeState& Bridge() {
    // Never destroyed: host objects must not be released after the application object has gone.
    static TCadBridgeState* const state = new TCadBridgeState;
    return *state;
}

void SetCadBatchMode(bool on) {
    TCadBridgeState& bridge = Bridge();
    if (std::exchange(bridge.BatchMode, on) == on) return;
    if (on) {
        // The batch takes the underline to be off, and would never say so to the host.
        if (bridge.TextUnderline) CadSetTextUnderline(false);
        return CadResetLastInput();
    }
    RestoreUsersAngleAndScale();
    if (!bridge.HasUstnObjects()) return;
    const Connection connection;
    Try([&] { bridge.CadApplication("RedrawAllViews", 0); });
}

void CadResetLastInput() {
    TCadBridgeState& bridge = Bridge();
    bridge.LastWeight = bridge.LastColor = -3;
    bridge.LastLayer = bridge.LastLineStyle = bridge.LastElementHandle = QString();
    bridge.TextHeight = bridge.TextJustification = 0;
    bridge.TextUnderline = bridge.ActiveAngleSent = false;
}

QString FindTandemFile(const QString& fileName) {
    const QString own = platform::ProgramFolder();
    const QString shared = platform::PathOf(platform::SpecialFolder::CommonPrograms) + "/Halvane Shared/Tandem";
    for (const QString& folder : {own, QFileInfo(own).path() + "/Tandem", shared})
        if (const QString path = platform::ExistingPath(folder + u'/' + fileName); QFileInfo(path).isFile())
            return path;
    return {};
}

bool RunCancelActiveCommand(const QString& first, const QString& second, const QString& third, const QString& fourth,
                            bool flag) {
    const QString program = FindTandemFile("CancelActiveCommand.exe");
    QStringList arguments{first, second, third, fourth};
    if (flag) arguments << "X";
    return !program.isEmpty() && platform::StartProgram(program, arguments);
}

}  // namespace cad
