#include "COMMON/CAD/bridge/InteractiveSteps.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/geometry/Segments.h"

namespace cad {
using namespace drawing;
using namespace interactive;
namespace {

int RegisterWhatUserPlaces() {
    if (UstnWaitForNewElement()) CadRegisterLastElement();
    return 0;
}

int UstnStart(const Keyins& tool, bool waits = true) {
    if (!Bridge().HasObjects()) {
        CadSendCommand(tool);
        return 0;
    }
    InputQueue()("SendCommand", tool.text, true);
    return waits ? RegisterWhatUserPlaces() : 0;
}

int UstnStartByKeyin(const Keyins& tool) {
    CadSendCommandEx(tool, false);
    return RegisterWhatUserPlaces();
}

// Only a drawing that has grown has a new element: else an old one would get the pending attributes.
int AcadStart(const CommandLine& tool) {
    const bool waits = Bridge().WaitForPlacement;
    if (IsWatchedByLisp()) return AcadDrawWatched(tool), 0;
    if (waits && Bridge().HasObjects()) CadCancelCommandEx(false);  // what a running command leaves is not the new one
    const std::optional<int> before = waits ? AcadObjectCount() : std::nullopt;
    CadSendCommandEx(CommandLine("{}{}\r", Prefix(), tool), waits);
    if (before) CadRegisterNewModelObject(*before);
    return 0;
}

int Start(const Roads& roads) {
    Bridge().LastElementHandle.clear();
    return Take(roads);
}

int Start(const Keyins& ustnTool, const CommandLine& acadTool) {
    return Start({.ustn = [&] { return UstnStart(ustnTool); }, .acad = [&] { return AcadStart(acadTool); }});
}

CommandLine PolylineTool() { return Bridge().Use3dPolyline ? CommandLine("_3DPOLY") : CommandLine("_PLINE"); }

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

void DrawRectangleFromPicks(int kind) {
    const auto corners = AskRectangle(kind == kRectangleByOppositeCorner);
    if (!corners) return;
    const Connection connection;
    if (IsWatchedByLisp()) {
        CommandLine command("_PLINE");
        for (const TCadPoint3D& corner : *corners) command.Add("\r{8}", corner);
        return void(AcadDrawWatched(command.Add("\r\r")));
    }
    const bool registers = Bridge().HasObjects() && Bridge().WaitForPlacement;
    const QString before = registers ? CadGetLastElementHandle() : QString();
    PlacePolyline(*corners);
    if (registers && CadGetLastElementHandle() != before) CadRegisterLastElement();
}

}  // namespace

int CadStartPolylineCommand() {
    return Start({.ustn = [] { return UstnStart(Keyins("PLACE SMARTLINE VERTEX"), Bridge().WaitForPlacement); },
                  .acad = [] { return AcadStart(PolylineTool()); }});
}

int CadStartCurveCommand() { return Start(Keyins("PLACE CURVE POINT"), CommandLine("_SPLINE")); }
int CadStartCircleCommand() { return Start(Keyins("PLACE CIRCLE ICON"), CommandLine("_CIRCLE")); }
int CadStartPointCommand() { return Start(Keyins("PLACE POINT ICON"), CommandLine("_POINT")); }
int CadStartShapeCommand() { return Start(Keyins("PLACE SHAPE ICON"), PolylineTool()); }
int CadStartEllipseCommand() { return Start(Keyins("PLACE ELLIPSE ICON"), CommandLine("_ELLIPSE")); }

int CadStartArcCommand() {
    return Start({.ustn = [] { return UstnStartByKeyin(Keyins("PLACE ARC ICON")); },
                  .acad = [] { return AcadStart(CommandLine("_ARC")); }});
}

int CadStartMultilineCommand(int Justification, const QString& Style, double Scale) {
    return Start({.acad = [&] { return AcadStart(AcadMultilineCommand(Justification, Style, Scale)); }});
}

bool CadStartRectangleCommand(int Kind) {
    Roads ownTools;
    if (Kind == kRectangleAlongAxes)
        ownTools = {.ustn = [] { return UstnStartByKeyin(Keyins("PLACE BLOCK ICON")); },
                    .acad = [] { return AcadStart(CommandLine("_RECTANGLE")); }};
    else if (Kind == kRectangleRotated)
        ownTools.ustn = [] { return UstnStartByKeyin(Keyins("PLACE BLOCK ROTATED")); };
    if (Start(ownTools) != kNoSuchOperation) return true;
    DrawRectangleFromPicks(Kind);
    return false;
}

}  // namespace cad
