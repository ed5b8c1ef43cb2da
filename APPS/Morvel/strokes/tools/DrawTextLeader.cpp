#include "APPS/Morvel/strokes/tools/DrawTextLeader.h"

#include <cmath>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/strokes/tools/WholeDrawing.h"
#include "COMMON/CAD/bridge/ActiveProperties.h"
#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/CAD/bridge/Dialogues.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/HostHelpers.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "COMMON/CAD/exchange/ElementPicks.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

void TakeAcadProperties(const QString& handle) {
    ElementProperties text;
    if (CadPickElementProperties(u'#' + handle, text) != 1) return;
    CadSetActiveLayer(text.Layer);
    Bridge().Settings.ConvertColorsToUstn ? CadSetColorFromUstnIndex(text.Color) : CadSetColor(text.Color);
    CadSetLineWeight(int(std::nearbyint(text.Weight)));
    CadSetLineStyle(text.LineStyle);
}

void TakeUstnPropertiesByMacro(const QString& handle) {
    // The levels of V8 have names, which may hold anything: the macro must not make a key-in of one.
    ElementProperties text;
    const bool isNamed = Bridge().CadType == kCadUstn8 && CadPickElementProperties(u'#' + handle, text) == 1;
    if (isNamed) CadSetActiveLayer(text.Layer);
    const Basic level = isNamed ? Basic() : Basic("MbeSendKeyin \"lv=\" + Str$(elem.level)\n");
    UstnRunMacroAndWait(Basic(R"bas(Sub Main
Dim elem As New MbeElement
If elem.fromFile({}) >= 0 Then
{}MbeSendKeyin "co=" + Str$(elem.color)
MbeSendKeyin "wt=" + Str$(elem.weight)
MbeSendKeyin "lc=0"
If elem.class = 2 Then
MbeSendKeyin "active class construction"
Else
MbeSendKeyin "active class primary"
End If
End If
End Sub)bas",
                              handle.toInt(), level));
}

void TakeUstnPropertiesByObjects(const QString& handle) {
    const HostValue text = CadGetElementByHandle(handle), settings = Bridge().CadApplication["ActiveSettings"];
    for (const char* property : {"Level", "Color", "LineWeight"}) settings.Put(property, text[property]);
    CadSetLineStyle(u"0"_s);
    settings.Put("ElementClass", text["Class"]);
}

void TakePropertiesOf(const QString& handle) {
    if (handle.isEmpty()) return;
    Try([&] {
        if (Bridge().HasAcadObjects()) TakeAcadProperties(handle);
        if (Bridge().HasUstnObjects())
            TakeUstnPropertiesByObjects(handle);
        else if (Bridge().HasBasic())
            TakeUstnPropertiesByMacro(handle);
    });
}

void LeaderByMacro(const TCadVector3D& underline) {
    const auto& [a, b] = underline;
    constexpr int kNoLimit = 3600;  // seconds
    UstnRunMacro(Basic(R"bas(Sub Main
Dim point As MbePoint
MbeSendCommand "place smartline"
point.x = {4}
point.y = {4}
MbeSendDataPoint point, 1%
point.x = {4}
point.y = {4}
MbeSendDataPoint point, 1%
MbeGetInput MBE_DataPointInput, MBE_ResetInput
If MbeState.inputType = MBE_DataPointInput Then
MbeSendLastInput
End If
MbeSendReset
MbeStartDefaultCommand
End Sub)bas",
                       a.X, a.Y, b.X, b.Y),
                 true, u"Wskaż punkt zaczepienia odnośnika:"_s, {}, kNoLimit, kWindowWhenLate);
}

void LeaderByInputQueue(const TCadVector3D& underline) {
    const HostValue queue = Bridge().CadApplication["CadInputQueue"];
    queue("SendKeyin", QString(Keyins("place smartline icon;xy={4};xy={4}", underline.P1, underline.P2)));
    if (const auto end = ustn::AwaitDataPoint()) ustn::SendDataPoint(*end);
    ustn::SendReset();
    ustn::StartDefaultCommand();
}

// Object snaps would pull the underline onto its neighbours.
class SnapsOff {
public:
    SnapsOff() {
        Try([this] { fSaved = Mode(); });
        if (fSaved) Set(0);  // else nothing could put them back
    }
    SnapsOff(const SnapsOff&) = delete;
    ~SnapsOff() {
        constexpr int kAttempts = 10;
        for (int attempt = 0; fSaved && attempt < kAttempts; ++attempt) {
            if (attempt > 0) PauseForHost(1000);
            if (TryOr(false, [this] { return Set(*fSaved), Mode() == *fSaved; })) break;
        }
    }

private:
    static int Mode() { return Bridge().CadDocument("GetVariable", "OSMODE").Int(); }
    static void Set(int mode) {
        if (!Bridge().HasObjects() || !Try([&] { Bridge().CadDocument("SetVariable", "OSMODE", qint16(mode)); }))
            CadSendCommand(CommandLine("OSMODE {}\r", mode));
    }

    std::optional<int> fSaved;
};

void LeaderInAcad(const TCadVector3D& underline) {
    const SnapsOff snapsOff;
    const auto& [a, b] = underline;
    if (Bridge().CadType != kCadAcad || !Bridge().HasObjects()) {
        CadSendCommandEx(CommandLine("_PLINE\r{4}\r{4}\r", a, b), true);
        return;
    }
    std::vector north{a.Y, b.Y}, east{a.X, b.X};
    Try([&] {
        const TCadPoint3D end = ReadHostPoint(Bridge().CadDocument["Utility"]("GetPoint", CadMakePointVariant(b),
                                                                              u"Wskaż punkt zaczepienia odnośnika:"_s));
        north.push_back(end.Y);
        east.push_back(end.X);
    });
    CadSendCommand(Prefix());
    AllOrNothing drawing;
    CheckPlaced(CadPlacePolyline(north, east, int(north.size())));
    drawing.Keep();
}

}  // namespace

int DrawTextLeader(int mode, bool repeat, bool LeaderTakesTextProperties) {
    const HostCommand command(u"Odnośnik"_s);
    bool picked = false;
    PickedText text;
    const auto pick = [&](const QString& question) { return CadPickTextElement(question, text); };
    for (; (repeat || !picked) && PickOwn(u"Wskaż tekst:"_s, pick); picked = true) {
        const QString handle = Bridge().LastPick.Handle;
        const TCadVector3D underline =
            LeaderAnchorOnTextBox(text.Text, mode, text.Width, text.Height, text.Rotation, text.Centre, text.Picked);
        if (LeaderTakesTextProperties) TakePropertiesOf(handle);
        DrawLinkedTo(handle, [&] {
            if (Bridge().IsAcadFamily())
                LeaderInAcad(underline);
            else if (Bridge().HasBasic())
                LeaderByMacro(underline);
            else
                LeaderByInputQueue(underline);
        });
    }
    command.Prompt(picked ? u"Zakończono."_s : u"Nie wskazano tekstu."_s);
    return picked;
}

}  // namespace morvel
