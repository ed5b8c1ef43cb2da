#include "COMMON/CAD/exchange/CopyAndRotate.h"

#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/Dialogues.h"
#include "COMMON/CAD/bridge/DrawingHelpers.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/InteractiveSteps.h"

namespace cad {
using namespace drawing;
namespace {

// ------------------------------------------------------------------------------------------- MicroStation's macros

// A command of the user's ends the macro; a data point runs the statements.
Basic OnNextPoint(const Basic& statements) {
    return Basic(R"(MbeGetInput MBE_DataPointInput, MBE_ResetInput, MBE_CommandInput
If MbeState.inputType = MBE_CommandInput Then goto lab2
If MbeState.getInputDataPoint(point, view) = MBE_Success Then
{}End If
)",
                 statements);
}

// `start` starts the tool, and `place` follows once the user has given it his first point.
int StartSteering(const Basic& start, const Basic& place, bool repeat) {
    return UstnStartMacro(Basic(R"(Sub main
Dim view As Integer
Dim point As MbePoint
Dim element As New MbeElement
Dim filePos As Long, fp2 As Long
Dim snapLock As Integer
Lab1:
{}MbeGetInput MBE_DataPointInput, MBE_ResetInput, MBE_CommandInput
If MbeState.inputType = MBE_ResetInput Then MbeStartDefaultCommand
If MbeState.inputType <> MBE_DataPointInput Then goto lab2
MbeSendLastInput
Lab3:
{}{}lab2:
End Sub)",
                                start, OnNextPoint(place), repeat ? Basic("goto lab1\n") : Basic()));
}

// `identify` shows the tool its element.
Basic RotateAboutPoint(const Basic& identify) {
    return Basic(R"(MbeSendCommand "ROTATE ICON "
MbeSetAppVariable "TRANSFRM", "tcb->msToolSettings.rotate.method", 1&
snapLock = MbeSettings.snapLock
MbeSettings.snapLock = 0
{}MbeSendDataPoint point, view
MbeSettings.snapLock = snapLock
{})",
                 identify, OnNextPoint(Basic("MbeSendLastInput\n")));
}

// The copy stands where the file ended. While there is none, the user is still pointing at the original.
int UstnCopyByMacro(bool repeat) {
    const Basic identify(R"(MbeSetAppVariable "TRANSFRM", "settings.aboutOrigin", 0&, 1&
MbeLocateElement fp2, element.componentFilePos,0, point
)");
    return StartSteering(Basic("fp2 = MbeDgnInfo.endOfFile\nMbeSendCommand \"Copy ICON\"\n"),
                         Basic("MbeSendLastInput\nfilePos = element.fromFile(fp2)\nIf filePos < 0 Then goto Lab3\n{}",
                               RotateAboutPoint(identify)),
                         repeat);
}

int UstnMoveByMacro(bool repeat) {
    const Basic samePoint("MbeSendDataPoint point, view\n");
    return StartSteering(Basic("MbeSendCommand \"Move ICON\"\n"), Basic("{}{}", samePoint, RotateAboutPoint(samePoint)),
                         repeat);
}

// ------------------------------------------------------------------------------------- MicroStation's object model

void Unselect() { UstnActiveModel()("UnselectAllElements"); }
void PassOnLastInput() { Bridge().CadApplication["CadInputQueue"]("SendLastInput"); }

// The user's next input goes to the tool, and is the last that it gets.
std::optional<TCadPoint3D> PassOnFinalInput() {
    const std::optional<TCadPoint3D> point = ustn::AwaitDataPoint();
    PassOnLastInput();
    ustn::SendReset();
    return point;
}

void RotateSelection(const TCadPoint3D& pivot) {
    const HostValue& app = Bridge().CadApplication;
    ustn::SendCommand(Keyins("ROTATE ICON"));
    app("SetCExpressionValue", "tcb->msToolSettings.rotate.method", 1, "TRANSFRM");
    app("SetCExpressionValue", "settings.aboutOrigin", 0, "TRANSFRM");
    ustn::SendDataPoint(pivot);
    PassOnFinalInput();
}

// A round tells whether the user may want another.
bool CopyRound() {
    const int before = CadCountModelElements();
    ustn::SendCommand(Keyins("copy icon"));
    std::optional<TCadPoint3D> place;
    do {
        place = ustn::AwaitDataPoint();
        if (place) PassOnLastInput();
    } while (place && CadCountModelElements() <= before);
    ustn::StartDefaultCommand();
    if (!place) return false;
    UstnActiveModel()("SelectElement", CadGetLastElement());
    RotateSelection(*place);
    return true;
}

bool SelectAt(const TCadPoint3D& point) {
    ustn::StartDefaultCommand();
    ustn::SendDataPoint(point);
    return UstnActiveModel()("GetSelectedElements")("MoveNext").Bool();
}

bool MoveRound() {
    ustn::StartDefaultCommand();
    ustn::ClearFields();
    Bridge().CadApplication("ShowPrompt", u"Wskaż element:"_qs);
    const std::optional<TCadPoint3D> grip = ustn::AwaitDataPoint();
    if (!grip || !SelectAt(*grip)) return false;
    ustn::SendCommand(Keyins("move icon"));
    ustn::SendDataPoint(*grip);
    if (const std::optional<TCadPoint3D> place = PassOnFinalInput()) RotateSelection(*place);
    return true;
}

int Steer(bool (*round)(), bool repeat) {
    return Try([&] {
        do Unselect();
        while (round() && repeat);
        Unselect();
        ustn::ClearFields();
        ustn::StartDefaultCommand();
    });
}

int UstnPlaceAndRotate(int (*byMacro)(bool), bool (*round)(), bool repeat) {
    CadActivateWindow();
    if (!Bridge().HasBasic()) return Steer(round, repeat);
    CadClearSelection();  // the tools would take it in place of the element that the user points at
    return byMacro(repeat);
}

// -------------------------------------------------------------------------------------------------- AutoCAD family

// The previous selection are the originals.
int AcadCopy() {
    const std::optional<int> before = AcadObjectCount();
    const NewElements copies;
    CadActivateWindow();
    const bool isCopied = Bridge().HasObjects() ? CadSendCommandEx(CommandLine("{}_COPY\r", Prefix()), true) > 0 &&
                                                      (!before || AcadObjectCount() > before)
                                                : interactive::AcadDrawWatched(CommandLine("_COPY"));
    return isCopied && copies.Select() == 1 ? CadSendCommand(CommandLine("_ROTATE\r")) : 0;
}

// What was moved is the previous selection; the last object of the drawing is some other. With something still
// selected the tool wouldn't ask for its objects.
int AcadMove() {
    CadActivateWindow();
    if (!Bridge().HasObjects())
        interactive::AcadDrawWatched(CommandLine("_MOVE"));
    else if (CadSendCommandEx(CommandLine("{}_MOVE\r", Prefix()), true) <= 0)
        return 0;
    return CadSendCommand(CommandLine("{}_ROTATE _P\r\r", Prefix()));
}

}  // namespace

int CadCopyAndRotateElement(bool repeat) {
    return Take({.ustn = [&] { return UstnPlaceAndRotate(UstnCopyByMacro, CopyRound, repeat); }, .acad = AcadCopy});
}

int CadMoveAndRotateElement(bool repeat) {
    return Take({.ustn = [&] { return UstnPlaceAndRotate(UstnMoveByMacro, MoveRound, repeat); }, .acad = AcadMove});
}

}  // namespace cad
