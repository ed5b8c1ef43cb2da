#include "COMMON/CAD/standin/core/Curve.h"

#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/model/VertexEntities.h"

namespace cad::standin {
namespace {

TCadPoint3D InModel(const Point& p) { return {p.x, p.y, p.z}; }
double Apart(const Point& a, const Point& b) { return std::hypot(a.x - b.x, a.y - b.y); }

double Distance(const PolyarcSegment& segment, const TCadPoint3D& p) {
    return segment.At(segment.ShareNearest(p)).DistanceHorizontal(p);
}

TCadPoint3DArray CommonPoints(const PolyarcSegment& one, const PolyarcSegment& two) {
    TCadPoint3DArray points = ProlongedCrossings(one, two);
    std::erase_if(points, [&](const auto& p) { return std::max(Distance(one, p), Distance(two, p)) > kZeroLength; });
    return points;
}

// Where the x axis, moved to `y`, meets the loops, from left to right.
std::vector<double> CutsAt(const std::vector<std::vector<Point>>& loops, double y) {
    std::vector<double> cuts;
    for (const std::vector<Point>& loop : loops)
        for (size_t i = 1; i < loop.size(); ++i)
            if (const Point& a = loop[i - 1], &b = loop[i]; (a.y > y) != (b.y > y))
                cuts.push_back(InterpolateLinear(y, a.y, a.x, b.y, b.x));
    std::ranges::sort(cuts);
    return cuts;
}

}  // namespace

Curve::Curve(const Outline& outline) {
    std::vector<BulgeVertex> vertices;
    for (int i = 0; i < outline->CoordinatesCount(); ++i)
        vertices.push_back({outline->Get_Vertex(i), outline->GetBulge(i)});
    fSegments = SegmentsOf(vertices, outline->Get_Closed());
}

Curve Curve::Of(const Record& record) {
    static const QStringList kinds = {"LINE", "LWPOLYLINE", "POLYLINE", "CIRCLE", "ARC", "ELLIPSE", "SPLINE"};
    if (!kinds.contains(record.kind)) throw HostError("unable to get ObjectID of a curve: " + record.kind);
    return Curve(OwnOutlinesOf(record).front());
}

Point Curve::At(double place) const {
    if (fSegments.empty()) throw HostError("degenerate geometry");
    if (place > End()) place -= End();
    const size_t index = std::min(size_t(std::max(place, 0.0)), fSegments.size() - 1);
    const TCadPoint3D p = fSegments[index].At(place - double(index));
    return {p.X, p.Y, p.Z};
}

double Curve::PlaceNearest(const Point& to) const {
    if (fSegments.empty()) throw HostError("degenerate geometry");
    const TCadPoint3D p = InModel(to);
    const auto nearest = std::ranges::min_element(fSegments, {}, [&](const auto& s) { return Distance(s, p); });
    return double(nearest - fSegments.begin()) + nearest->ShareNearest(p);
}

double Curve::DistanceTo(const Point& point) const { return Apart(At(PlaceNearest(point)), point); }

double Curve::Area() const {
    double twice = 0;
    for (const auto& [a, b, arc] : fSegments) {
        const TCadPoint3D& first = fSegments.front().A;
        twice += (a.X - first.X) * (b.Y - first.Y) - (b.X - first.X) * (a.Y - first.Y);
        if (arc) twice += arc->Radius * arc->Radius * (arc->Sweep - std::sin(arc->Sweep));
    }
    return std::abs(twice) / 2;
}

std::vector<double> Curve::CrossingsInPlan(const Curve& other) const {
    std::vector<double> places;
    for (size_t i = 0; i < fSegments.size(); ++i)
        for (const PolyarcSegment& segment : other.fSegments)
            for (const TCadPoint3D& p : CommonPoints(fSegments[i], segment))
                places.push_back(double(i) + fSegments[i].ShareNearest(p));
    std::ranges::sort(places);
    const auto areSame = [&](double a, double b) { return Apart(At(a), At((a + b) / 2)) < kZeroLength; };
    places.erase(std::unique(places.begin(), places.end(), areSame), places.end());
    return places;
}

std::vector<double> Curve::Crossings(const Curve& other) const {
    std::vector<double> places = CrossingsInPlan(other);
    std::erase_if(places, [&](double place) {
        return std::abs(At(place).z - other.At(other.PlaceNearest(At(place))).z) > kZeroLength;
    });
    return places;
}

bool Curve::CrossesItself() const {
    for (size_t i = 0; i < fSegments.size(); ++i)
        for (size_t k = i + 2; k < fSegments.size() - (i == 0); ++k)
            if (!CommonPoints(fSegments[i], fSegments[k]).empty()) return true;
    return false;
}

std::vector<BulgeVertex> Curve::Between(double from, double to) const {
    std::vector<BulgeVertex> vertices;
    for (double place = from, next; place < to; place = next) {
        next = std::min(std::floor(place) + 1, to);
        if (Apart(At(place), At(next)) < kZeroLength) continue;
        const std::optional<Arc>& arc = fSegments[size_t(place) % fSegments.size()].Curve;
        vertices.push_back({InModel(At(place)), arc ? std::tan(arc->Sweep * (next - place) / 4) : 0});
    }
    vertices.push_back({InModel(At(to))});
    return vertices;
}

std::vector<Ref> LinesOfHatch(const Record& hatch) {
    constexpr double kSpacing = 3.175, kDegrees = 45;
    const double spacing = kSpacing * hatch.Get(41, 1.0).Number();
    const double angle = qDegreesToRadians(kDegrees + hatch.Get(52, 0.0).Number());
    const Affine level = Affine::Turn({}, -angle), back = Affine::Turn({}, angle);
    std::vector<std::vector<Point>> loops;
    std::optional<Box> box;
    for (const Outline& outline : OwnOutlinesOf(hatch))
        for (Point& point : loops.emplace_back(ChordsOf(outline))) {
            point = level(point);
            box ? box->Add(point) : void(box = BoxOf(point, point));
        }
    std::vector<Ref> lines;
    if (!box || hatch.Get(70, 0).Int() == 1 || !(spacing > 0)) return lines;
    for (double y = std::ceil(box->min.y / spacing) * spacing; y < box->max.y; y += spacing) {
        const std::vector<double> cuts = CutsAt(loops, y);
        for (size_t i = 1; i < cuts.size(); i += 2)
            lines.push_back(std::make_shared<Record>("LINE", Groups{{8, hatch.Get(8, "0")},
                                                                    {62, hatch.Get(62, 256)},
                                                                    {10, ValueOf(back({cuts[i - 1], y}))},
                                                                    {11, ValueOf(back({cuts[i], y}))}}));
    }
    return lines;
}

}  // namespace cad::standin
