#include "COMMON/CAD/geometry/PointListTools.h"

#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/Polygons.h"

#include <QStringList>
#include <algorithm>
#include <cmath>
#include <limits>
#include <set>
#include <tuple>

namespace cad::TPointListTools {
namespace {

constexpr double kInfinity = std::numeric_limits<double>::infinity();

template <class Matches>
int FirstIndex(Vertices points, Matches&& matches) {
    const auto found = std::ranges::find_if(points, matches);
    return found == points.end() ? -1 : int(found - points.begin());
}

template <class Change>
void ChangeAll(TPointList& points, Change&& change) {
    TCadPoint3DArray changed(points.begin(), points.end());
    std::ranges::for_each(changed, change);
    points.Assign(std::move(changed));
}

// Keeps the points for which `isKept(i)`.
template <class IsKept>
bool KeepOnly(TPointList& points, IsKept&& isKept) {
    TCadPoint3DArray kept;
    for (int i = 0; i < points.Count(); ++i)
        if (isKept(i)) kept.push_back(points[i]);
    if (int(kept.size()) == points.Count()) return false;
    points.Assign(std::move(kept));
    return true;
}

// The directions from a vertex in which a line passes all vertices left out so far within the tolerance.
class Sleeve {
public:
    Sleeve(const TCadPoint3D& from, double tolerance) : fFrom(from), fTolerance(tolerance) {}

    void LeaveOut(const TCadPoint3D& p) {
        const double distance = fFrom.DistanceHorizontal(p);
        fFarthest = std::max(fFarthest, distance);
        if (distance <= fTolerance) return;
        if (!fMiddle) fMiddle = fFrom.AzimuthTo(p);
        const double half = std::asin(fTolerance / distance);
        fLeast = std::max(fLeast, Turn(p) - half);
        fMost = std::min(fMost, Turn(p) + half);
    }
    bool LeadsTo(const TCadPoint3D& p) const {
        constexpr double kRounding = 1e-12;
        if (fFrom.DistanceHorizontal(p) < fFarthest - fTolerance) return false;  // the line turns back
        return !fMiddle || (Turn(p) >= fLeast - kRounding && Turn(p) <= fMost + kRounding);
    }

private:
    double Turn(const TCadPoint3D& p) const { return NormalizeAngleAroundZero(fFrom.AzimuthTo(p) - *fMiddle); }

    TCadPoint3D fFrom;
    double fTolerance, fFarthest = 0;
    std::optional<double> fMiddle;
    double fLeast = -kInfinity, fMost = kInfinity;
};

}  // namespace

TCadPoint3D CenterOfMass(Vertices points) {
    if (points.empty()) return {};
    const TCadPoint3D first = points.front();
    TCadPoint3D sum;
    for (const TCadPoint3D& p : points) sum.AddXYZ(p.X - first.X, p.Y - first.Y, p.Z - first.Z);
    return sum.ScaleBy(1.0 / points.size()).Add(first);
}

std::optional<TCadPoint3D> Centroid(Vertices polygon) {
    if (polygon.empty()) return {};
    return LabelPointNear(polygon, CenterOfMass(polygon));
}

std::pair<TCadPoint3D, TCadPoint3D> GetBoundingBox(Vertices points) {
    TCadPoint3D min{kInfinity, kInfinity, kInfinity}, max{-kInfinity, -kInfinity, -kInfinity};
    for (const TCadPoint3D& p : points) {
        min = {std::min(min.X, p.X), std::min(min.Y, p.Y), std::min(min.Z, p.Z)};
        max = {std::max(max.X, p.X), std::max(max.Y, p.Y), std::max(max.Z, p.Z)};
    }
    return {min, max};
}

double Area(Vertices polygon) {
    // Seen from the first vertex: products of whole coordinates would lose square centimetres.
    double twice = 0;
    for (std::size_t i = 1; i + 1 < polygon.size(); ++i) {
        const TCadPoint3D &first = polygon.front(), &a = polygon[i], &b = polygon[i + 1];
        twice += (b.X - first.X) * (a.Y - first.Y) - (a.X - first.X) * (b.Y - first.Y);
    }
    return twice / 2;
}

double LengthHorizontal(Vertices points, bool isClosed) {
    const Edges edges(points, isClosed);
    double length = 0;
    for (int i = 0; i < edges.Count(); ++i) length += edges.Length(i);
    return length;
}

double SegmentLengthHorizontal(Vertices points, int segmentFromOne) {
    const Edges edges(points, false);
    if (segmentFromOne < 1 || segmentFromOne > edges.Count()) throw std::out_of_range("SegmentLengthHorizontal");
    return edges.Length(segmentFromOne - 1);
}

int PointIndex(Vertices points, double x, double y) {
    return FirstIndex(points, [&](const TCadPoint3D& p) { return p.X == x && p.Y == y; });
}

int PointIndex(Vertices points, double x, double y, double z) {
    return FirstIndex(points, [&](const TCadPoint3D& p) { return p.EqualsExact({x, y, z}); });
}

bool Equals(Vertices points, Vertices other, bool ignoreDirection) {
    return std::equal(points.begin(), points.end(), other.begin(), other.end(), SameCadPoint3D) ||
           (ignoreDirection && std::equal(points.begin(), points.end(), other.rbegin(), other.rend(), SameCadPoint3D));
}

bool HasUniformZ(Vertices points) {
    return std::ranges::all_of(points, [&](const TCadPoint3D& p) { return p.Z == points.front().Z; });
}

bool IsClosed(Vertices points) { return !points.empty() && points.front().EqualsExact(points.back()); }
bool IsClosed(Vertices points, double range) {
    return !points.empty() && points.front().EqualsWithin(points.back(), range);
}

bool IsPointsInPolygon(Vertices polygon, Vertices points) {
    const PolygonTester tester(polygon);
    return std::ranges::all_of(points, [&](const TCadPoint3D& p) { return tester.ContainsOrHasVertex(p); });
}

bool IsSomePointsInPolygon(Vertices polygon, Vertices points) {
    const PolygonTester tester(polygon);
    return std::ranges::any_of(points, [&](const TCadPoint3D& p) { return tester.ContainsOrHasVertex(p); });
}

bool IsPolylineInPolygon(Vertices polygon, Vertices polyline) {
    if (polyline.size() < 2) return IsPointsInPolygon(polygon, polyline);
    // A line that meets no edge lies wholly on the side of its first point.
    const Edges outline(polygon, true), line(polyline, false);
    return PointInPolygon(polygon, polyline.front()) && !AnyNearEdges(outline, line, [&](int i, int j) {
               return IntersectLines(outline.Start(i), outline.End(i), line.Start(j), line.End(j)).Code ==
                      CrossingCode::OnBoth;
           });
}

bool IsSomePolylineInPoligon(Vertices polygon, Vertices polyline, bool polylineIsClosed) {
    return IsSomePointsInPolygon(polygon, polyline) || PolylinesIntersect(polygon, polyline, true, polylineIsClosed);
}

bool IsIntersectRect(Vertices polyline, double x1, double y1, double x2, double y2, bool isClosed) {
    const Edges edges(polyline, isClosed);
    for (int i = 0; i < edges.Count(); ++i)
        if (SegmentCrossesRect(edges.Start(i), edges.End(i), {x1, y1}, {x2, y2})) return true;
    return false;
}

bool IsIntersectVector(Vertices polyline, double x1, double y1, double x2, double y2, bool isClosed) {
    const Edges edges(polyline, isClosed);
    for (int i = 0; i < edges.Count(); ++i)
        if (SegmentsIntersect(edges.Start(i), edges.End(i), {x1, y1}, {x2, y2})) return true;
    return false;
}

bool PolylinesIntersect(Vertices polyline1, Vertices polyline2, bool isClosed1, bool isClosed2) {
    const Edges one(polyline1, isClosed1), two(polyline2, isClosed2);
    return AnyNearEdges(
        one, two, [&](int i, int j) { return SegmentsIntersect(one.Start(i), one.End(i), two.Start(j), two.End(j)); });
}

TCadPoint3DArray PolylinesIntersections(Vertices polyline1, Vertices polyline2, bool isClosed1, bool isClosed2) {
    const Edges one(polyline1, isClosed1), two(polyline2, isClosed2);
    std::vector<std::tuple<int, int, TCadPoint3D>> found;
    AnyNearEdges(one, two, [&](int i, int j) {
        const LineCrossing crossing = IntersectLines(one.Start(i), one.End(i), two.Start(j), two.End(j));
        if (crossing.Code == CrossingCode::OnBoth) found.emplace_back(i, j, crossing.Point);
        return false;
    });
    std::ranges::sort(found, {}, [](const auto& f) { return std::pair(std::get<0>(f), std::get<1>(f)); });
    TCadPoint3DArray points;
    for (const auto& [i, j, point] : found) points.push_back(point);
    return points;
}

std::optional<ProjectedPoint> GetHorizontalClosestProjectedPoint(Vertices points, const TCadPoint3D& reference,
                                                                 bool isClosed) {
    if (points.empty()) return {};
    ProjectedPoint best{.Point = points.front(), .DistanceFromRef = points.front().DistanceHorizontal(reference)};
    const Edges edges(points, isClosed);
    double begin = 0;
    for (int i = 0; i < edges.Count(); ++i) {
        const TCadPoint3D &a = edges.Start(i), &b = edges.End(i);
        const double length = edges.Length(i);
        const auto [station, offset] = StationOffset(reference, a, b);
        const bool isProjected = station > 0 && station < length;
        const double distance = isProjected ? std::abs(offset) : b.DistanceHorizontal(reference);
        if (distance < best.DistanceFromRef) {
            best = isProjected
                       ? ProjectedPoint{PointAtDistance(a, b, station), begin + station, station, distance, i + 1, true}
                       : ProjectedPoint{b, begin + length, length, distance, i + 2, false};
        }
        begin += length;
    }
    return best;
}

TCadPoint3D GetHorizontalClosestCenterPoint(Vertices points, const TCadPoint3D& reference, bool isClosed) {
    const Edges edges(points, isClosed);
    TCadPoint3D best;
    double least = kInfinity;
    for (int i = 0; i < edges.Count(); ++i) {
        const TCadPoint3D middle = MidPoint(edges.Start(i), edges.End(i));
        if (const double distance = middle.DistanceHorizontal(reference); distance < least) {
            least = distance;
            best = middle;
        }
    }
    return best;
}

std::optional<ChainagePoint> GetHorizontalProjectedPoint(Vertices points, double distanceFromBegin, bool isClosed) {
    const Edges edges(points, isClosed);
    double begin = 0;
    for (int i = 0; i < edges.Count(); ++i) {
        const double end = begin + edges.Length(i);
        if (distanceFromBegin > begin && distanceFromBegin <= end)
            return ChainagePoint{PointAtDistance(edges.Start(i), edges.End(i), distanceFromBegin - begin), i};
        begin = end;
    }
    return {};
}

void Translate(TPointList& points, const TCadPoint3D& by) {
    ChangeAll(points, [&](TCadPoint3D& p) { p.Add(by); });
}
void Multiply(TPointList& points, const TCadPoint3D& by) {
    ChangeAll(points, [&](TCadPoint3D& p) { p.MultiplyBy(by); });
}
void Rotate(TPointList& points, const TCadPoint3D& base, double rotation) {
    ChangeAll(points, [&](TCadPoint3D& p) { p.RotateAbout(base, rotation); });
}
void Scale(TPointList& points, const TCadPoint3D& base, double factor) {
    ChangeAll(points, [&](TCadPoint3D& p) { p.ScaleAbout(base, factor); });
}

bool SimplifyPolyline(TPointList& polyline, bool isClosed, double tolerance) {
    const int count = polyline.Count(), end = isClosed ? count : count - 1;
    if (count < (isClosed ? 4 : 3)) return false;
    std::vector<bool> isKept(count, true);
    Sleeve sleeve(polyline[0], tolerance);
    for (int i = 1; i < end; ++i) {
        sleeve.LeaveOut(polyline[i]);
        isKept[i] = !sleeve.LeadsTo(polyline[(i + 1) % count]);
        if (isKept[i]) sleeve = Sleeve(polyline[i], tolerance);
    }
    return KeepOnly(polyline, [&](int i) { return isKept[i]; });
}

bool RemoveDuplicates(TPointList& points) {
    std::set<std::tuple<double, double, double>> seen;
    return KeepOnly(points, [&](int i) { return seen.emplace(points[i].X, points[i].Y, points[i].Z).second; });
}

bool RemoveNestDuplicates(TPointList& points) {
    return KeepOnly(points, [&](int i) { return i == 0 || !SameCadPoint3D(points[i], points[i - 1]); });
}

bool AddXYZSpaceSeparatedText(TPointList& points, const QString& text) {
    std::vector<double> numbers;
    for (QString part : text.simplified().split(u' ', Qt::SkipEmptyParts)) {
        bool isNumber = false;
        numbers.push_back(part.replace(u',', u'.').toDouble(&isNumber));
        if (!isNumber || !std::isfinite(numbers.back())) return false;
    }
    for (std::size_t i = 0; i + 2 < numbers.size(); i += 3) points.AddPoint(numbers[i], numbers[i + 1], numbers[i + 2]);
    return true;
}

QString ToXYZSpaceSeparatedText(Vertices points) {
    QStringList numbers;
    for (const TCadPoint3D& p : points)
        for (const double value : {p.X, p.Y, p.Z}) numbers += QString::number(value, 'f', 4);
    return numbers.join(u' ');
}

}  // namespace cad::TPointListTools
