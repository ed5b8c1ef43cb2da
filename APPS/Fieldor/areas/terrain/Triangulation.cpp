#include "APPS/Fieldor/areas/terrain/Triangulation.h"

#include <bit>
#include <ranges>

#include "APPS/Fieldor/areas/Boundary.h"
#include "APPS/Fieldor/areas/terrain/PlanIndex.h"
#include "APPS/Fieldor/core/geometry/EnclosedArea.h"

namespace fieldor::terrain {
namespace {

constexpr double kOnLine = 1e-5;  // metres

std::uint64_t HashOf(const TerrainPoint& p) {
    constexpr std::uint64_t kGolden = 0x9E3779B97F4A7C15;
    const auto bits = [](double v) { return std::bit_cast<std::uint64_t>(v + 0.0); };  // -0 is 0
    return (std::rotl(bits(p.x) * kGolden, 32) ^ bits(p.y)) * kGolden;
}

// Of a convex figure whose corners turn positively; its border belongs to it.
bool Holds(std::span<const PointXY> corners, PointXY p, double tolerance) {
    for (size_t i = 0; i < corners.size(); ++i) {
        const PointXY a = corners[i], b = corners[(i + 1) % corners.size()];
        if (const double turn = Turn(a, b, p); turn < 0 && turn < -tolerance * DistXY(a.X, a.Y, b.X, b.Y)) return false;
    }
    return true;
}

std::vector<PointXY> ConvexHull(std::vector<PointXY> points) {
    std::ranges::sort(points, {}, [](PointXY p) { return std::pair(p.X, p.Y); });
    std::vector<PointXY> hull;
    for (int half = 0; half < 2 && !points.empty(); ++half) {
        const size_t begin = hull.size();
        for (const PointXY p : points) {
            while (hull.size() >= begin + 2 && Turn(hull.end()[-2], hull.back(), p) <= 0) hull.pop_back();
            hull.push_back(p);
        }
        hull.pop_back();
        std::ranges::reverse(points);
    }
    return hull;
}

bool LacksHeight(const TerrainPoint& p) { return p.z == 0; }

}  // namespace

double VolumeAbove0(double area, double a, double b, double c) {
    const double whole = area * (a + b + c) / 3;  // what lies below counts negatively
    std::array heights{a, b, c};
    std::ranges::sort(heights);
    const auto [low, middle, high] = heights;
    // Between height 0 and one corner on its own side of it.
    const auto tip = [area](double corner, double other, double third) {
        return area * corner / (corner - other) * corner / (corner - third) * corner / 3;
    };
    if (low >= 0) return whole;
    if (high <= 0) return 0;
    return middle <= 0 ? tip(high, middle, low) : whole - tip(low, middle, high);
}

double TTriangulation::RemoveDuplicates() {
    const int bits = std::bit_width(2 * Punkty.size() + 1);
    std::vector<int> table(size_t(1) << bits, -1);
    int kept = 0;
    double apart = 0;
    for (const TerrainPoint p : Punkty) {
        size_t slot = HashOf(p) >> (64 - bits);
        while (table[slot] >= 0 && !IsAt(Punkty[table[slot]].Plan(), p.Plan(), 0))
            slot = (slot + 1) & (table.size() - 1);
        if (table[slot] >= 0) {
            apart = std::max(apart, std::abs(Punkty[table[slot]].z - p.z));
            continue;
        }
        table[slot] = kept;
        Punkty[kept++] = p;
    }
    Punkty.resize(kept);
    return apart;
}

std::vector<int> MeasuredAtCorners(const Ring& ogr, std::span<const TerrainPoint> points) {
    const PlanIndex index = IndexOf(points, &TerrainPoint::Plan);
    std::vector<int> measured;
    for (const TerrainPoint& corner : ogr) {
        int& found = measured.emplace_back(-1);
        double least = std::numeric_limits<double>::max();
        index.Within({corner.x - kSameStake, corner.y - kSameStake, corner.x + kSameStake, corner.y + kSameStake},
                     [&](int i) {
                         if (!IsAt(points[i].Plan(), corner.Plan(), kSameStake)) return;
                         const bool isCorner = IsAt(points[i].Plan(), corner.Plan());
                         const double apart = isCorner ? -1 : std::abs(points[i].z - corner.z);
                         if (apart < least) least = apart, found = i;
                     });
    }
    return measured;
}

void TTriangulation::MeetCorners(const Ring& ogr) {
    const std::vector<int> measured = MeasuredAtCorners(ogr, Punkty);
    for (size_t i = 0; i < ogr.size(); ++i)
        if (measured[i] >= 0) Punkty[measured[i]] = {ogr[i].x, ogr[i].y, Punkty[measured[i]].z};
}

void TTriangulation::Enclose(const Ring& ogr) {
    TTriangulation known = *this;
    std::ranges::remove_copy_if(ogr, std::back_inserter(known.Punkty), LacksHeight);
    if (known.Punkty.empty()) return;
    if (std::ranges::any_of(ogr, LacksHeight)) known.RemoveDuplicates(), known.Make();
    for (TerrainPoint p : ogr) {
        if (LacksHeight(p)) {
            if (known.HeightAt(p.Plan())) continue;  // its triangles would join the rim of a pit to the bottom
            p.z = known.HeightNear(p.Plan());
        }
        Punkty.push_back(p);
    }
}

void TTriangulation::AddCorners(const Ring& ogr) {
    if (std::ranges::none_of(ogr, LacksHeight)) return;
    if (Trojkaty.empty()) Make();
    for (const TerrainPoint& p : ogr)
        if (LacksHeight(p)) Punkty.push_back({p.x, p.y, HeightNear(p.Plan())});
    RemoveDuplicates();
}

void TTriangulation::PoziomOdniesienia(double p) {
    for (TerrainPoint& point : Punkty) point.z -= p;
}

double TTriangulation::Hmin() const { return Punkty.empty() ? 0 : std::ranges::min(Punkty, {}, &TerrainPoint::z).z; }
double TTriangulation::Hmax() const { return Punkty.empty() ? 0 : std::ranges::max(Punkty, {}, &TerrainPoint::z).z; }

TerrainPoint TTriangulation::Centroid(const Trojkat& tr) const {
    const TerrainPoint &a = Punkty[tr.a], &b = Punkty[tr.b], &c = Punkty[tr.c];
    return {(a.x + b.x + c.x) / 3, (a.y + b.y + c.y) / 3, (a.z + b.z + c.z) / 3};
}

double TTriangulation::TrianVol(const Trojkat& tr) const {
    const TerrainPoint &a = Punkty[tr.a], &b = Punkty[tr.b], &c = Punkty[tr.c];
    return VolumeAbove0(std::abs(Turn(a.Plan(), b.Plan(), c.Plan())) / 2, a.z, b.z, c.z);
}

std::optional<double> TTriangulation::HeightIn(const Trojkat& t, PointXY place) const {
    const TerrainPoint &a = Punkty[t.a], &b = Punkty[t.b], &c = Punkty[t.c];
    const double whole = Turn(a.Plan(), b.Plan(), c.Plan()), ofA = Turn(place, b.Plan(), c.Plan()) / whole,
                 ofB = Turn(a.Plan(), place, c.Plan()) / whole;
    const double ofC = 1 - ofA - ofB;
    constexpr double kOnSide = -1e-6;
    if (ofA >= kOnSide && ofB >= kOnSide && ofC >= kOnSide) return ofA * a.z + ofB * b.z + ofC * c.z;
    return {};
}

std::optional<double> TTriangulation::HeightAt(PointXY place) const {
    for (const Trojkat& t : Trojkaty)
        if (const auto height = HeightIn(t, place)) return height;
    return {};
}

double TTriangulation::HeightNear(PointXY place) const {
    if (const auto height = HeightAt(place)) return *height;
    double nearest = std::numeric_limits<double>::max(), height = 0;
    const auto look = [&](const TerrainPoint& a, const TerrainPoint& b) {
        const auto at = SnapToSegment(place.X, place.Y, a.x, a.y, b.x, b.y, nearest);
        if (!at) return;
        nearest = DistXY(place.X, place.Y, at->X, at->Y);
        const double length = DistXY(a.x, a.y, b.x, b.y);
        height = length > 0 ? std::lerp(a.z, b.z, DistXY(a.x, a.y, at->X, at->Y) / length) : a.z;
    };
    for (const TerrainPoint& p : Punkty) look(p, p);
    for (const Trojkat& t : Trojkaty)
        for (const auto& [from, to] : {std::pair(t.a, t.b), {t.b, t.c}, {t.c, t.a}}) look(Punkty[from], Punkty[to]);
    return height;
}

std::vector<double> TTriangulation::Above(std::span<const TerrainPoint> points) const {
    TerrainRect extent;  // of the surface: points far away would make the cells too large
    for (const TerrainPoint& p : Punkty) extent.Add(p.x, p.y);
    PlanIndex index(extent, points.size());
    for (int i = 0; i < std::ssize(points); ++i) index.Add(i, points[i].Plan());
    std::vector<double> above(points.size());
    for (const Trojkat& t : Trojkaty) {
        if (!t.inside) continue;
        TerrainRect box;
        for (const int corner : {t.a, t.b, t.c}) box.Add(Punkty[corner].x, Punkty[corner].y);
        index.Within(box, [&](int i) {
            if (const auto height = HeightIn(t, points[i].Plan())) above[i] = points[i].z - *height;
        });
    }
    return above;
}

void TTriangulation::UsunZewnetrzneTrojkaty() {
    const PlanIndex centroids = IndexOf(Trojkaty, [this](const Trojkat& t) { return Centroid(t).Plan(); });
    const auto cornersOf = [this](const Trojkat& t) {
        std::array corners{Punkty[t.a].Plan(), Punkty[t.b].Plan(), Punkty[t.c].Plan()};
        if (Turn(corners[0], corners[1], corners[2]) < 0) std::swap(corners[1], corners[2]);
        return corners;
    };
    std::vector<Trojkat> kept;
    for (const Trojkat& t : Trojkaty) {
        const auto outline = cornersOf(t);
        TerrainRect box;
        for (const PointXY p : outline) box.Add(p.X, p.Y);
        bool encloses = false;
        centroids.Within(box, [&](int i) {
            const Trojkat& other = Trojkaty[i];
            if (encloses || &other == &t || !Holds(outline, Centroid(other).Plan(), 0)) return;
            encloses = std::ranges::all_of(cornersOf(other), [&](PointXY p) { return Holds(outline, p, kOnLine); });
        });
        if (!encloses) kept.push_back(t);
    }
    Trojkaty = std::move(kept);
}

// The first count is exact. The new triangles would change it: a crossing with a side that runs along the edge between
// far points lies off the ground there, and would pull it along.
Volume IterateVolume(TTriangulation& T, const Ring& ogr) {
    T.Make();
    const size_t before = T.Punkty.size();
    const Volume counted = T.CountVolume(ogr);
    T.AddCorners(ogr);
    if (T.Punkty.size() > before) {
        T.RemoveDuplicates();
        T.Make();
        T.CountVolume(ogr);
    }
    return counted;
}

void DropRepeatedBoundaryPoints(Ring& ogr) {
    Ring kept;
    for (const TerrainPoint& p : ogr)
        if (kept.empty() || !IsAt(kept.back().Plan(), p.Plan(), kOnLine))
            kept.push_back(p);
        else
            kept.back() = {p.x, p.y, LacksHeight(p) ? kept.back().z : p.z};
    ogr = std::move(kept);
}

static std::vector<Punkt> CornersOf(const Ring& ogr) {
    std::vector<Punkt> corners;
    for (const TerrainPoint& p : ogr) corners.push_back({{}, p.x, p.y});
    return corners;
}

bool CrossesItself(const Ring& ogr) { return PolygonSelfIntersects(CornersOf(ogr)); }

bool IsCovered(const Ring& ogr, const Volume& counted) {
    return ogr.size() < 3 ||
           std::abs(EnclosedArea(CornersOf(ogr)) - counted.polepoz) <= std::max(counted.polepoz / 1e4, 0.1);
}

bool LeavesSurvey(const Ring& ogr, std::span<const TerrainPoint> surveyed) {
    constexpr double kReach = 0.05;  // metres: as good as on the outline
    if (std::ranges::none_of(ogr, LacksHeight)) return false;
    std::vector<PointXY> known;
    for (const TerrainPoint& p : surveyed) known.push_back(p.Plan());
    for (const TerrainPoint& p : ogr)
        if (!LacksHeight(p)) known.push_back(p.Plan());
    const std::vector<PointXY> hull = ConvexHull(std::move(known));
    return hull.size() < 3 ||
           std::ranges::any_of(ogr, [&](const TerrainPoint& p) { return !Holds(hull, p.Plan(), kReach); });
}

}  // namespace fieldor::terrain
