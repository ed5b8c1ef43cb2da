#include "COMMON/CAD/bridge/Views.h"

#include <QScopeGuard>

#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/Dialogues.h"

namespace cad {
namespace {

int UstnViewNumber() {
    return Bridge().HasObjects() ? TryOr(1, [] { return ustn::CurrentView()["Index"].Int(); }) : 1;
}

int UstnPan(const QString& prompt, const TCadPoint3D& center) {
    const Keyins pan("PAN VIEW {}", UstnViewNumber());
    if (prompt.isEmpty()) return CadSendCommand(Keyins("{};xy={6z}", pan, center));
    if (Bridge().HasObjects()) {
        CadActivateWindow();
        return Try([&] {
            Bridge().CadApplication("ShowPrompt", prompt);
            ustn::SendCommand(pan);
            ustn::SendDataPoint(center);
        });
    }
    return UstnStartMacro(Basic(R"(Sub main
Dim Point As MbePoint
MbeWritePrompt  {}
MbeSendCommand {}
Point.x = {6}#
Point.y = {6}#
Point.z = 0.0#
MbeSendDataPoint Point, 1%
End Sub)",
                                prompt, pan, center.X, center.Y));
}

int UstnZoom(const TCadPoint3D& center, double factor) {
    const auto byObjects = [&] {
        const HostValue view = ustn::CurrentView();
        view("ZoomAboutPoint", CadMakePointVariant(center), factor);
        view("Redraw");
    };
    return Bridge().HasObjects() && Try(byObjects) ? 1 : UstnPan({}, center);
}

double ViewHeight() { return Bridge().CadDocument("GetVariable", "VIEWSIZE").Number(); }

void AcadZoomCenter(const TCadPoint3D& center, double factor) {
    const double height = ViewHeight() * factor;
    for (int time = 0; time < 2; ++time)  // some hosts only half do it the first time
        Bridge().CadApplication("ZoomCenter", CadMakePointVariant(center), height);
}

void AcadMoveViewport(const TCadPoint3D& center) {
    const TCadBridgeState& bridge = Bridge();
    const HostValue viewport = bridge.CadDocument["ActiveViewport"];
    if (!bridge.HasPointObjects() || !Try([&] { viewport.Put("Center", CadMakePointVariant(center.X, center.Y, 0)); }))
        viewport.Put("Center", HostArray{center.X, center.Y});
    bridge.CadApplication["ActiveDocument"]("Regen", 0);
}

bool IcadZoomByWindow(const TCadPoint3D& center, double factor) {
    const TCadBridgeState& bridge = Bridge();
    if (!bridge.IsIcad() || bridge.IsProduct(u"GStarCAD") || bridge.CadVersion == kIntersoft) return false;
    return TryOr(false, [&] {
        const TCadPoint3D screen = ReadHostPoint(bridge.CadDocument("GetVariable", "SCREENSIZE"));
        const double up = ViewHeight() * factor / 2, across = up * screen.X / screen.Y;
        return CadZoomWindow(center.Y - up, center.X - across, center.Y + up, center.X + across) == 1;
    });
}

int AcadZoom(const TCadPoint3D& center, double factor) {
    if (Bridge().HasObjects() &&
        (Try([&] { AcadZoomCenter(center, factor); }) || (factor == 1 && Try([&] { AcadMoveViewport(center); })) ||
         IcadZoomByWindow(center, factor)))
        return 1;
    if (Bridge().NeedsLspCommand())
        return CadSendCommand(CommandLine("{}_Zoom _w {6z}\r{6z}\r{}", Prefix(), center, center, Prefix()));
    const Lisp zoom("(command \"'_Zoom\" \"_c\" {} \"\")\r", AnswersIn(CommandLine("{6z}", center)));
    return Bridge().UsesAutomation() ? CadSendCommand(zoom) : CadRunLispBesideCommand(zoom);
}

void TcadPan(const TCadPoint3D& center, double factor) {
    const HostValue view = Bridge().CadActiveView;
    HostValue x, y, z;
    view("WorldToView", center.X, center.Y, center.Z, Out{x}, Out{y}, Out{z});
    view.Put("ViewLeft", x.Number() - view["ViewWidth"].Number() * factor / 2);
    view.Put("ViewTop", y.Number() + view["ViewHeight"].Number() * factor / 2);
}

void DcadPan(const TCadPoint3D& center) {
    const HostValue document = Bridge().CadDocument, view = document["ActiveView"], points = view["CmdPoints"];
    document.Put("SilentMode", true);
    const auto audible = qScopeGuard([&] { Try([&] { document.Put("SilentMode", false); }); });
    Bridge().DcadBoundingBoxFailed ? points("SetCommandPoint", center.X, center.Y)
                                   : points("SetCommandPoint", center.X, center.Y, center.Z);
    view("zoom", 1);
}

int AcadZoomWindow(const TCadPoint3D& a, const TCadPoint3D& b) {
    const TCadBridgeState& bridge = Bridge();
    if (bridge.HasObjects() && !bridge.IsProduct(u"GStarCAD") &&
        Try([&] { bridge.CadApplication("ZoomWindow", CadMakePointVariant(a), CadMakePointVariant(b)); }))
        return 1;
    const int result = CadSendCommand(CommandLine("{}_Zoom _w {4},0 {4},0\r", Prefix(), a, b));
    CadCancelCommandEx(false);
    return result;
}

}  // namespace

int CadZoomToPoint(const QString& prompt, double X, double Y, double Z) {
    const Connection connection;
    return Bridge().IsUstn() ? UstnPan(prompt, HostPoint(X, Y, Z)) : CadZoomCenterHeight(X, Y, Z, 1);
}

int CadZoomCenterHeight(double X, double Y, double Z, double heightFactor) {
    const Connection connection;
    const TCadPoint3D center = HostPoint(X, Y, Z);
    switch (Bridge().HostFamily()) {
        case Family::Ustn:
            return UstnZoom(center, heightFactor);
        case Family::Acad:
            return AcadZoom(center, heightFactor);
        case Family::Tcad:
            return Try([&] { TcadPan(center, heightFactor); });
        case Family::Dcad:
            return Try([&] { DcadPan(center); });
        case Family::Corel:
            return Try(
                [&] { Bridge().CadApplication["ActiveWindow"]["ActiveView"]("SetViewPoint", center.X, center.Y); });
        case Family::None:
            break;
    }
    return kNoSuchOperation;
}

int CadZoomWindow(double X1, double Y1, double X2, double Y2) {
    const Connection connection;
    const TCadPoint3D a = HostPoint(X1, Y1), b = HostPoint(X2, Y2);
    if (Bridge().IsUstn()) return CadSendCommand(Keyins("WINDOW AREA EXTENDED;xy={4};xy={4};reset", a, b));
    return Bridge().IsAcadOrIcad() ? AcadZoomWindow(a, b) : kNoSuchOperation;
}

int CadGetActiveViewWindow(double& X, double& Y, double& width, double& height) {
    const Connection connection;
    const TCadBridgeState& bridge = Bridge();
    if (!bridge.UsesAutomation()) return 0;
    if (!bridge.HasUstnObjects() && !bridge.HasAcadObjects()) return kNoSuchOperation;
    return Try([&] {
        const HostValue view =
            bridge.IsUstn() ? ustn::CurrentView() : bridge.CadApplication["ActiveDocument"]["ActiveViewport"];
        const TCadPoint3D center = ReadHostPoint(view["Center"]);
        const TCadPoint3D size = bridge.IsUstn() ? ReadHostPoint(view["Extents"])
                                                 : TCadPoint3D{view["Width"].Number(), view["Height"].Number()};
        center.GetXY(Y, X);
        size.GetXY(width, height);
    });
}

}  // namespace cad
