#include "APPS/Morvel/editing/LineClosing.h"

#include "APPS/Morvel/editing/HostEdit.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/Dialogues.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/ElementHelpers.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/LastElement.h"
#include "COMMON/CAD/bridge/Macros.h"
#include "COMMON/CAD/bridge/Senders.h"
#include "COMMON/CAD/bridge/Waiting.h"
#include "COMMON/CAD/exchange/ElementVertices.h"
#include "COMMON/CAD/geometry/Segments.h"

using namespace cad;

namespace morvel {
namespace {

bool Change(HostValue& element, int count, Closing way, const TCadPoint3D& corner) {
    const auto move = [&](int number) { return CadSetVertex(element, number, corner) == 1; };
    const auto close = [&] { return CadCloseElement(element) == 1; };
    switch (way) {
        case Closing::Plain:
            return close();
        case Closing::Intersection:
            return move(1) && move(count);
        case Closing::SquareToFirst:
            return move(count) && close();
        case Closing::SquareToLast:
            return move(1) && close();
        case Closing::SquareToBoth:
            return CadInsertVertex(element, count + 1, corner) == 1 && close();
    }
    return false;
}

// Runs `change` on a copy of the reference, which is kept only if it succeeds.
bool ChangeWholly(HostValue& element, const std::function<bool(HostValue&)>& change) {
    AllOrNothing edit;
    HostValue changed = element;
    if (!TryOr(false, [&] { return change(changed); })) return false;
    edit.Keep();
    element = changed;
    return true;
}

// ------------------------------------------------------------------------------------------------ MicroStation's strip

constexpr char kCopyInTool[] = "tcb->ms3DToolSettings.offsetCurve.makeCopy";
constexpr char kCopyInOptions[] = "advOptions.offsetCurve.makeCopy";
constexpr char kSimplify[] = "tcb->msToolSettings.general.simplifyGeometry";
constexpr std::pair<const char*, int> kParallelSettings[] = {
    {"tcb->ms3DToolSettings.offsetCurve.distance.locked", 0},
    {kCopyInTool, 1},
    {"tcb->ms3DToolSettings.offsetCurve.activeSymb", 0},
    {"advOptions.offsetCurve.segment", 0},
    {"advOptions.offsetCurve.cuspTreatment", 2},
    {"advOptions.offsetCurve.activeSymb", 0},
    {"advOptions.offsetCurve.distance.locked", 0},
    {kCopyInOptions, 1},
};

// A copy goes through the first; the line itself moves to the second, if there is one.
TCadPoint3DArray SidePoints(Vertices line, double width, StripSide side) {
    const auto onLeft = [&](double offset) {
        return PointFromStationOffset(line.back(), line[line.size() - 2], 0, -offset);
    };
    if (side == StripSide::Centre) return {onLeft(width / 2), onLeft(-width / 2)};
    return {onLeft(side == StripSide::Left ? width : -width)};
}

void StripByMacro(const HostValue& element, Vertices sides) {
    Basic macro(
        "Sub Main\nDim point As MbePoint\nDim fpos1 As Long\nDim fpos2 As Long\nDim elem As New MbeElement\n"
        "On Error Resume Next\nfpos1 = {}\nMbeSendCommand \"MOVE PARALLEL OFFSET \"\n",
        CadElementIdToFilePos(CadGetElementHandle(element)));
    const auto set = [&](const QString& name, int value) {
        macro.Add("MbeSetAppVariable \"3DMODIFY\", {}, {}&\n", name, value);
    };
    const auto offsetTo = [&](const TCadPoint3D& p) {
        macro.Add(
            "MbeLocateElement fpos1\npoint.x = {6}\npoint.y = {6}\npoint.z = {6}\nMbeSendDataPoint point\n"
            "MbeSendReset\n",
            p.X, p.Y, p.Z);
    };
    for (const auto& [name, value] : kParallelSettings) set(name, value);
    offsetTo(sides[0]);
    if (sides.size() > 1) {
        for (const char* name : {kCopyInTool, kCopyInOptions}) set(name, 0);
        offsetTo(sides[1]);
    }
    UstnRunMacroAndWait(macro.Add(
        "fpos2 = elem.fromFile(fpos1)\nfpos2 = elem.fromFile(fpos1+ elem.fileSize)\n"
        "MbeSendCommand \"CREATE SHAPE ICON \"\nMbeSetAppVariable \"\", {}, 1&\n"
        "MbeLocateElement fpos1\nMbeLocateElement fpos2\nMbeSendDataPoint point\nMbeStartDefaultCommand\nEnd Sub",
        QString(kSimplify)));
}

void StripByObjects(const HostValue& element, Vertices sides) {
    const HostValue& application = Bridge().CadApplication;
    const auto set = [&](const QString& name, int value, const QString& module = "3DMODIFY") {
        Try([&] { application("SetCExpressionValue", name, value, module); });  // no version knows them all
    };
    const auto locate = [&](const HostValue& which, const TCadPoint3D& p) {
        application["CadInputQueue"]("SendDataPointForLocate", which, UstnPoint(p));
    };
    const auto offsetTo = [&](const TCadPoint3D& p) {
        locate(element, p);
        ustn::SendDataPoint(p);
        ustn::SendReset();
    };
    ustn::SendCommand(Keyins("MOVE PARALLEL OFFSET "));
    for (const auto& [name, value] : kParallelSettings) set(name, value);
    offsetTo(sides[0]);
    const HostValue copy = CadGetLastElement();
    if (sides.size() > 1) {
        for (const char* name : {kCopyInTool, kCopyInOptions}) set(name, 0);
        offsetTo(sides[1]);
    }
    ustn::SendCommand(Keyins("CREATE SHAPE ICON "));
    set(kSimplify, 1, {});
    locate(element, sides.back());
    locate(copy, sides.back());
    ustn::SendDataPoint(sides.back());
    ustn::StartDefaultCommand();
}

bool UstnStrip(HostValue& element, Vertices sides) {
    const QString lastBefore = CadGetLastElementHandle();
    (Bridge().HasBasic() ? StripByMacro : StripByObjects)(element, sides);
    element = CadGetLastElement();
    if (CadGetElementHandle(element) == lastBefore || CadIsElementClosed(element) <= 0) return false;
    CadRegisterLastElement();
    return true;
}

// ------------------------------------------------------------------------------------------ the AutoCAD family's strip

HostValue ParallelOf(const HostValue& element, double distance) {
    HostValue parallel;
    CadOffsetObject(element, distance, parallel);
    parallel("Update");
    return parallel;
}

bool AcadStrip(HostValue& element, double width, StripSide side) {
    constexpr int kPause = 200;
    const HostValue drawn = element;
    const bool isCentred = side == StripSide::Centre;
    if (isCentred) element = ParallelOf(drawn, -width / 2);
    const HostValue other = ParallelOf(drawn, isCentred ? width / 2 : side == StripSide::Left ? -width : width);

    TPointList vertices;
    int kind = 0;
    CadGetElementVertices(other, kind, vertices);
    if (vertices.Count() < 2 || CadInsertVertex(element, 1, vertices[0]) != 1) return false;
    const QString handle = CadGetElementHandle(element), otherHandle = CadGetElementHandle(other);
    PauseForHost(kPause);
    CadSendCommand(CommandLine(
        "{}{}\r", Prefix(),
        Lisp(R"((sssetfirst nil nil)(command "_PEDIT" (handent {}) "_J" (handent {}) "" "_X"))", handle, otherHandle)));
    PauseForHost(kPause);

    TPointList joined;
    CadGetElementVertices(element, kind = 0, joined);
    if (joined.Count() < vertices.Count() + 2 || CadCloseElement(element) != 1) return false;
    CadRegisterLastElement(handle);
    return !isCentred || CadDeleteElement(drawn) == 1;
}

}  // namespace

std::optional<TCadPoint3D> ClosingPoint(Vertices line, Closing way) {
    constexpr double kFarthest = 10'000;
    if (line.size() < (way == Closing::Intersection ? 4u : 3u)) return std::nullopt;
    const TCadPoint3D &p1 = line[0], &p2 = line[1], &p3 = line[line.size() - 2], &p4 = line.back();
    if (way == Closing::Plain) return p1;

    const bool squareAtFirst = way == Closing::SquareToFirst || way == Closing::SquareToBoth;
    const bool squareAtLast = way == Closing::SquareToLast || way == Closing::SquareToBoth;
    auto [code, corner] = IntersectLines(p1, squareAtFirst ? PointFromStationOffset(p1, p2, 0, 100) : p2, p4,
                                         squareAtLast ? PointFromStationOffset(p4, p3, 0, 100) : p3);
    if (code == CrossingCode::Parallel || !(corner.DistanceHorizontal(p1) < kFarthest)) return std::nullopt;
    corner.Z = InterpolateZOnSegment(corner, p1, p4);
    return corner;
}

bool CloseLine(HostValue& element, Vertices line, Closing way) {
    const auto corner = ClosingPoint(line, way);
    return corner && ChangeWholly(element, [&](HostValue& it) { return Change(it, int(line.size()), way, *corner); });
}

bool TurnIntoStrip(HostValue& element, Vertices line, double width, StripSide side) {
    if (line.size() < 2 || !(width > 0) || !Bridge().HasObjects()) return false;
    return ChangeWholly(element, [&](HostValue& it) {
        if (Bridge().IsUstn()) return UstnStrip(it, SidePoints(line, width, side));
        return Bridge().IsAcadOrIcad() && AcadStrip(it, width, side);
    });
}

}  // namespace morvel
