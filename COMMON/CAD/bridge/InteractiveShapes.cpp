#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/InteractiveSteps.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/geometry/Segments.h"

namespace cad {
using namespace drawing;
using namespace interactive;
namespace {

int RegisterWhatUserPlaces(const ByUser& how) {
    if (UstnWaitForNewElement()) CadRegisterLastElement({}, how.attributes);
    return 0;
}

int UstnStart(const Keyins& tool, const ByUser& how, bool waits = true) {
    if (!Bridge().HasObjects()) {
        CadSendCommand(tool);
        return 0;
    }
    InputQueue()("SendCommand", tool.text, true);
    return waits ? RegisterWhatUserPlaces(how) : 0;
}

int UstnStartByKeyin(const Keyins& tool, const ByUser& how) {
    CadSendCommandEx(tool, false);
    return RegisterWhatUserPlaces(how);
}

// Only a drawing that has grown has a new element: else an old one would get the attributes.
int AcadStart(const CommandLine& tool, const ByUser& how) {
    const bool waits = how.isAwaited;
    if (IsWatchedByLisp(how)) return AcadDrawWatched(tool, how), 0;
    if (waits && Bridge().HasObjects()) CadCancelCommandEx(false);  // what a running command leaves is not the new one
    const std::optional<int> before = waits ? AcadObjectCount() : std::nullopt;
    CadSendCommandEx(CommandLine("{}{}\r", Prefix(), tool), waits);
    if (before) CadRegisterNewModelObject(*before, how.attributes);
    return 0;
}

int Start(const Roads& roads) {
    ChangeBridge().LastElementHandle.clear();
    return Take(roads);
}

int Start(const Keyins& ustnTool, const CommandLine& acadTool, const ByUser& how) {
    return Start({.ustn = [&] { return UstnStart(ustnTool, how); }, .acad = [&] { return AcadStart(acadTool, how); }});
}

CommandLine PolylineTool(const ByUser& how) { return how.is3d ? CommandLine("_3DPOLY") : CommandLine("_PLINE"); }

std::optional<TCadPoint3DArray> AskRectangle(bool byOppositeCorner) {
    const QString prompts[] = {
        "Wskaż początek pierwszej krawędzi:",
        byOppositeCorner ? "Wskaż koniec pierwszej krawędzi (lub dowolny punkt wyznaczający jej kierunek):"
                         : "Wskaż koniec pierwszej krawędzi:",
        byOppositeCorner ? "Wskaż koniec drugiej krawędzi:" : "Wskaż dowolny punkt na drugiej krawędzi:"};
    TCadPoint3DArray picked;
    for (const QString& prompt : prompts) {
        double north = 0, east = 0, height = 0;
        if (CadGetPoint(prompt, north, east, height) <= 0) return std::nullopt;
        picked.push_back(HostPoint(north, east));
    }
    const TCadPoint3D first = picked[0], second = picked[1];
    if (SameCadPoint3D(first, second)) return std::nullopt;  // the edge has no direction
    const auto [station, offset] = StationOffset(picked[2], first, second);
    const double length = byOppositeCorner ? station : first.DistanceHorizontal(second);
    if (SameXY(offset, length, 0, length) || SameXY(offset, length, offset, 0)) return std::nullopt;  // without area
    return TCadPoint3DArray{first, PointAtDistance(first, second, length),
                            PointFromStationOffset(first, second, length, offset),
                            PointFromStationOffset(first, second, 0, offset), first};
}

void DrawRectangleFromPicks(int kind, const ByUser& how) {
    const auto corners = AskRectangle(kind == kRectangleByOppositeCorner);
    if (!corners) return;
    const Connection connection;
    if (IsWatchedByLisp(how)) {
        CommandLine command("_PLINE");
        for (const TCadPoint3D& corner : *corners) command.Add("\r{8}", corner);
        return void(AcadDrawWatched(command.Add("\r\r"), how));
    }
    const bool registers = Bridge().HasObjects() && how.isAwaited;
    const QString before = registers ? CadGetLastElementHandle() : QString();
    PlacePolyline(*corners);
    if (registers && CadGetLastElementHandle() != before) CadRegisterLastElement({}, how.attributes);
}

}  // namespace

int CadStartPolylineCommand(const ByUser& how) {
    return Start({.ustn = [&] { return UstnStart(Keyins("PLACE SMARTLINE VERTEX"), how, how.isAwaited); },
                  .acad = [&] { return AcadStart(PolylineTool(how), how); }});
}

int CadStartCurveCommand(const ByUser& how) { return Start(Keyins("PLACE CURVE POINT"), CommandLine("_SPLINE"), how); }

int CadStartCircleCommand(const ByUser& how) { return Start(Keyins("PLACE CIRCLE ICON"), CommandLine("_CIRCLE"), how); }

int CadStartPointCommand(const ByUser& how) { return Start(Keyins("PLACE POINT ICON"), CommandLine("_POINT"), how); }

int CadStartShapeCommand(const ByUser& how) { return Start(Keyins("PLACE SHAPE ICON"), PolylineTool(how), how); }

int CadStartEllipseCommand(const ByUser& how) {
    return Start(Keyins("PLACE ELLIPSE ICON"), CommandLine("_ELLIPSE"), how);
}

int CadStartArcCommand(const ByUser& how) {
    return Start({.ustn = [&] { return UstnStartByKeyin(Keyins("PLACE ARC ICON"), how); },
                  .acad = [&] { return AcadStart(CommandLine("_ARC"), how); }});
}

int CadStartMultilineCommand(int Justification, const QString& Style, double Scale, const ByUser& how) {
    return Start({.acad = [&] { return AcadStart(AcadMultilineCommand(Justification, Style, Scale), how); }});
}

bool CadStartRectangleCommand(int Kind, const ByUser& how) {
    Roads ownTools;
    if (Kind == kRectangleAlongAxes)
        ownTools = {.ustn = [&] { return UstnStartByKeyin(Keyins("PLACE BLOCK ICON"), how); },
                    .acad = [&] { return AcadStart(CommandLine("_RECTANGLE"), how); }};
    else if (Kind == kRectangleRotated)
        ownTools.ustn = [&] { return UstnStartByKeyin(Keyins("PLACE BLOCK ROTATED"), how); };
    if (Start(ownTools) != kNoSuchOperation) return true;
    DrawRectangleFromPicks(Kind, how);
    return false;
}

}  // namespace cad
