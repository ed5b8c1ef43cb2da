#pragma once
#include <array>
#include <optional>

#include "COMMON/CAD/bridge/Code.h"
#include "COMMON/CAD/bridge/Platforms.h"
#include "PLATFORM/automation/Automation.h"

namespace cad {

using platform::HostArray, platform::HostError, platform::HostValue, platform::Out, platform::Try, platform::TryOr;

// Operations give 1 when done, 0 when not, and this on a host that has no such thing.
inline constexpr int kNoSuchOperation = -100;

// Ends whatever the AutoCAD family's command line waits for, a text too.
inline constexpr char kEscapeKey[] = "\x1b";

// What the last pick of an element found.
struct TCadLastPick {
    QString Handle;          // empty: nothing
    QString ModelReference;  // MicroStation: of the attached model that holds it; empty for the active one
    TCadPoint3D Point;       // the host's
};

// What the user has chosen for the host.
struct TCadSettings {
    bool UseOleAutomation = true;  // else DDE
    bool KeepConnection = false;
    bool UseAutoSettings = true;
    bool AutoDetectPlatform = true;
    std::array<TCadPlatformCode, 8> PreferredPlatforms{2, 1, 12, 11, 21, 41, 31, 60};
    QString SupportedPlatforms = "\r1\r2\r12\r11\r21\r31\r41\r60\r";
    bool UseVbaMacro = true;
    bool PreferVbaMacro = true;
    int GetComObjMode = 1;  // 1: MicroStation's object may be created when it can't be attached
    bool IcadUseDXF = false;
    bool IcadTestRasterObjBug = true;
    bool IcadOnlyTFW = false;
    QString IcadClassString = "ICAD.Application";
    bool DcadEx17DisableMacros = true;
    bool ConvertColorsToUstn = true;
    bool UstnNumbering = false;
    std::vector<bool TCadSettings::*> SwitchedOff;  // on the command line, whatever is saved
};

// What the program brings along for its drawings.
struct TCadResources {
    QString CellLibraryPath, SymbolLibraryPath, LinetypeFile;
    bool GroupAsBlock = false;
};

// The active properties, as they were last set.
struct TCadPen {
    QString LastLayer, LastLineStyle;
    int LastColor = -3;
    int LastWeight = -3;
    double ObjectLinetypeScale = 1;
    double TextHeight = 0, TextWidth = 0;
    double TextStyleHeight = -1;
    int TextJustification = 0;
    bool TextUnderline = false;
    double ActiveAngle = 0;        // degrees
    bool ActiveAngleSent = false;  // since the batch began: before, the user may have set another
    int UstnAngleMode = -1, UstnAngleFormat = 0;
    // MicroStation's, as noted to be restored: one number, and one for each axis. None where the host didn't tell.
    std::optional<std::vector<double>> UsersAngle, UsersScale;
};

// All that the bridge knows and remembers; only the GUI thread touches it. Nothing is remembered anywhere else.
// Programs read it; what they want to have changed, they say in a call.
struct TCadBridgeState {
    // The host.
    TCadPlatformCode CadType = kCadNone;
    int CadVersion = 0;  // a ProductCode, or 0
    QString CadProductName;
    float CadVersionNumber = 0;  // as CadGetVersion read it
    bool RedlineProduct = false;
    bool DcadBoundingBoxFailed = false;  // this DesignCAD takes points without z
    bool IcadRestricted = false;         // RunCommand and EvaluateLispExpression are not used
    bool IcadPointObjects = true;
    int ItemIndexBase = 1;                  // added to a position from 0 for Item(); see CadDetectIndexBase
    QString AngleBaseCorrection = "0";      // see CadUpdateAngleBase
    QString CommandPrefix = "(command)\r";  // ends the running command
    QString VbaProjectFile;
    QString NotRespondingMessage;
    bool Examining = false;     // CadInitialize runs
    bool HostExamined = false;  // all of the above holds for the host that was last reached
    QString ExaminedVersion;    // of that host, in its own words; empty when it doesn't tell

    TCadSettings Settings;
    TCadResources Resources;
    TCadPen Pen;

    // The connection.
    bool ConnectionOpen = false;
    bool LinkOk = false;      // the last connect reached the host
    bool HostMissed = false;  // a Connection that still lives did not: those within it neither try nor complain again
    std::optional<QString> KeptDrawing;  // the only one that is worked in; see KeptDrawing
    HostValue KeptDocument;              // its object, in the AutoCAD family
    bool DrawingLeft = false;            // another one was found open
    int UndoMarks = 0;                   // with the last that was set here, as the host counts them; 0: it doesn't
    bool HostBusy = false;               // the user broke off the wait for it
    bool DialogsAllowed = true;
    bool DetectionRunning = false;
    bool HandedOver = false;  // by the bridge server
    int DdeServiceIndex = 0;  // from 1
    HostValue CadApplication, CadDocument, CadUtility, CadModelSpace, CadActiveView;
    HostValue CadAppInterface, HandedOverApplication;
    HostValue DdeConversation;
    QString LastDrawingName;  // seen by the last refresh in the AutoCAD family
    bool BatchMode = false;   // by SetCadBatchMode

    // What the host was found to do.
    int TrustedPathsState = 0;  // 0 not tried, 1 TRUSTEDPATHS can be set, -1 it can't or need not
    int ServerAvailable = -1;   // -1 not tried, 0 no, 1 yes
    std::optional<bool> NewObjectsNeedActiveProps;
    bool XDataAutomation = true;
    bool DxfImportAutomation = true;
    bool DrawingDxfExportEnabled = true;

    // The elements that are being collected.
    bool GroupActive = false;
    HostArray GroupObjects;
    HostArray GroupHeldBack;  // those of them that are in no model meanwhile
    int GroupStartCount = 0;
    struct Extent {
        TCadPoint3D Min, Max;
    };
    std::optional<Extent> GroupExtent;

    // What the last operations left.
    QString LastElementHandle, LastEntityName;
    TCadLastPick LastPick;

    Family HostFamily() const { return FamilyOf(CadType); }
    bool IsUstn() const { return HostFamily() == Family::Ustn; }
    bool IsAcadFamily() const { return HostFamily() == Family::Acad; }
    bool IsIcad() const { return CadType == kCadIcad; }
    bool IsAcadOrIcad() const { return CadType == kCadAcad || IsIcad(); }  // the family without R14

    // The channel. Only MicroStation and AutoCAD have the other one, DDE.
    bool UsesAutomation() const { return Settings.UseOleAutomation || IsIcad() || !(IsUstn() || IsAcadFamily()); }
    // There is an object model: V7 has none even with automation.
    bool HasObjects() const {
        return UsesAutomation() && CadType != kCadUstn7 && CadType != kCadAcadR14 && HostFamily() != Family::None;
    }
    bool HasUstnObjects() const { return IsUstn() && HasObjects(); }
    bool HasAcadObjects() const { return IsAcadFamily() && HasObjects(); }
    bool HasBasic() const { return IsUstn() && CadVersionNumber < 10; }
    bool HasPointObjects() const { return IsIcad() && IcadPointObjects; }
    bool HasRunCommand() const { return IsIcad() && !IcadRestricted; }  // and EvaluateLispExpression
    bool NeedsLspCommand() const { return CadVersion == kNanocad; }     // to take AutoLISP
    bool IsProduct(QStringView name) const { return CadProductName == name; }
};

const TCadBridgeState& Bridge();

// In a batch the drawing operations skip their redraws and look-ups; its end makes up for the redraws.
void SetCadBatchMode(bool on);

void CadResetLastInput();  // forgets the active properties that were last set, and the last element

// A support file of the bridge: beside the program, in "Tandem" beside its folder, or among the shared files. Empty
// when there is none.
QString FindTandemFile(const QString& fileName);

// Starts the helper that ends the host's command later. False when it is missing.
bool RunCancelActiveCommand(const QString& first, const QString& second, const QString& third, const QString& fourth,
                            bool flag);

}  // namespace cad
