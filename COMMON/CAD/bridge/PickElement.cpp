#include <QScopeGuard>

#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/Dialogues.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

namespace cad {
namespace {

TCadPoint3D PointOnLines(const QStringList& lines, int first) {
    const auto number = [&](int i) { return misc::StrToFloatLoose(lines[first + i]); };
    return {number(0), number(1), number(2)};
}

// The default command does the locating: it selects what lies under the click.
TCadLastPick UstnPickByObjects(const QString& prompt) {
    const HostValue application = Bridge().CadApplication, model = application["ActiveModelReference"];
    const auto tidied = qScopeGuard([] { Try(ustn::ClearFields) && Try(ustn::StartDefaultCommand); });
    for (model("UnselectAllElements");;) {
        ustn::StartDefaultCommand();
        PauseForHost(100);
        ustn::ClearFields();
        application("ShowPrompt", prompt);
        const auto point = ustn::AwaitDataPoint();
        if (!point) return {};
        application["CadInputQueue"]("SendLastInput");
        const HostValue selected = model("GetSelectedElements");
        if (!selected("MoveNext").Bool()) continue;
        const HostValue element = selected["Current"];
        model("UnselectAllElements");
        return {CadGetElementHandle(element), UstnGetElementAttachmentId(element), *point};
    }
}

TCadLastPick UstnPickByMacro(const QString& prompt) {
    const auto lines = UstnLocateByMacro(prompt, Basic(), Basic(R"(Print #1, Str$(filePos)
Print #1, Str$(point.x)
Print #1, Str$(point.y)
Print #1, Str$(point.z)
If elem.isFromActiveModel Then
Print #1, 0
Else
Print #1, Str$(elem.fileNum)
End If)"));
    if (!lines || lines->size() < 5) return {};
    const qint64 model = lines->at(4).toLongLong();
    return {CadFilePosToElementId(lines->at(0).toInt(), model), model ? QString::number(model) : QString(),
            PointOnLines(*lines, 1)};
}

TCadLastPick AcadPickByObjects(const QString& prompt) {
    HostValue element, point;
    Bridge().CadDocument["Utility"]("GetEntity", Out{element}, Out{point}, prompt);
    return {element["Handle"].Text(), {}, TryOr(TCadPoint3D(), [&] { return ReadHostPoint(point); })};
}

TCadLastPick AcadPickByLisp(const QString& prompt) {
    const Lisp definition(R"lisp((defun C:NV_GET_ELEM (/ f e p)
(setq nvolderr *error* *error*  NV_ERR:error)
(setq e (entsel nv_msg))
(setq f (open nvfp "a"))
(if e
(progn
(setq p (trans (cadr e) 1 0))
(print (cdr (assoc 5 (entget (car e)))) f)
(print (rtos (car p) 2 8) f)
(print (rtos (cadr p) 2 8) f)
(print (rtos (caddr p) 2 8) f)
)(print "nil" f))
(close f)
(setq *error* nvolderr)
(princ)))lisp");
    const auto lines = AskByLisp(prompt, "NV_GET_ELEM", definition, "Czekam na kliknięcie elementu.");
    if (!lines || lines->size() < 4) return {};
    return {lines->front(), {}, PointOnLines(*lines, 1)};
}

TCadLastPick PickInHost(const QString& prompt) {
    const TCadBridgeState& bridge = Bridge();
    if (!bridge.IsUstn() && !(bridge.IsAcadFamily() && CadCancelCommandEx(false) == 1)) return {};
    CadActivateWindow();
    if (bridge.IsAcadFamily()) return bridge.HasObjects() ? AcadPickByObjects(prompt) : AcadPickByLisp(prompt);
    return bridge.HasObjects() && bridge.CadVersionNumber >= 8 ? UstnPickByObjects(prompt) : UstnPickByMacro(prompt);
}

}  // namespace

void CadPickElement(const QString& prompt, double& X, double& Y, QString& handle) {
    const Connection connection;
    TCadLastPick& pick = ChangeBridge().LastPick = {};
    if (connection) Try([&] { pick = PickInHost(prompt); });
    handle = pick.Handle;
    if (!handle.isEmpty()) pick.Point.GetXY(Y, X);
}

void CadPickElementPoint(const QString& prompt, double& X, double& Y, QString& handle) {
    CadPickElement(prompt, X, Y, handle);
}

void CadPickElementHandle(const QString& prompt, QString& handle) {
    double X = 0, Y = 0;
    CadPickElementPoint(prompt, X, Y, handle);
}

void CadNotePick(const TCadLastPick& pick) {
    ChangeBridge().LastPick = pick;
    ChangeBridge().LastElementHandle = pick.Handle;
}

}  // namespace cad
