#include "COMMON/CAD/exchange/CopyAndRotate.h"

#include "COMMON/CAD/bridge/DrawingRoads.h"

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
{}MbeSendDataPoint point, view
{})",
                 identify, OnNextPoint(Basic("MbeSendLastInput\n")));
}

// The copy stands where the file ended. While there is none, the user is still pointing at the original.
int UstnCopyByMacro(bool repeat) {
    const Basic identify(R"(MbeSetAppVariable "TRANSFRM", "settings.aboutOrigin", 0&, 1&
MbeSettings.snapLock = 0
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

// Each round tells whether the user may want another.
class Steering {
public:
    bool Copy() {
        const int before = ElementCount();
        fQueue("SendCommand", "copy icon", false);
        HostValue click;
        do {
            click = NextClick(kReset);
            if (!click.IsEmpty()) fQueue("SendLastInput");
        } while (!click.IsEmpty() && ElementCount() <= before);
        StartDefaultCommand();
        if (click.IsEmpty()) return false;
        fModel("SelectElement", fModel("GetLastValidGraphicalElement"));
        RotateAbout(click);
        Unselect();
        return true;
    }

    bool Move() {
        StartDefaultCommand();
        fApp("ShowCommand", "");
        fApp("ShowStatus", "");
        fApp("ShowPrompt", u"Wskaż element:"_qs);
        const HostValue from = NextClick(kReset);
        if (from.IsEmpty() || !SelectAt(from)) return false;
        fQueue("SendCommand", "move icon", false);
        Send(from);
        const HostValue to = NextClick(kAnyInput);
        PassOnAndReset();
        if (!to.IsEmpty()) RotateAbout(to);
        Unselect();
        return true;
    }

    void Unselect() { fModel("UnselectAllElements"); }

    void Finish() {
        Unselect();
        fApp("ShowPrompt", "");
        StartDefaultCommand();
    }

private:
    enum InputType { kReset = 2, kDataPoint = 3, kAnyInput = 5 };

    // Empty for an input that is no data point.
    HostValue NextClick(int alsoTaken) {
        const HostValue input = fQueue("GetInput", int(kDataPoint), int(kReset), alsoTaken, alsoTaken);
        if (input["InputType"].Int() != kDataPoint) return {};
        return HostArray{input["Point"], input["View"]};
    }

    bool SelectAt(const HostValue& click) {
        StartDefaultCommand();
        Send(click);
        return fModel("GetSelectedElements")("MoveNext").Bool();
    }

    void RotateAbout(const HostValue& click) {
        fQueue("SendCommand", "ROTATE ICON", false);
        fApp("SetCExpressionValue", "tcb->msToolSettings.rotate.method", 1, "TRANSFRM");
        fApp("SetCExpressionValue", "settings.aboutOrigin", 0, "TRANSFRM");
        Send(click);
        NextClick(kReset);
        PassOnAndReset();
    }

    void PassOnAndReset() {
        fQueue("SendLastInput");
        fQueue("SendReset");
    }

    void Send(const HostValue& click) { fQueue("SendDataPoint", click.Array()[0], click.Array()[1]); }
    void StartDefaultCommand() { fApp["CommandState"]("StartDefaultCommand"); }
    int ElementCount() { return fModel["GraphicalElementCache"]["Count"].Int(); }

    HostValue fApp = Bridge().CadApplication, fQueue = fApp["CadInputQueue"], fModel = UstnModel();
};

int Steer(bool (Steering::*round)(), bool repeat) {
    return Try([&] {
        Steering steering;
        steering.Unselect();
        for (bool again = true; again;) again = (steering.*round)() && repeat;
        steering.Finish();
    });
}

int UstnPlaceAndRotate(int (*byMacro)(bool), bool (Steering::*round)(), bool repeat) {
    CadActivateWindow();
    return Bridge().HasBasic() ? byMacro(repeat) : Steer(round, repeat);
}

// -------------------------------------------------------------------------------------------------- AutoCAD family

int AcadCopy() {
    const std::optional<int> before = AcadObjectCount();
    CadActivateWindow();
    if (CadSendCommandEx(CommandLine("{}_COPY\r", Prefix()), true) <= 0) return 0;
    return !before || AcadObjectCount() > before ? CadSendCommand(CommandLine("_ROTATE _L\r\r")) : 0;
}

// What was moved is the previous selection; the last object of the drawing is some other.
int AcadMove() {
    CadActivateWindow();
    if (CadSendCommandEx(CommandLine("{}_MOVE\r", Prefix()), true) <= 0) return 0;
    return CadSendCommand(CommandLine("_ROTATE _P\r\r"));
}

}  // namespace

int CadCopyAndRotateElement(bool repeat) {
    return Take(
        {.ustn = [&] { return UstnPlaceAndRotate(UstnCopyByMacro, &Steering::Copy, repeat); }, .acad = AcadCopy});
}

int CadMoveAndRotateElement(bool repeat) {
    return Take(
        {.ustn = [&] { return UstnPlaceAndRotate(UstnMoveByMacro, &Steering::Move, repeat); }, .acad = AcadMove});
}

}  // namespace cad
