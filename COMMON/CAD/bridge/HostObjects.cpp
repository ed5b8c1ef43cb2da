#include "COMMON/CAD/bridge/HostObjects.h"

#include <numbers>

#include "COMMON/CAD/bridge/BridgeWindows.h"
#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/HostWindows.h"

namespace cad {
namespace {

using platform::Automation, platform::HostWindows;
using Title = HostWindows::Title;

HostValue ActiveOrNone(const QString& progId) {
    HostValue app;
    Try([&] { GetCadActiveObject(progId, app); });
    return app;
}

HostValue CreatedOrNone(const QString& progId) {
    return TryOr(HostValue(), [&] { return CreateCadOleObjectGuarded(progId); });
}

// The first that answers, and its name. Those of `ifRegistered` are many, and mostly not installed.
std::pair<HostValue, QString> FirstActive(const QStringList& always, const QStringList& ifRegistered) {
    for (const QString& name : always + ifRegistered) {
        if (!always.contains(name) && !Bridge().HandedOver && !Automation::The().IsRegistered(name)) continue;
        if (HostValue app = ActiveOrNone(name); !app.IsEmpty()) return {app, name};
    }
    return {};
}

HostValue UstnApplication(const QString& progId) {
    TCadBridgeState& bridge = ChangeBridge();
    HostValue app = ActiveOrNone(progId);
    if (app.IsEmpty() && bridge.Settings.GetComObjMode == 1 && HasUstnWindow()) app = CreatedOrNone(progId);
    const bool hasDrawing = TryOr(false, [&] {
        return progId == UstnClassName(kCadUstn7) ? !app["MbeDgnInfo"]["dgnFileName"].Text().isEmpty()
                                                  : app["HasActiveDesignFile"].Bool();
    });
    return hasDrawing ? app : bridge.CadAppInterface = HostValue();
}

QStringList VersionedAcadClasses() {
    QStringList names{"BricscadApp.AcadApplication.13.0", "BricscadApp.AcadApplication.12.0",
                      "BricscadApp.AcadApplication.2.6", "BricscadApp.AcadApplication.2", "ZwCAD+.Application"};
    for (int version = 29; version >= 15; --version)
        for (const char* minor : {".2", ".1", ""}) names << "AutoCAD.Application." + QString::number(version) + minor;
    return names;
}

// Its versions 18 and 19 are driven like AutoCAD, the others like IntelliCAD.
HostValue ZwcadLikeAcad() {
    const HostValue app = FirstActive({}, {"ZWCAD.Application"}).first;
    const QString version = TryOr(QString(), [&] { return app["version"].Text(); });
    return version.startsWith("18.") || version.startsWith("19.") ? app : HostValue();
}

HostValue AcadApplication(const QString& progId) {
    static const QStringList versioned = VersionedAcadClasses();
    TCadBridgeState& bridge = ChangeBridge();
    auto [app, className] = FirstActive({progId, "BricscadApp.AcadApplication"}, versioned);
    if (app.IsEmpty()) app = ZwcadLikeAcad();
    if (className.startsWith("BricscadApp")) bridge.CadProductName = "Bricscad";
    if (className.startsWith("ZwCAD+")) bridge.CadProductName = "ZwCAD+";

    const QString name = TryOr(QString(), [&app = app] { return app["Name"].Text().toLower(); });
    if (name.contains("bricscad")) bridge.CadProductName = "Bricscad";
    if (name.contains("autocad lt") && bridge.CadVersion != kAcadLtHandedOver) bridge.CadVersion = kAcadLt;
    if (name.contains("zwcad")) bridge.CadProductName = name.contains("zwcad+") ? "ZwCAD+" : "ZwCAD";
    return app;
}

QStringList OtherIcadClasses() {
    QStringList names{"Gcad.Application", "ZWCAD.Application", "ZwCAD+.Application", "PCAD_AC_X.AcadApplication",
                      "GStarCAD.Application"};
    for (const int version : {24, 23, 22, 21, 15, 14, 13}) names << "Gcad.Application." + QString::number(version);
    for (int year = 2024; year >= 2017; --year) names << "ZWCAD.Application." + QString::number(year);
    return names << "ZWCAD.Application.1";
}

HostValue IcadApplication(const QString& progId) {
    static const QStringList others = OtherIcadClasses();
    TCadBridgeState& bridge = ChangeBridge();
    QStringList first{progId, "ICAD.Application"};
    first.removeDuplicates();
    const auto [app, className] = FirstActive(first, others);
    if (first.contains(className)) return app;
    if (className.startsWith("ZwCAD+")) {
        bridge.CadProductName = "ZwCAD+";
        bridge.CadType = kCadAcad;
    }
    if (className.startsWith("ZWCAD")) bridge.CadProductName = "ZwCAD";
    if (className.startsWith("PCAD_AC_X")) bridge.CadProductName = "Ares";
    return app;
}

// The class that goes with the title of the running Corel program; empty when none runs.
QString CorelClass(bool withVersion) {
    struct Row {
        const char *title, *className;
        bool versioned;
    };
    static constexpr Row kRows[] = {
        {"Corel DESIGNER", "CorelDESIGNER.Application", false}, {"CorelDRAW X5", "CorelDRAW.Application.15", true},
        {"CorelDRAW X4", "CorelDRAW.Application.14", true},     {"CorelDRAW X3", "CorelDRAW.Application.13", true},
        {"CorelDRAW 12", "CorelDRAW.Application.12", true},     {"CorelDRAW", "CorelDRAW.Application", false}};
    for (const Row& row : kRows)
        if ((withVersion || !row.versioned) && HostWindows::The().FindByTitle(row.title, Title::Contains))
            return row.className;
    return {};
}

HostValue CorelApplication(const QString& progId) {
    for (const QString& name : {progId, CorelClass(false)}) {
        if (name.isEmpty() && !Bridge().HandedOver) continue;
        if (HostValue app = ActiveOrNone(name); !app.IsEmpty()) return app;
        if (HostValue app = CreatedOrNone(name); !app.IsEmpty()) return app;
    }
    return {};
}

// Where the objects of the state come from.
struct ObjectNames {
    const char* document;
    const char* probe = nullptr;  // the further object that tells whether the old document still lives
    HostValue TCadBridgeState::*further = nullptr;
};

std::optional<ObjectNames> NamesOfObjects() {
    switch (Bridge().HostFamily()) {
        case Family::Ustn:
            return ObjectNames{Bridge().CadType == kCadUstn7 ? "ActiveDocument" : "ActiveDesignFile"};
        case Family::Acad:
            return ObjectNames{"ActiveDocument", "Utility", &TCadBridgeState::CadUtility};
        case Family::Tcad:
            return ObjectNames{"ActiveDrawing", "ActiveView", &TCadBridgeState::CadActiveView};
        case Family::Dcad:
            return ObjectNames{"ActiveDocument", "Entities", &TCadBridgeState::CadModelSpace};
        case Family::Corel:
            return ObjectNames{"ActiveDocument"};
        case Family::None:
            break;
    }
    return std::nullopt;
}

int ProbeOldObjects(const ObjectNames& names) {
    const TCadBridgeState& bridge = Bridge();
    const auto answers = [](const HostValue& object, const char* member) {
        return object.IsObject() && Try([&] { object[member]; });
    };
    if (!answers(bridge.CadApplication, names.document)) return 2;
    return names.probe && !answers(bridge.CadDocument, names.probe) ? 3 : 1;
}

void TakeObjects(const HostValue& app, const ObjectNames& names) {
    TCadBridgeState& bridge = ChangeBridge();
    bridge.CadApplication = app;
    bridge.CadDocument = app[names.document];
    if (names.further) bridge.*names.further = bridge.CadDocument[names.probe];
    if (bridge.IsAcadFamily()) bridge.CadModelSpace = bridge.CadDocument["ModelSpace"];
}

bool IsAnotherDrawing() {
    TCadBridgeState& bridge = ChangeBridge();
    const QString name = TryOr(QString(), [&] { return bridge.CadDocument["FullName"].Text(); });
    return std::exchange(bridge.LastDrawingName, name) != name;
}

QString AngleBaseInDrawingUnit(const HostValue& document) {
    double base = document("GetVariable", "ANGBASE").Number();
    if (!(base >= 1e-100 && base <= 1e100)) base = 0;
    const int unit = document("GetVariable", "AUNITS").Int();
    if (document("GetVariable", "ANGDIR").Int() != 0 && base != 0) base = -base;
    const double halfTurn = unit == 0 ? 180 : unit == 2 ? 200 : unit == 3 ? std::numbers::pi : 0;
    return halfTurn == 0 ? "0" : misc::FloatToStrDec(base * halfTurn / std::numbers::pi, 6);
}

// The program's own windows are never the host's, whatever they are called.
std::optional<HostWindows::Id> WindowTitled(const QString& text, Title how) {
    for (const HostWindows::Window& window : HostWindows::The().TopWindows())
        if (!window.own && (how == Title::Contains ? window.title.contains(text) : window.title.startsWith(text)))
            return window.id;
    return std::nullopt;
}

// The title begins with the program's name, its maker's or its trade's.
std::optional<HostWindows::Id> AcadWindow() {
    auto window = WindowTitled("AutoCAD", Title::StartsWith);
    for (const char* word : {"AutoCAD", "Civil", ".dwg"})
        if (!window) window = WindowTitled(word, Title::Contains);
    return window;
}

std::optional<HostWindows::Id> WindowOfClass(const char* className) {
    const auto window = HostWindows::The().FindByClass(className);
    return window ? std::optional(window->id) : std::nullopt;
}

std::optional<HostWindows::Id> WindowByObjectModel() {
    const TCadBridgeState& bridge = Bridge();
    if (!bridge.HasUstnObjects() && !bridge.HasAcadObjects()) return std::nullopt;
    const Connection connection;
    if (bridge.CadType == kCadAcad)
        for (const char* member : {"HWND", "Hwnd32"})
            if (const qint64 id = TryOr(qint64(0), [&] { return bridge.CadApplication[member].Int64(); }))
                return HostWindows::Id(id);
    const QString caption = TryOr(QString(), [&] { return bridge.CadApplication["Caption"].Text(); });
    return caption.isEmpty() ? std::nullopt : WindowTitled(caption, Title::StartsWith);
}

std::optional<HostWindows::Id> WindowByItsLooks() {
    const TCadBridgeState& bridge = Bridge();
    switch (bridge.CadType) {
        case kCadUstn7:
        case kCadUstn8:
            return WindowOfClass("MstnTop");
        case kCadAcadR14:
        case kCadAcad:
            return AcadWindow();
        case kCadIcad: {
            const auto window =
                WindowOfClass(bridge.IsProduct(u"ZwCAD") ? "ZwCADApplicationWindow" : "IntelliCADApplicationWindow");
            return window ? window : WindowOfClass("ICADApplicationWindow");
        }
        case kCadTcad:
            return WindowTitled("TurboCAD", Title::Contains);
        case kCadDcad:
            return WindowOfClass(bridge.CadVersion == kDcadExpress ? "DesignCADExpress16" : "DesignCAD3DMAX16");
        case kCadCorel:
            return WindowTitled("Corel", Title::Contains);
        default:
            return std::nullopt;
    }
}

}  // namespace

QString UstnClassName(TCadPlatformCode code) {
    return code == kCadUstn7 ? "MicroStation.Application" : "MicroStationDGN.Application";
}

bool HasUstnWindow() { return WindowOfClass("MstnTop").has_value(); }
bool HasAcadWindow() { return AcadWindow().has_value(); }

void GetCadActiveObject(const QString& progId, HostValue& app) {
    TCadBridgeState& bridge = ChangeBridge();
    app = bridge.HandedOver ? bridge.HandedOverApplication : bridge.CadAppInterface = Automation::The().Running(progId);
}

void GetCadApplicationObject(const QString& progId, HostValue& app) {
    CadEnsureInitialized();
    const TCadBridgeState& bridge = Bridge();
    const auto named = [&](const QString& usual) { return progId.isEmpty() ? usual : progId; };
    app = {};
    if (bridge.IsUstn())
        app = UstnApplication(named(UstnClassName(bridge.CadType)));
    else if (bridge.CadType == kCadAcad)
        app = AcadApplication(named("AutoCad.Application"));
    else if (bridge.CadType == kCadIcad)
        app = IcadApplication(named(bridge.Settings.IcadClassString));
    else if (bridge.CadType == kCadCorel)
        app = CorelApplication(named(CorelClass(true)));
    else if (bridge.CadType == kCadTcad)
        GetCadActiveObject(named("TurboCAD.Application"), app);
    else if (bridge.CadType == kCadDcad)
        GetCadActiveObject(
            named(bridge.CadVersion == kDcadExpress ? "DesignCADExpress.Application" : "DesignCAD.Application"), app);
}

int CadRefreshAutomationObjects() {
    CadEnsureInitialized();
    if (!Bridge().UsesAutomation()) return -1;
    HostValue app;
    if (!Try([&] { GetCadApplicationObject({}, app); }) || app.IsEmpty()) {
        CadReportNotRunning();
        return 0;
    }
    const auto names = NamesOfObjects();
    if (!names) return -1;
    const int old = ProbeOldObjects(*names);
    if (!Try([&] { TakeObjects(app, *names); })) {
        CadReportNotRunning();  // or has no drawing open, which the same window tells
        return -4;
    }
    return Bridge().IsAcadFamily() && IsAnotherDrawing() ? 3 : old;
}

void CadDetectIndexBase() {
    TCadBridgeState& bridge = ChangeBridge();
    bridge.ItemIndexBase = 0;
    if (!bridge.IsIcad() || bridge.CadVersion == kGstarcad2010 || bridge.CadVersion == kGstarcad2012) return;
    if (TryOr(0, [&] { return bridge.CadModelSpace["Count"].Int(); }) <= 0) return;
    const QString first = TryOr(
        QString(), [&] { return bridge.CadApplication["ActiveDocument"]["ModelSpace"]("Item", 0)["Handle"].Text(); });
    bridge.ItemIndexBase = first.isEmpty() ? 1 : 0;
}

void CadUpdateAngleBase() {
    const Connection connection;
    TCadBridgeState& bridge = ChangeBridge();
    if (bridge.IsAcadOrIcad())
        bridge.AngleBaseCorrection = TryOr(QString("0"), [&] { return AngleBaseInDrawingUnit(bridge.CadDocument); });
}

void CadActivateWindow() {
    CadEnsureInitialized();
    auto window = WindowByObjectModel();
    if (!window) window = WindowByItsLooks();
    if (window) HostWindows::The().BringToForeground(*window);
}

std::optional<QString> CadHostTitle() {
    const auto host = WindowByItsLooks();
    for (const HostWindows::Window& window : HostWindows::The().TopWindows())
        if (host == window.id) return window.title;
    return std::nullopt;
}

void CadShowNotRunningDialog() {
    if (BridgeWindows::The().ShowNotRunning()) ShowCadSettingsDialog(Bridge().CadType == kCadNone);
}

void CadReportNotRunning() {
    const TCadBridgeState& bridge = Bridge();
    if (bridge.DialogsAllowed && !bridge.HostMissed && !bridge.HostBusy) CadShowNotRunningDialog();
}

void CadReleaseAutomationObjects() {
    TCadBridgeState& bridge = ChangeBridge();
    if (bridge.ConnectionOpen) CadDisconnect();
    bridge.DdeConversation = bridge.CadDocument = bridge.CadUtility = bridge.CadModelSpace = bridge.CadActiveView = {};
    bridge.CadApplication = bridge.HandedOverApplication = bridge.CadAppInterface = {};
    bridge.HandedOver = false;  // or no host would ever be looked for again
}

}  // namespace cad
