#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/DrawingHelpers.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "COMMON/CAD/codes/TextAlignment.h"

namespace cad {
using namespace drawing;
namespace {

int UstnTextByMacro(const QString& text, const TCadPoint3D& at) {
    return UstnRunMacroAndWait(Basic(R"(Sub main
Dim point As MbePoint
point.x = {6}
point.y = {6}
point.z = {6}
{}MbeSendDataPoint point, 1%
MbeStartDefaultCommand
End Sub)",
                                     at.X, at.Y, at.Z, UstnTextInEditor(text))) > 0;
}

int UstnText(const QString& text, const TCadPoint3D& at, const PlacedText& how) {
    const bool done = ByObjects([&] {
        std::optional<UstnTextBackground> background;
        if (how.isMasked) background.emplace(true);
        UstnAddAndRedraw(UstnNewText(text, at, UstnSettings()["Angle"].Number()));
    });
    if (done) return 1;
    if (text.contains(u';') && Bridge().HasBasic()) return UstnTextByMacro(text, at);
    return text.trimmed().isEmpty() ? 0 : CadSendCommandEx(Keyins("P,PTEXT;T,{};xy={6z};null", text, at), true);
}

// A text as an object of the AutoCAD family.
class AcadTextObject {
public:
    AcadTextObject(const QString& text, const TCadPoint3D& at, const PlacedText& how)
        : fLines(TextLines(WithUnderline(text))),
          fIsMasked(how.isMasked && fBridge.CadVersion != kGstarcad2012),
          fIsMultiline(text.contains(u'\r')),
          fIsMoved(Bridge().IsIcad() && (Bridge().IcadPointObjects || Bridge().CadProductName == u"GstarCAD")),
          fAt(at) {}

    bool Place() {
        if (!Try([&] { Create(); })) return false;
        if (!Try([&] { Shape(); })) {
            Try([&] { fObject("Delete"); });
            return false;
        }
        Try([&] { fObject("Update"); });
        if (!fBridge.BatchMode) Try([&] { fBridge.LastElementHandle = fObject["handle"].Text(); });
        return true;
    }

private:
    // Some hosts lose the place of a text while it is aligned: there it is made at the origin, and moved at last.
    HostValue FirstPlace() const { return CadMakePointVariant(fIsMoved ? TCadPoint3D{} : fAt); }

    void Create() {
        FollowTextSize();
        fIsMultiline = (fIsMultiline || fIsMasked) && Try([&] {
                           fObject =
                               AcadSpace()("AddMText", FirstPlace(), fBridge.Pen.TextHeight, AcadParagraphs(fLines));
                       });
        if (!fIsMultiline) fObject = AcadSpace()("AddText", fLines.join(u' '), FirstPlace(), fBridge.Pen.TextHeight);
        CadFixNewObjectProps(fObject);
    }

    // The user may have changed the size in the host.
    void FollowTextSize() {
        if (fBridge.Pen.TextHeight > 0 && fBridge.BatchMode) return;
        double size = fBridge.Pen.TextHeight;
        Try([&] { size = fBridge.CadDocument("GetVariable", "TEXTSIZE").Number(); });
        constexpr double kSentPrecision = 1e-6;
        if (std::abs(size - fBridge.Pen.TextHeight) < kSentPrecision) return;
        fBridge.Pen.TextHeight = size;
        fBridge.Pen.TextWidth = 0;
    }

    void Shape() {
        if (fIsMultiline)
            ShapeParagraphs();
        else
            Try([&] { fObject.Put("ObliqueAngle", fBridge.CadDocument["ActiveTextStyle"]["ObliqueAngle"]); });
        if (fBridge.Pen.TextHeight > 0 && fBridge.Pen.TextWidth > 0)
            Try([&] { fObject.Put("ScaleFactor", fBridge.Pen.TextWidth / fBridge.Pen.TextHeight); });
        Try([&] { fObject.Put("Rotation", ActiveRotation()); });
        if (fBridge.Pen.TextJustification != 0) Align();
        if (fIsMoved) fObject("Move", FirstPlace(), CadMakePointVariant(fAt));
    }

    void ShapeParagraphs() {
        if (Bridge().IsIcad()) Try([&] { fObject.Put("Height", fBridge.Pen.TextHeight); });
        if (fIsMasked)
            AcadMask(fObject);
        else
            Try([&] { fObject.Put("Width", 0.0); });  // or it would wrap at the width it was made with
    }

    void Align() {
        static constexpr TextAlignment kUnknown{.Code = 0, .AttachmentPoint = 1};
        const TextAlignment* known = FindTextAlignment(fBridge.Pen.TextJustification);
        const TextAlignment& alignment = known ? *known : kUnknown;
        if (fIsMultiline) {
            fObject.Put("AttachmentPoint", alignment.AttachmentPoint);
            if (!fIsMoved) fObject.Put("InsertionPoint", FirstPlace());
            return;
        }
        if (!Try([&] { fObject.Put("Alignment", alignment.Code); })) {
            fObject.Put("VerticalAlignment", alignment.VerticalAlignment);
            fObject.Put("HorizontalAlignment", alignment.HorizontalAlignment);
        }
        if (fIsMoved)
            fObject("Update");
        else if (known)  // without this point an aligned text stands at the origin
            fObject.Put("TextAlignmentPoint", FirstPlace());
    }

    TCadBridgeState& fBridge = ChangeBridge();
    QStringList fLines;
    const bool fIsMasked;
    bool fIsMultiline, fIsMoved;
    TCadPoint3D fAt;
    HostValue fObject;
};

CommandLine TextCommand(const QString& text, const TCadPoint3D& at) {
    const TCadBridgeState& bridge = Bridge();
    const bool isMultiline = text.contains(u'\r');
    CommandLine command = isMultiline ? CommandLine("{}_TEXT", Prefix()) : CommandLine("{}_-TEXT", Prefix());
    if (const int code = bridge.Pen.TextJustification) {
        const TextAlignment* alignment = FindTextAlignment(code);
        command.Add(" _J\r_{}", alignment ? alignment->VerticalFirst.toString() : u"BL"_qs);
    }
    command.Add("\r{6z}\r", at);
    if (bridge.Pen.TextStyleHeight == 0) command.Add("\r");
    command.Add("{8}d\r", 0 - bridge.Pen.ActiveAngle);
    if (!isMultiline) return command.Add("{line}\r", WithUnderline(text));
    // An empty line would end the command, and those after it would run as commands.
    for (const QString& line : TextLines(WithUnderline(text))) command.Add("{line}\r", line.isEmpty() ? u" "_qs : line);
    return command.Add("\r");
}

int AcadTextByCommand(const QString& text, const TCadPoint3D& at) {
    const std::optional<int> before = AcadObjectCount();
    LearnTextStyleHeight();
    const int result = CadSendCommand(TextCommand(text, at));
    if (!before) return result;
    if (AcadObjectCount() == before) return 0;
    ChangeBridge().LastElementHandle = CadGetLastElementHandle();
    return result;
}

int AcadText(const QString& text, const TCadPoint3D& at, const PlacedText& how) {
    if (IsOldAcad()) return kNoSuchOperation;
    return Bridge().HasObjects() && AcadTextObject(text, at, how).Place() ? 1 : AcadTextByCommand(text, at);
}

int TcadText(const QString& text, const TCadPoint3D& at) {
    constexpr int kTextHeightProperty = 283;
    const TCadBridgeState& bridge = Bridge();
    const double height = bridge.Pen.TextHeight > 0
                              ? bridge.Pen.TextHeight
                              : bridge.CadDocument["Properties"]("Item", kTextHeightProperty)["value"].Number();
    return TcadAdd("AddText", text, at.X, at.Y, at.Z, height, bridge.Pen.ActiveAngle, HostValue(), HostValue(), 0);
}

int UstnDialogText(const QString& text) {
    if (Bridge().CadVersionNumber >= 10)
        return CadSendCommand(Keyins("PLACE DIALOGTEXT ICON;TEXTEDITOR PLAYCOMMAND INSERT_TEXT {quoted}", text));
    return UstnRunMacroAndWait(Basic("Sub main\n{}End Sub", UstnTextInEditor(text)));
}

}  // namespace

Basic drawing::UstnTextInEditor(const QString& text) {
    const QString firstLine = "FirstLine " + text;
    return Basic(R"(MbeSendAppMessage "TEXTEDIT", {}
MbeSendCommand "PLACE DIALOGTEXT ICON"
MbeSendAppMessage "TEXTEDIT", {}
)",
                 firstLine, firstLine);
}

QString drawing::WithUnderline(const QString& text) { return Bridge().Pen.TextUnderline ? "%%u" + text + "%%u" : text; }

// Backslashes and braces would be taken for format codes.
QString drawing::AcadParagraphs(const QStringList& lines) {
    return lines.join(u'\n').replace("\\", "\\\\").replace("{", "\\{").replace("}", "\\}");
}

// Group 45 is the size of the background, 41 the width at which lines wrap.
void drawing::AcadMask(const HostValue& paragraph) {
    Lisp program("(setq en (handent {}) eg (entget en) ", paragraph["handle"].Text());
    if (Try([&] { paragraph.Put("BackgroundFill", true); }))
        program.Add(
            "eg (subst (cons 45 1.07) (assoc 45 eg) eg) eg (subst (cons 41 0) (assoc 41 eg) eg)) (entmod eg)\r");
    else
        program.Add(
            "mask_list (list (cons 63 9) (cons 90 3) (cons 421 13158600) (cons 45 1.07) (cons 441 0)) "
            "eg (subst (cons 41 0) (assoc 41 eg) eg) eg (append eg mask_list)) (entmod eg) (entupd en)\r");
    CadRunLisp(program);
}

// The command asks for a height only when the style has none, so TextStyleHeight must tell which.
void drawing::LearnTextStyleHeight() {
    TCadBridgeState& bridge = ChangeBridge();
    if (bridge.Pen.TextStyleHeight >= 0 && bridge.BatchMode) return;
    const bool done = ByObjects([&] {
        const HostValue style = bridge.CadDocument["ActiveTextStyle"];
        const double height = style["Height"].Number();
        const bool isInTheWay = height > 0 && bridge.Pen.TextHeight > 0 && height != bridge.Pen.TextHeight;
        if (isInTheWay) style.Put("Height", 0.0);
        bridge.Pen.TextStyleHeight = isInTheWay ? 0 : height;
    });
    if (done) return;
    AcadStyleWithoutHeight({});
    bridge.Pen.TextStyleHeight = 0;
}

// The font decides how many questions follow, and an answer too many would repeat a command. Over DDE the variable has
// other bits than those of commands, and where a command of the host takes AutoLISP, that one stays active: so the
// Enters are limited. It is one expression, since the next one on a line could be taken for an answer.
int drawing::AcadStyleWithoutHeight(const QString& name) {
    return CadRunLisp(Lisp(
        R"((progn(command "_-STYLE" {} "" "0")(repeat 9(if(>(logand 3(getvar "CMDACTIVE"))0)(command "")))))", name));
}

int CadPlaceText(const QString& Text, double X, double Y, double Z, const PlacedText& how) {
    ChangeBridge().LastElementHandle.clear();
    if (Text.isEmpty() || !AreFinite({}, {X, Y, Z})) return 0;
    const TCadPoint3D at = HostPoint(X, Y, Z);
    return Take({.ustn = [&] { return NotingLastElement([&] { return UstnText(Text, at, how); }); },
                 .acad = [&] { return AcadText(Text, at, how); },
                 .tcad = [&] { return TcadText(Text, at); },
                 .dcad = [&] { return DcadDraw("Text", {at}, Text); },
                 .corel = [&] { return CorelCreate("CreateArtisticText", at.X, at.Y, Text); }});
}

int UstnStartDialogText(const QString& Text) {
    return Take({.ustn = [&] { return UstnDialogText(Text); }});
}

}  // namespace cad
