#include "COMMON/CAD/dxf/HatchEdges.h"

#include <QtMath>
#include <algorithm>

#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/geometry/Directions.h"

namespace cad::dxf {
namespace {

constexpr double kPi = std::numbers::pi;
constexpr double kGapBetweenEdges = 1e-4;  // the ends of arcs come from rounded angles
constexpr double kDeviation = 0.001, kSmallestShareOfRadius = 1e-5;

using Corners = std::vector<Corner>;

// The angles of a clockwise edge are counted clockwise too.
Arc ArcOf(const Record& edge) {
    const double start = edge.LeadingNumber(50), sense = edge.Number(73, 1) != 0 ? 1 : -1;
    return {edge.Point(0), edge.LeadingNumber(40), qDegreesToRadians(start * sense),
            qDegreesToRadians(SweepBetween(start, edge.LeadingNumber(51)) * sense)};
}

// No bulge goes all round, so a long arc is halved.
Corners ArcEdge(const Record& edge) {
    const Arc arc = ArcOf(edge);
    const int pieces = std::abs(arc.Sweep) > 1.5 * kPi ? 2 : 1;
    Corners corners;
    for (int i = 0; i <= pieces; ++i)
        corners.push_back(
            {arc.At(arc.Start + arc.Sweep * i / pieces), i < pieces ? std::tan(arc.Sweep / pieces / 4) : 0});
    return corners;
}

// Its angles are directions from the major axis. Its points are those of a circle that the axes stretch.
Corners EllipseEdge(const Record& edge) {
    const Arc angles = ArcOf(edge);
    const TCadPoint3D center = edge.Point(0), major = edge.Point(1);
    const double ratio = edge.LeadingNumber(40), radius = std::hypot(major.X, major.Y);
    if (!(ratio > 0 && radius > 0)) return {};
    const auto parameter = [&](double angle) {
        return angle + std::remainder(std::atan2(std::sin(angle), ratio * std::cos(angle)) - angle, 2 * kPi);
    };
    const double start = parameter(angles.Start), sweep = parameter(angles.Start + angles.Sweep) - start;
    Corners corners;
    for (const TCadPoint3D& p :
         ArcToPolyline({{}, 1, start, sweep}, std::max(kDeviation / radius, kSmallestShareOfRadius)))
        corners.push_back(
            {{center.X + p.X * major.X - p.Y * ratio * major.Y, center.Y + p.X * major.Y + p.Y * ratio * major.X}});
    return corners;
}

Corners CornersOfEdge(std::span<const Group> groups) {
    enum { kLine = 1, kArc, kEllipse };
    const Record edge = RecordOf(groups);
    const int kind = groups.front().Integer();
    if (kind == kLine) return {{edge.Point(0)}, {edge.Point(1)}};
    if (kind == kArc) return ArcEdge(edge);
    if (kind == kEllipse) return EllipseEdge(edge);
    Corners fitPoints;
    for (const auto point : SplitAt(11, groups)) fitPoints.push_back({RecordOf(point).Point(1)});
    return fitPoints;
}

bool Meet(const Corner& a, const Corner& b) { return a.Place.EqualsWithin(b.Place, kGapBetweenEdges); }

}  // namespace

std::vector<std::span<const Group>> SplitAt(int code, std::span<const Group> groups) {
    std::vector<std::span<const Group>> runs;
    for (auto begin = std::ranges::find(groups, code, &Group::Code); begin != groups.end();) {
        const auto end = std::ranges::find(begin + 1, groups.end(), code, &Group::Code);
        runs.emplace_back(std::exchange(begin, end), end);
    }
    return runs;
}

Record RecordOf(std::span<const Group> groups) { return {{}, {groups.begin(), groups.end()}}; }

double SweepBetween(double startDegrees, double endDegrees) {
    const double sweep = NormalizeAngle(endDegrees - startDegrees, 360);
    return sweep == 0 ? 360 : sweep;
}

Corners OutlineOfEdges(std::span<const Group> path) {
    Corners outline;
    for (const auto groups : SplitAt(72, path)) {
        const Corners edge = CornersOfEdge(groups);
        if (edge.empty()) return {};
        if (!outline.empty() && Meet(outline.back(), edge.front())) outline.pop_back();
        outline.insert(outline.end(), edge.begin(), edge.end());
    }
    if (outline.size() > 2 && Meet(outline.back(), outline.front())) outline.back() = outline.front();
    return outline;
}

}  // namespace cad::dxf
