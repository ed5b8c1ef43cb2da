#include <algorithm>
#include <cmath>
#include <numbers>

#include "APPS/Morvel/strokes/Hatches.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/geometry/Polygons.h"
#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/geometry/Segments.h"

namespace morvel {
namespace {

using namespace cad;
using std::numbers::pi;

constexpr double kLeastSpacing = 0.001;

double LengthOf(const TCadVector3D& stroke) { return stroke.P1.DistanceHorizontal(stroke.P2); }

double DirectionAt(Vertices line, const PolylinePoint& at) { return line[at.Index - 1].AzimuthTo(line[at.Index]); }

bool CrossesAny(const TCadVector3D& stroke, const Strokes& others) {
    return std::ranges::any_of(others, [&](const TCadVector3D& other) { return stroke.IntersectWith(other); });
}

TCadVector3D AtHeight(const TCadPoint3D& a, const TCadPoint3D& b, double z) { return {{a.X, a.Y, z}, {b.X, b.Y, z}}; }

std::optional<TCadVector3D> Chord(Vertices outline, const TCadPoint3D& through, double direction, double longerThan) {
    const auto chord = LineChordInPolygon(outline, through, direction);
    if (!chord || chord->first.DistanceHorizontal(chord->second) <= longerThan) return {};
    return AtHeight(chord->first, chord->second, through.Z);
}

// Empty unless all its strokes begin on one segment and cross the wall.
Strokes WallGroup(Vertices outline, Vertices line, std::span<const double> stations) {
    const int segment = PointAtChainage(line, stations[0]).Index;
    Strokes group;
    for (const double station : stations) {
        const PolylinePoint at = PointAtChainage(line, station);
        if (at.Index < 1 || at.Index != segment) return {};
        const auto chord = Chord(outline, at.Point, DirectionAt(line, at) + pi / 4, 0.05);
        if (!chord) return {};
        group.push_back(*chord);
    }
    return group;
}

bool IsQuadrilateral(Vertices p) {
    const std::size_t n = p.size();
    return (n == 4 || n == 6) && IsRectangularQuad(std::array{p[0], p[1], p[n - 2], p[n - 1]}, 50) &&
           (n == 4 || IsRectangularQuad(std::array{p[2], p[3], p[4], p[5]}, 20));
}

Strokes StepsBetweenRails(const TCadVector3D& first, const TCadVector3D& second, double spacing) {
    const double count = std::max(2.0, std::nearbyint((LengthOf(first) + LengthOf(second)) / (2 * spacing)));
    const auto along = [&](const TCadVector3D& rail, int step) {
        return PointAtDistance(rail.P1, rail.P2, step * LengthOf(rail) / count);
    };
    Strokes steps;
    for (int step = 0; step < count; ++step) steps.push_back({along(first, step), along(second, step)});
    return steps;
}

// From the outline on one side of the point to the outline on the other.
std::optional<TCadVector3D> Across(Vertices outline, const TCadPoint3D& point, double direction) {
    const auto one = NearestLineIntersection(Edges(outline, true), point, direction, true);
    const auto other = NearestLineIntersection(Edges(outline, true), point, direction + pi, true);
    if (!one || !other) return {};
    return AtHeight(*one, *other, point.Z);
}

// The bisectors at the corners of the walking line, which no step may cross. Its ends may lie on the outline or beyond.
Strokes BendLines(Vertices outline, Vertices line) {
    Strokes bends;
    if (!TPointListTools::IsPolylineInPolygon(outline, line.subspan(1, line.size() - 2))) return bends;
    for (std::size_t i = 1; i + 1 < line.size(); ++i) {
        const double bisector = line[i].AzimuthTo(line[i + 1]) + SweepAngleCCW(line[i], line[i + 1], line[i - 1]) / 2;
        if (const auto bend = Across(outline, line[i], bisector)) bends.push_back(*bend);
    }
    return bends;
}

std::optional<TCadVector3D> StepAt(Vertices outline, const TCadPoint3D& point, double direction) {
    constexpr double kNarrowest = 0.1;
    const auto step = Across(outline, point, direction);
    return step && LengthOf(*step) > kNarrowest ? step : Chord(outline, point, direction, kNarrowest);
}

// A long flight whose step is suddenly much wider has reached a landing.
bool IsWidthJump(const Strokes& steps, const TCadVector3D& step, double flight) {
    return steps.size() >= 3 && flight > 4 * LengthOf(step) && LengthOf(step) > 1.5 * LengthOf(steps.back());
}

}  // namespace

Strokes ComputeRetainingWallHatch(Vertices outline, Vertices line, bool triple, double spacing) {
    Strokes strokes;
    if (line.size() < 2 || !(spacing >= kLeastSpacing)) return strokes;
    const double length = PolylineLength(line), period = 11 * spacing;
    const bool isLong = length >= 2 * period;
    const double last = isLong ? length - period / 2 : length;
    for (double r = isLong ? period : length / 2; r <= last;) {
        const std::array stations{r, r + spacing, r - spacing};
        const Strokes group = WallGroup(outline, line, std::span(stations).first(triple ? 3 : 2));
        if (group.empty()) {
            r += 2 * spacing;
        } else if (CrossesAny(group.front(), strokes)) {
            r += 3 * spacing;
        } else {
            strokes.insert(strokes.end(), group.begin(), group.end());
            r += period;
        }
    }
    return strokes;
}

Strokes RetainingWallStrokesAt(Vertices first, Vertices second, const TCadPoint3D& place, bool triple, double spacing) {
    const int near = NearestSegmentIndex(first, place);
    if (near < 1) return {};
    const TCadPoint3D &a = first[near - 1], &b = first[near];
    const double begin = StationOffset(place, a, b).Station - 1.5 * spacing;
    const int far = NearestSegmentIndex(second, PointAtDistance(a, b, begin));
    if (far < 1) return {};
    Strokes strokes;
    for (int i = 0; i < (triple ? 3 : 2); ++i) {
        const TCadPoint3D start = PointAtDistance(a, b, begin + i * spacing);
        const TCadPoint3D aim = PointFromStationOffset(a, b, begin + (i + 1) * spacing, spacing);
        const LineCrossing end = IntersectLines(second[far - 1], second[far], start, aim);
        if (end.Code != CrossingCode::Parallel && start.DistanceHorizontal(end.Point) > kZeroLength)
            strokes.push_back({start, end.Point});
    }
    return strokes;
}

Strokes ComputeStairsSteps(Vertices outline, Vertices walkingLine, double stepSpacing) {
    Strokes steps;
    if (walkingLine.size() < 2 || !(stepSpacing >= kLeastSpacing)) return steps;
    const Strokes bends = BendLines(outline, walkingLine);
    const double length = PolylineLength(walkingLine);
    const bool isLong = length >= 2 * stepSpacing;
    const double last = isLong ? length - stepSpacing / 2 : length;
    for (double station = isLong ? stepSpacing : length / 2; station <= last; station += stepSpacing) {
        const PolylinePoint at = PointAtChainage(walkingLine, station);
        if (at.Index < 1) continue;
        const auto step = StepAt(outline, at.Point, DirectionAt(walkingLine, at) + pi / 2);
        if (!step) continue;
        if (IsWidthJump(steps, *step, walkingLine[at.Index - 1].DistanceHorizontal(walkingLine[at.Index])))
            station -= 0.7 * stepSpacing;
        else if (!CrossesAny(*step, bends) && !CrossesAny(*step, steps))
            steps.push_back(*step);
    }
    return steps;
}

Strokes ComputeStairsGeometry(Vertices p, int mode, double stepSpacing, TCadPoint3DArray& walkingLine) {
    const std::size_t n = p.size();
    if (n < 3 || !(stepSpacing >= kLeastSpacing)) return {};
    const bool fitsRails = mode == kStairsAutomatic || TPointListTools::Equals(walkingLine, p.first(2), false);
    if (mode == kStairsAlongLastSide) {
        walkingLine = {p[0], p[n - 1]};
        return StepsBetweenRails({p[0], p[n - 1]}, {p[1], p[n - 2]}, stepSpacing);
    }
    if (mode == kStairsAlongFirstSide || (fitsRails && IsQuadrilateral(p))) {
        walkingLine = {p[0], p[1]};
        return StepsBetweenRails({p[0], p[1]}, {p[n - 1], p[n - 2]}, stepSpacing);
    }
    if (mode == kStairsAlongLine) {
        const Strokes steps = ComputeStairsSteps(p, walkingLine, stepSpacing);
        return steps.empty() ? ComputeStairsGeometry(p, kStairsAutomatic, stepSpacing, walkingLine) : steps;
    }
    TPointList centre = TPointListTools::ComputeCenterLine(p);
    TPointListTools::SimplifyPolyline(centre, false, stepSpacing / 4);
    walkingLine.assign(centre.begin(), centre.end());
    return ComputeStairsSteps(p, walkingLine, stepSpacing);
}

}  // namespace morvel
