// Points are inserted one by one into an enclosing triangle, each found by a walk from the one before, and sides are
// flipped until no circle holds a point.
#include <algorithm>
#include <bit>
#include <cmath>
#include <unordered_map>

#include "APPS/Fieldor/areas/terrain/Triangulation.h"
#include "APPS/Fieldor/sketch/model/TerrainRect.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/Random.h"

namespace fieldor::terrain {
namespace {

// Work coordinates are whole numbers, of which so many make the longer side of the extent. Each is displaced by up to
// kJitter of them, which decides where four points share a circle.
constexpr double kUnits = 2147483647.0 * 1e5;
constexpr int kJitter = 32767;
constexpr unsigned kSeed = 367;

constexpr double kLeastTurn = 1e-5;  // square metres: a flatter triangle is a line
constexpr int kNone = -1;

// The sign of Turn(), exactly: triangles can't overlap, whatever the input.
int Side(PointXY a, PointXY b, PointXY c) {
    const double left = (b.X - a.X) * (c.Y - a.Y), right = (b.Y - a.Y) * (c.X - a.X);
    if (std::abs(left - right) > 4e-16 * (std::abs(left) + std::abs(right))) return left > right ? 1 : -1;
    __extension__ using Wide = __int128;
    const auto span = [](double from, double to) { return Wide(std::int64_t(to) - std::int64_t(from)); };
    const Wide turn = span(a.X, b.X) * span(a.Y, c.Y) - span(a.Y, b.Y) * span(a.X, c.X);
    return (turn > 0) - (turn < 0);
}

// Beyond the doubt of rounding; where there is some, either diagonal is as good.
bool InCircle(PointXY a, PointXY b, PointXY c, PointXY p) {
    const double ax = a.X - p.X, ay = a.Y - p.Y, bx = b.X - p.X, by = b.Y - p.Y, cx = c.X - p.X, cy = c.Y - p.Y;
    const double a2 = ax * ax + ay * ay, b2 = bx * bx + by * by, c2 = cx * cx + cy * cy;
    const double det = a2 * (bx * cy - cx * by) + b2 * (cx * ay - ax * cy) + c2 * (ax * by - bx * ay);
    if (det <= 0) return false;
    const auto size = [](double u, double v) { return std::abs(u) + std::abs(v); };
    return det > 1.2e-15 * (a2 * size(bx * cy, cx * by) + b2 * size(cx * ay, ax * cy) + c2 * size(ax * by, bx * ay));
}

// The place of a cell of a square of 2^14 by 2^14 along Hilbert's curve.
std::uint32_t AlongCurve(std::uint32_t x, std::uint32_t y) {
    std::uint32_t place = 0;
    for (int bit = 13; bit >= 0; --bit) {
        const std::uint32_t right = x >> bit & 1, up = y >> bit & 1;
        place = place << 2 | ((3 * right) ^ up);
        const std::uint32_t mirrored = -(right & (up ^ 1)), swapped = (x ^ y) & (up - 1);
        x ^= swapped ^ mirrored;
        y ^= swapped ^ mirrored;
    }
    return place;
}

// Rounds of random samples, each eight times the one before and each along the curve: walks are short and flips few.
std::vector<int> InsertionOrder(std::span<const TerrainPoint> points, const TerrainRect& extent) {
    const double cells = 16383 / std::max(extent.Height(), extent.Width());
    platform::Random random(kSeed);
    std::vector<std::uint64_t> keys;
    keys.reserve(points.size());
    for (const TerrainPoint& p : points) {
        const std::uint64_t round = 8 - std::countr_zero(unsigned(random.Below(1 << 24)) | 1u << 24) / 3;
        const std::uint64_t place =
            AlongCurve(std::uint32_t((p.x - extent.minx) * cells), std::uint32_t((p.y - extent.miny) * cells));
        keys.push_back(round << 60 | place << 32 | keys.size());
    }
    std::ranges::sort(keys);
    std::vector<int> order(keys.size());
    std::ranges::transform(keys, order.begin(), [](std::uint64_t key) { return int(key & 0xFFFFFFFF); });
    return order;
}

// In that order, and then the three corners of the enclosing triangle.
std::vector<PointXY> WorkPoints(std::span<const TerrainPoint> points, const TerrainRect& extent,
                                std::span<const int> order) {
    platform::Random random(kSeed);
    std::vector<std::int16_t> jitter(2 * points.size());
    for (std::int16_t& by : jitter) by = std::int16_t(random.Below(kJitter));

    const double units = kUnits / std::max(extent.Height(), extent.Width());
    std::vector<PointXY> work;
    work.reserve(points.size() + 3);
    for (const int i : order)
        work.push_back({std::floor((points[i].x - extent.minx) * units) - jitter[2 * i],
                        std::floor((points[i].y - extent.miny) * units) - jitter[2 * i + 1]});
    const double dx = std::floor(extent.Height() * units) + kJitter, dy = std::floor(extent.Width() * units) + kJitter;
    work.insert(work.end(), {{500 * dx, -100 * dy}, {-100 * dx, 500 * dy}, {-100 * dx, -100 * dy}});
    return work;
}

// Sides 3t, 3t + 1 and 3t + 2 run around the triangle t.
class Mesh {
public:
    explicit Mesh(std::vector<PointXY> work) : fAt(std::move(work)), fCount(int(fAt.size()) - 3) {
        fSides.reserve(6 * size_t(fCount) + 3);
        fSides = {{fCount, kNone}, {fCount + 1, kNone}, {fCount + 2, kNone}};
    }

    void Insert(int p) {
        const int triangle = Locate(fAt[p]);
        for (int side = triangle; side < triangle + 3; ++side)
            if (At(side).X == fAt[p].X && At(side).Y == fAt[p].Y) return;
        Split(triangle, p);
        while (!fDoubtful.empty()) {
            const int side = fDoubtful.back();
            fDoubtful.pop_back();
            FlipIfWrong(side);
        }
    }

    template <class Take>
    void ForEachTriangle(const Take& take) const {
        for (size_t side = 0; side < fSides.size(); side += 3) {
            const int a = fSides[side].from, b = fSides[side + 1].from, c = fSides[side + 2].from;
            if (std::max({a, b, c}) < fCount) take(a, b, c);
        }
    }

    // The slivers between the outline and the convex hull, whose circles hold a corner of the enclosing triangle.
    // The middle corner of one that is refused stays in the outline, so that no later side runs over it.
    template <class Take>
    void ForEachSliver(const Take& take) const {
        std::vector<int> hull;
        for (const int p : Outline()) {
            while (hull.size() >= 2 && take(hull.end()[-2], hull.back(), p)) hull.pop_back();
            hull.push_back(p);
        }
    }

private:
    struct HalfEdge {
        int from, twin;
    };
    static int Next(int side) { return side % 3 == 2 ? side - 2 : side + 1; }
    PointXY At(int side) const { return fAt[fSides[side].from]; }

    void Set(int side, HalfEdge edge) {
        fSides[side] = edge;
        if (edge.twin != kNone) fSides[edge.twin].twin = side;
    }

    // The first side of the triangle that holds the point.
    int Locate(PointXY p) const {
        int side = int(fSides.size()) - 1;
        for (int passed = 0; passed < 3; side = Next(side), ++passed)
            if (Side(At(side), At(Next(side)), p) < 0) side = fSides[side].twin, passed = 0;
        return side - side % 3;
    }

    // A point on a side makes a flat triangle, which the first flip takes away.
    void Split(int t, int p) {
        const HalfEdge ab = fSides[t], bc = fSides[t + 1], ca = fSides[t + 2];
        const int u = int(fSides.size()), v = u + 3;
        fSides.resize(u + 6);
        Set(u, bc);
        Set(v, ca);
        fSides[t + 1] = {bc.from, u + 2}, fSides[t + 2] = {p, v + 1};
        fSides[u + 1] = {ca.from, v + 2}, fSides[u + 2] = {p, t + 1};
        fSides[v + 1] = {ab.from, t + 2}, fSides[v + 2] = {p, u + 1};
        for (const int side : {t, u, v}) fDoubtful.push_back(side);
    }

    // `t` is the first side of its triangle, and lies opposite the new point; so do those that become doubtful.
    void FlipIfWrong(int t) {
        const int twin = fSides[t].twin;
        if (twin == kNone) return;
        const int second = Next(twin), third = Next(second);
        if (!InCircle(At(t), At(t + 1), At(t + 2), At(third))) return;
        const HalfEdge aq = fSides[second], qb = fSides[third], bp = fSides[t + 1];
        const int u = twin - twin % 3, p = fSides[t + 2].from;
        Set(t, aq);
        Set(u, qb);
        Set(u + 1, bp);
        fSides[t + 1] = {qb.from, u + 2};
        fSides[u + 2] = {p, t + 1};
        fDoubtful.push_back(t);
        fDoubtful.push_back(u);
    }

    // From the southernmost point around to it again. Empty where the outline touches itself.
    std::vector<int> Outline() const {
        std::unordered_map<int, int> next;
        for (int side = 0; side < int(fSides.size()); ++side) {
            if (fSides[side].from < fCount) continue;
            const int from = fSides[Next(side)].from, to = fSides[Next(Next(side))].from;
            if (from < fCount && to < fCount && !next.emplace(from, to).second) return {};
        }
        if (next.empty()) return {};
        const auto south = [this](const auto& step) { return std::pair(fAt[step.first].X, fAt[step.first].Y); };
        std::vector<int> outline{std::ranges::min_element(next, {}, south)->first};
        while (outline.size() <= next.size()) outline.push_back(next.at(outline.back()));
        return outline;
    }

    const std::vector<PointXY> fAt;
    const int fCount;
    std::vector<HalfEdge> fSides;
    std::vector<int> fDoubtful;
};

}  // namespace

void TTriangulation::Make() {
    Trojkaty.clear();
    TerrainRect extent;
    for (const TerrainPoint& p : Punkty) extent.Add(p.x, p.y);
    if (Punkty.size() < 3 || !(extent.Height() > 0 && extent.Width() > 0)) return;

    constexpr int kStep = 1024;  // points
    const int count = int(Punkty.size());
    platform::Progress progress(QStringLiteral("Podział na trójkąty"), count / kStep + 1);
    const std::vector<int> order = InsertionOrder(Punkty, extent);
    Mesh mesh(WorkPoints(Punkty, extent, order));
    for (int p = 0; p < count; ++p) {
        if (p % kStep == 0) progress.Step();
        mesh.Insert(p);
    }

    Trojkaty.reserve(2 * Punkty.size());
    const auto take = [&](int a, int b, int c) {
        const Trojkat t{order[a], order[b], order[c]};
        const bool hasArea = Turn(Punkty[t.a].Plan(), Punkty[t.b].Plan(), Punkty[t.c].Plan()) > kLeastTurn;
        if (hasArea) Trojkaty.push_back(t);
        return hasArea;
    };
    mesh.ForEachTriangle(take);
    mesh.ForEachSliver(take);
}

}  // namespace fieldor::terrain
