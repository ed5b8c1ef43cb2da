#include "COMMON/CAD/bridge/ChangeState.h"

#include <QFileInfo>

#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/bridge/TextSettings.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Shell.h"

namespace cad {

const TCadBridgeState& Bridge() { return ChangeBridge(); }

TCadBridgeState& ChangeBridge() {
    // Never destroyed: host objects must not be released after the application object has gone.
    static TCadBridgeState* const state = new TCadBridgeState;
    return *state;
}

void SetCadBatchMode(bool on) {
    TCadBridgeState& bridge = ChangeBridge();
    if (std::exchange(bridge.BatchMode, on) == on) return;
    if (on) {
        // The batch takes the underline to be off, and would never say so to the host.
        if (bridge.Pen.TextUnderline) CadSetTextUnderline(false);
        return CadResetLastInput();
    }
    RestoreUsersAngleAndScale();
    if (!bridge.HasUstnObjects()) return;
    const Connection connection;
    Try([&] { bridge.CadApplication("RedrawAllViews", 0); });
}

void CadResetLastInput() {
    TCadBridgeState& bridge = ChangeBridge();
    bridge.Pen.LastWeight = bridge.Pen.LastColor = -3;
    bridge.Pen.LastLayer = bridge.Pen.LastLineStyle = bridge.LastElementHandle = QString();
    bridge.Pen.TextHeight = bridge.Pen.TextJustification = 0;
    bridge.Pen.TextUnderline = bridge.Pen.ActiveAngleSent = false;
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
