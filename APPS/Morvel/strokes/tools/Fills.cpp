#include "APPS/Morvel/strokes/tools/Fills.h"

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/strokes/tools/WallMacro.h"
#include "APPS/Morvel/strokes/tools/WholeDrawing.h"
#include "COMMON/CAD/bridge/HostObjects.h"
#include "COMMON/CAD/bridge/Macros.h"
#include "COMMON/CAD/bridge/Waiting.h"
#include "COMMON/CAD/exchange/ElementPicks.h"
#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/CAD/objects/Relations.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/Gml.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

constexpr double kChordDeviation = 0.1, kFineDeviation = 0.01;

// Without the first vertex at its end. Of an area with holes, the outer one.
TCadPoint3DArray OpenOutline(const ICadModelEntity& entity) {
    const auto* complex = dynamic_cast<const ICadModelComplexEntity*>(&entity);
    if (complex && !complex->Get_Members()->IsEmpty()) return OpenOutline(*complex->Get_Members()->Item(0));
    TCadPoint3DArray outline = TracePoints(entity, kFineDeviation);
    if (outline.size() > 1 && SameCadPoint3D(outline.front(), outline.back())) outline.pop_back();
    return outline;
}

bool IsArea(const ICadModelEntity& entity) {
    return IsClosedShapeEx(entity, true) || (!IsLinearEntity(entity) && IsComplexOfClosedShapes(entity, true));
}

// A closed one ends where it began.
TCadPoint3DArray CourseOf(const ICadModelEntity& line) {
    TCadPoint3DArray course = TracePoints(line, kFineDeviation);
    if (!course.empty() && IsClosedCurve(line)) course.push_back(TCadPoint3D(course.front()));
    return course;
}

// Like CadPickLineVertices, but it follows arcs where the host can tell them.
int PickCourse(const QString& prompt, TCadPoint3DArray& course) {
    if (Bridge().HasObjects()) {
        const auto picked = PickElement(prompt);
        course = picked ? CourseOf(*picked->Entity) : TCadPoint3DArray();
        return course.size() >= 2;
    }
    course = PickLine(prompt).value_or(TCadPoint3DArray());
    return !course.empty();
}

std::vector<TCadPoint3DArray> RingsOf(const ICadModelEntity& area) {
    std::vector<TCadPoint3DArray> rings = TraceRings(area, kFineDeviation);
    if (const auto* complex = dynamic_cast<const ICadModelComplexEntity*>(&area))
        for (const Ref<ICadModelEntity>& member : *complex->Get_Members()) rings.push_back(OpenOutline(*member));
    std::erase_if(rings, [](const TCadPoint3DArray& ring) { return ring.size() < 3; });
    return rings;
}

// One polygon for an area with holes: it goes round each ring, and returns to its first point by the way it came.
TCadPoint3DArray Bridged(const std::vector<TCadPoint3DArray>& rings) {
    TCadPoint3DArray polygon;
    for (const TCadPoint3DArray& ring : rings) {
        polygon.insert(polygon.end(), ring.begin(), ring.end());
        polygon.insert(polygon.end(), {ring.front(), rings.front().front()});
    }
    return polygon;
}

// A group of strokes stands on one segment, so these must not be shorter than they have to be.
TCadPoint3DArray Simplified(Vertices line, double tolerance) {
    TPointList points;
    for (const TCadPoint3D& point : line) points.AddPoint(point);
    TPointListTools::SimplifyPolyline(points, false, tolerance);
    return {points.begin(), points.end()};
}

// A band of that width along a line.
TCadPoint3DArray BandAround(Vertices line, double width) {
    TCadPoint3DArray left, right;
    for (std::size_t i = 0; i + 1 < line.size(); ++i)
        for (const double station : {0.0, line[i].DistanceHorizontal(line[i + 1])}) {
            left.push_back(PointFromStationOffset(line[i], line[i + 1], station, width / 2));
            right.push_back(PointFromStationOffset(line[i], line[i + 1], station, -width / 2));
        }
    left.insert(left.end(), right.rbegin(), right.rend());
    return left;
}

TCadPoint3DArray StoredWalkingLine(const ICadModelEntity& outline) {
    const QString value = misc::GetXDataValueAnyPrefix(outline.Get_XDataString(), u"poliliniaKierunkowa"_s);
    TPointList points;
    if (value.startsWith(u"$xyz[")) TPointListTools::AddXYZSpaceSeparatedText(points, value.sliced(5).remove(u']'));
    return {points.begin(), points.end()};
}

struct SlopeEdges {
    TCadPoint3DArray crest, toe;
};

std::optional<SlopeEdges> EdgesOfOutline(const ICadModelEntity& outline) {
    const Ref<ICadModelEntity> chords = EntityToPolylineApprox(outline, kChordDeviation);
    if (chords) chords->Set_XDataString(outline.Get_XDataString());
    SlopeEdges edges;
    if (SplitEscarpmentOutline(chords ? *chords : outline, edges.toe, edges.crest) != kEscarpmentSplit) return {};
    return edges;
}

struct PickedEdge {
    TCadPoint3DArray line;
    QString handle;
    TCadPoint3DArray toe;  // when a whole outline was picked; `line` is its crest then
};

void Refuse(const HostCommand& command, const QString& why) {
    command.Prompt(why);
    PauseForHost(1000);
}

std::optional<PickedEdge> PickEdgeAsLine(const HostCommand& command, const QString& prompt) {
    while (const auto line = PickLine(prompt)) {
        if (Bridge().LastPick.ModelReference.isEmpty()) return PickedEdge{*line, Bridge().LastPick.Handle};
        Refuse(command, u"Element znajduje się w odniesienu! Spróbój jeszcze raz."_s);
    }
    return {};
}

std::optional<PickedEdge> PickEdge(const HostCommand& command, const QString& prompt, bool orOutline) {
    if (!Bridge().UsesAutomation()) return PickEdgeAsLine(command, prompt);
    while (const auto picked = PickElement(prompt)) {
        const ICadModelEntity& entity = *picked->Entity;
        if (IsLinearEntity(entity) && !IsClosedShape(entity))
            return PickedEdge{TracePoints(entity, kChordDeviation), entity.Get_Handle()};
        if (const auto edges = orOutline ? EdgesOfOutline(entity) : std::nullopt)
            return PickedEdge{edges->crest, {}, edges->toe};
        Refuse(command, u"Nieprawidłowy element. Spróbuj ponownie."_s);
    }
    return {};
}

}  // namespace

std::optional<TCadPoint3DArray> PickLine(const QString& prompt) {
    TPointList vertices;
    if (!WasPicked(CadPickLineVertices(prompt, vertices))) return {};
    return TCadPoint3DArray(vertices.begin(), vertices.end());
}

Strokes SlopeOfOutline(const ICadModelEntity& outline, double spacing, int mode) {
    const auto edges = EdgesOfOutline(outline);
    return edges ? ComputeSlopeHatchLines(edges->crest, edges->toe, spacing, mode) : Strokes();
}

Strokes WallOfElement(const ICadModelEntity& wall, bool triple, double spacing, bool isLine) {
    if (!IsArea(wall) || (isLine && IsLinearEntity(wall))) {
        const TCadPoint3DArray line = Simplified(CourseOf(wall), spacing / 10);
        return ComputeRetainingWallHatch(BandAround(line, spacing), line, triple, spacing);
    }
    // A wall round a yard has no ends, and so no middle line; the groups follow its outer face.
    if (const std::vector<TCadPoint3DArray> rings = RingsOf(wall); rings.size() > 1) {
        TCadPoint3DArray face = rings.front();
        face.push_back(rings.front().front());
        return ComputeRetainingWallHatch(Bridged(rings), Simplified(face, spacing / 10), triple, spacing);
    }
    const TCadPoint3DArray outline = OpenOutline(wall);
    return ComputeRetainingWallHatch(outline, Simplified(TPointListTools::ComputeCenterLine(outline), spacing / 4),
                                     triple, spacing);
}

Strokes StairsOfOutline(const ICadModelEntity& outline, double stepSpacing, TCadPoint3DArray walkingLine) {
    if (!IsArea(outline)) return {};
    if (walkingLine.empty()) walkingLine = StoredWalkingLine(outline);
    const int mode = walkingLine.size() < 2 ? kStairsAutomatic : kStairsAlongLine;
    return ComputeStairsGeometry(OpenOutline(outline), mode, stepSpacing, walkingLine);
}

int DrawSlopeHatching(Vertices crest, Vertices toe, double spacing, int mode) {
    DrawFill(ComputeSlopeHatchLines(crest, toe, spacing, mode), u"Skarpa"_s);
    return 1;
}

int DrawSlopeHatchingInteractive(int mode, QString& topHandle, QString& footHandle, double spacing) {
    topHandle.clear();
    footHandle.clear();
    const HostCommand command(u"Skarpa"_s);
    const auto top = PickEdge(command, u"Wskaż szczyt skarpy"_s, true);
    if (!top || top->line.size() < 2) return 0;
    if (!top->toe.empty()) return DrawSlopeHatching(top->line, top->toe, spacing, mode);
    topHandle = top->handle;
    const auto foot = PickEdge(command, u"Wskaż podnóże skarpy"_s, false);
    if (!foot || foot->line.size() < 2) return 0;
    footHandle = foot->handle;
    return DrawSlopeHatching(top->line, foot->line, spacing, mode);
}

void DrawSlopeHatchingCommand(int mode, double spacing) {
    QString top, foot;
    DrawSlopeHatchingInteractive(mode, top, foot, spacing);
}

int DrawRetainingWallHatchStrokes(bool triple, double spacing) {
    const HostCommand command(u"Ściana oporowa"_s);
    if (Bridge().HasBasic() && !triple) {
        CadActivateWindow();
        return UstnStartMacro(RetainingWallMacro(spacing)) > 0;
    }
    TCadPoint3DArray first, second;
    if (const int picked = PickCourse(u"Wskaż pierwszą linię:"_s, first); picked != 1) return picked;
    if (const int picked = PickCourse(u"Wskaż drugą linię:"_s, second); picked != 1) return picked;
    bool clicked = false;
    while (const auto place = PickPoint(u"Wskaż miejsce wstawienia szrafury:"_s)) {
        DrawFill(RetainingWallStrokesAt(first, second, *place, triple, spacing), u"ScianaOporowa"_s);
        clicked = true;
    }
    return clicked;
}

int DrawTrackFoulingMarks(double distance) {
    const HostCommand command(u"Ukres"_s);
    TCadPoint3DArray first, second;
    if (PickCourse(u"Wskaż pierwszy tor"_s, first) != 1 || PickCourse(u"Wskaż drugi tor"_s, second) != 1) return 0;
    const Strokes marks = ComputeFoulingMarks(first, second, distance);
    if (!marks.empty()) DrawWhole({}, [&] { PlaceStrokes(marks); });
    return int(marks.size());
}

int DrawDitchFillAndCenterLine(TCadPoint3DArray& centreLine, double coefficient) {
    centreLine.clear();
    const HostCommand command(u"Rów"_s);
    TCadPoint3DArray left, right;
    if (PickCourse(u"Wskaż lewy brzeg:"_s, left) != 1) return 0;
    FillFirstLineHandle() = Bridge().LastPick.Handle;
    if (PickCourse(u"Wskaż prawy brzeg:"_s, right) != 1) return 0;
    const Ditch ditch = ComputeDitch(left, right, coefficient);
    centreLine = ditch.centreLine;
    DrawFill(ditch.chevrons, u"Row"_s);
    return !ditch.chevrons.empty();
}

QString& FillFirstLineHandle() {
    static QString handle;
    return handle;
}

}  // namespace morvel
