// The boundary is cut down to each triangle that it crosses. Cutting a concave ring by a line may leave sides that run
// there and back along that line; they enclose nothing, so areas and volumes are exact whatever the ring touches.
#include <set>

#include "APPS/Fieldor/areas/terrain/PlanIndex.h"
#include "APPS/Fieldor/areas/terrain/Triangulation.h"
#include "PLATFORM/system/Progress.h"

namespace fieldor::terrain {
namespace {

using Polygon = std::vector<PointXY>;
using Corners = std::array<PointXY, 3>;

PointXY Between(PointXY a, PointXY b, double share) { return {a.X + share * (b.X - a.X), a.Y + share * (b.Y - a.Y)}; }

// What lies on the positive side of the line from a to b.
void Cut(const Polygon& whole, PointXY a, PointXY b, Polygon& part) {
    part.clear();
    if (whole.empty()) return;
    // Beginning with the last corner lets the loop treat the closing side like the others.
    PointXY from = whole.back();
    double before = Turn(a, b, from);
    for (const PointXY to : whole) {
        const double now = Turn(a, b, to);
        // One of the two turns is negative and the other is not, so the divisor can't be zero.
        // With before = -2 and now = 6 the share is 0.25, a quarter of the way from the outer
        // corner. A corner on the line counts as kept.
        if ((before < 0) != (now < 0)) part.push_back(Between(from, to, before / (before - now)));
        if (now >= 0) part.push_back(to);
        from = to, before = now;
    }
}

// A boundary that answers quickly: for each cell of a grid it keeps its own part in a window of two cells by two.
// Coordinates count from its south-western corner.
class CutBoundary {
public:
    enum class Cover { None, Partly, Wholly };
    struct Window {
        Cover cover = Cover::Partly;
        Polygon ring;  // turns positively
    };

    // Keeps the ring turning positively, which the signs in Cut and in the area sums rely on. The
    // windows stay empty here and are cut when first asked for.
    explicit CutBoundary(const Ring& ogr) : fWindows(kCells * kCells) {
        for (const TerrainPoint& p : ogr) fExtent.Add(p.x, p.y);
        for (const TerrainPoint& p : ogr) fWhole.ring.push_back(Local(p));
        if (PolygonAreaXY(fWhole.ring) < 0) std::ranges::reverse(fWhole.ring);
        // One cell fewer than the grid has, because Around rounds to the nearest index: a box that
        // starts at the far edge gets 95, the last of 96. The minimum of 1.0 keeps the divisor
        // above zero.
        fCell = std::max({fExtent.Height(), fExtent.Width(), 1.0}) / (kCells - 1);
    }
    PointXY Local(const TerrainPoint& p) const { return {p.x - fExtent.minx, p.y - fExtent.miny}; }

    // One that holds the box with room to spare.
    const Window& Around(const TerrainRect& box) {
        if (!box.Meets({-kSamePlace, -kSamePlace, fExtent.Height() + kSamePlace, fExtent.Width() + kSamePlace}))
            return fOutside;
        // A box wider than a cell may stick out of its window. The whole ring gives the same
        // answer, only more slowly.
        if (std::max(box.Height(), box.Width()) > fCell) return fWhole;
        // The nearest index puts the start of the box between row - 0.5 and row + 0.5 cells. The
        // window reaches from row - 0.6 to row + 1.6, so a box up to one cell long keeps at least
        // a tenth of a cell free on each side.
        const int row = int(box.minx / fCell + 0.5), column = int(box.miny / fCell + 0.5);
        // int() cuts towards zero: a box that starts at -0.9 cells would get row 0, whose window
        // begins only at -0.6.
        if (std::min(box.minx, box.miny) < -fCell / 2) return fWhole;
        std::optional<Window>& window = fWindows[row * kCells + column];
        if (!window) window = WindowFrom({(row - 0.6) * fCell, (column - 0.6) * fCell}, 2.2 * fCell);
        return *window;
    }

    bool Holds(const TerrainPoint& point) {  // its border belongs to it
        const PointXY p = Local(point);
        const Window& window = Around({p.X, p.Y, p.X, p.Y});
        if (window.cover != Cover::Partly) return window.cover == Cover::Wholly;
        bool inside = false;
        PointXY a = window.ring.back();
        // Counts how often a ray from the point crosses the ring. Sides left by cutting along the
        // window's frame can't pass for the border, since the point is at least a tenth of a cell
        // away from them.
        for (const PointXY b : window.ring) {
            if (std::abs(Turn(a, b, p)) < kSamePlace * fCell && SnapToSegment(p.X, p.Y, a.X, a.Y, b.X, b.Y, 1e-5))
                return true;
            // Comparing with > at both ends counts a corner level with the point once, not twice,
            // and keeps level sides out of the division. A side that runs there and back flips the
            // answer twice and so changes nothing.
            if ((a.Y > p.Y) != (b.Y > p.Y) && p.X < Between(a, b, (p.Y - a.Y) / (b.Y - a.Y)).X) inside = !inside;
            a = b;
        }
        return inside;
    }

private:
    static constexpr int kCells = 96;

    Window WindowFrom(PointXY corner, double size) const {
        const PointXY far{corner.X + size, corner.Y + size},
            frame[] = {corner, {far.X, corner.Y}, far, {corner.X, far.Y}};
        Polygon ring = fWhole.ring, part;
        for (int i = 0; i < 4; ++i) {
            Cut(ring, frame[i], frame[(i + 1) % 4], part);
            ring.swap(part);
        }
        constexpr double kNoise = 1e-10;
        // The cover is judged by the area left after four cuts: next to none is outside, a full
        // square is inside. Either way the triangles there need no cutting.
        const double share = PolygonAreaXY(ring) / (size * size);
        if (std::abs(share) < kNoise) return {Cover::None};
        if (std::abs(share - 1) < kNoise) return {Cover::Wholly};
        // The copy takes only the room it needs, while `ring` may still hold the capacity of the
        // whole boundary.
        return {Cover::Partly, Polygon(ring.begin(), ring.end())};
    }

    TerrainRect fExtent;
    double fCell = 1;
    Window fWhole, fOutside{Cover::None};
    std::vector<std::optional<Window>> fWindows;
};

// Sums up triangles passed to Count one by one and gathers the points where their sides cross the
// boundary. Total must come last, as the mean height includes those crossings.
class Counter {
public:
    Counter(std::span<const TerrainPoint> points, const Ring& ogr) : fPoints(points) {
        // Fewer than three corners enclose nothing, so there is no boundary then and every
        // triangle with an area counts in full.
        if (ogr.size() >= 3) fBoundary.emplace(ogr);
    }
    std::vector<TerrainPoint> Crossings;

    // Returns whether it lies inside.
    bool Count(Trojkat t) {
        double turn = Turn(fPoints[t.a].Plan(), fPoints[t.b].Plan(), fPoints[t.c].Plan());
        if (turn == 0) return false;
        // Cut and the divisions by turn need a positive one. The swap touches only this copy, not
        // the caller's triangle.
        if (turn < 0) std::swap(t.b, t.c), turn = -turn;
        if (fBoundary) {
            const Corners corners{Local(t.a), Local(t.b), Local(t.c)};
            TerrainRect box;
            for (const PointXY p : corners) box.Add(p.X, p.Y);
            const CutBoundary::Window& window = fBoundary->Around(box);
            if (window.cover == CutBoundary::Cover::None) return false;
            if (window.cover == CutBoundary::Cover::Partly) return CountPart(t, corners, turn, window.ring);
        }
        Add(t, turn, turn / 2, EarthOf(turn / 2, fPoints[t.a].z, fPoints[t.b].z, fPoints[t.c].z));
        return true;
    }

    Volume Total() {
        long double heights = 0;
        size_t count = Crossings.size();
        // Points below the level enter the mean as zero but are still counted: heights 2, -1 and 5
        // give 7 / 3.
        for (const TerrainPoint& p : Crossings) heights += std::max(p.z, 0.0);
        for (const TerrainPoint& p : fPoints)
            if (!fBoundary || fBoundary->Holds(p)) heights += std::max(p.z, 0.0), ++count;
        return {double(fVolume), double(fBelow), double(fSlopeArea), double(fPlanArea),
                count > 0 ? double(heights / count) : 0};
    }

private:
    PointXY Local(int point) const { return fBoundary->Local(fPoints[point]); }

    struct Earth {
        double above, below;
    };
    static Earth EarthOf(double area, double a, double b, double c) {
        // Negated heights turn the ground upside down, so what lay below the level is measured
        // above it.
        return {VolumeAbove0(area, a, b, c), VolumeAbove0(area, -a, -b, -c)};
    }

    void Add(const Trojkat& t, double turn, double area, Earth earth) {
        const TerrainPoint &a = fPoints[t.a], &b = fPoints[t.b], &c = fPoints[t.c];
        const double nx = (b.y - a.y) * (c.z - a.z) - (b.z - a.z) * (c.y - a.y);
        const double ny = (b.z - a.z) * (c.x - a.x) - (b.x - a.x) * (c.z - a.z);
        fVolume += std::abs(earth.above);
        fBelow += std::abs(earth.below);
        fPlanArea += area;
        // The root is the length of the triangle's normal and turn its upright part, so their
        // quotient stretches plan area to slope area. Ground that rises 1 m per metre gets a
        // factor of 1.41.
        fSlopeArea += area * std::sqrt(nx * nx + ny * ny + turn * turn) / turn;
    }

    bool CountPart(const Trojkat& t, const Corners& corners, double turn, const Polygon& ring) {
        const auto [a, b, c] = corners;
        // Each cut clears its target before it reads the source, so the two buffers must take
        // turns.
        Cut(ring, a, b, fPart);
        Cut(fPart, b, c, fSpare);
        Cut(fSpare, c, a, fPart);
        const auto heightAt = [&](PointXY p) {
            // Each corner's height is weighted by the turn of the side opposite to it. At a corner
            // its own weight equals `turn` and the others vanish, so the height there is exact.
            return (Turn(corners[1], corners[2], p) * fPoints[t.a].z +
                    Turn(corners[2], corners[0], p) * fPoints[t.b].z +
                    Turn(corners[0], corners[1], p) * fPoints[t.c].z) /
                   turn;
        };
        double area = 0;
        Earth earth{};
        // A fan from the first corner. Where the part is concave some pieces turn the other way,
        // and their negative area takes back what others covered too much.
        for (size_t i = 2; i < fPart.size(); ++i) {
            const PointXY p = fPart[0], q = fPart[i - 1], r = fPart[i];
            const double piece = Turn(p, q, r) / 2;
            area += piece;
            const auto [above, below] = EarthOf(piece, heightAt(p), heightAt(q), heightAt(r));
            earth.above += above, earth.below += below;
        }
        constexpr double kNoise = 1e-7;
        const double share = 2 * area / turn;
        if (share < kNoise) return false;
        Add(t, turn, area, earth);
        if (share > 1 - kNoise) return true;
        for (const auto& [from, to] : {std::pair(t.a, t.b), {t.b, t.c}, {t.c, t.a}})
            AddCrossings(std::min(from, to), std::max(from, to), ring);
        constexpr double kMostly = 0.99;  // a rim that was measured twice lies millimetres off
        // The part inside is already in the sums. A triangle that is half inside therefore adds
        // its volume and still returns false.
        return share > kMostly;
    }

    // Once for both triangles of a side, and not at its ends.
    void AddCrossings(int from, int to, const Polygon& ring) {
        // The smaller index comes first, so both triangles of a side give the same key and the
        // second one stops here.
        if (!fCrossed.emplace(from, to).second) return;
        constexpr double kApart = 1e-3, kOff = 1e-6;  // metres
        const PointXY a = Local(from), b = Local(to);
        const double length = DistXY(a.X, a.Y, b.X, b.Y);
        for (size_t i = 0; i < ring.size(); ++i) {
            const PointXY p = ring[i], q = ring[(i + 1) % ring.size()];
            const auto [left, right] = std::minmax({Turn(a, b, p), Turn(a, b, q)});
            // A turn is the length times the distance from the line, so both ends must lie more
            // than kOff away, on opposite sides. A boundary that only touches the side or runs
            // along it gives no crossing.
            if (left > -kOff * length || right < kOff * length) continue;
            const double share = Turn(p, q, a) / (Turn(p, q, a) - Turn(p, q, b));
            // A share outside 0 to 1 makes the left side negative and is refused too. The negated
            // comparison also turns away a NaN.
            if (!(std::min(share, 1 - share) * length >= kApart)) continue;
            const PointXY at = Between(fPoints[from].Plan(), fPoints[to].Plan(), share);
            Crossings.push_back({at.X, at.Y, std::lerp(fPoints[from].z, fPoints[to].z, share)});
        }
    }

    const std::span<const TerrainPoint> fPoints;
    std::optional<CutBoundary> fBoundary;
    long double fVolume = 0, fBelow = 0, fSlopeArea = 0, fPlanArea = 0;
    std::set<std::pair<int, int>> fCrossed;
    Polygon fPart, fSpare;
};

}  // namespace

Volume TTriangulation::CountVolume(const Ring& ogr) {
    constexpr size_t kStep = 1024;  // triangles
    platform::Progress progress(QStringLiteral("Obliczanie objętości"), std::int64_t(Trojkaty.size() / kStep + 1));
    Counter counter(Punkty, ogr);
    for (size_t i = 0; i < Trojkaty.size(); ++i) {
        if (i % kStep == 0) progress.Step();
        Trojkaty[i].inside = counter.Count(Trojkaty[i]);
    }
    const Volume total = counter.Total();
    // The counter looks at Punkty through a span, which growing the vector could leave dangling.
    // The crossings therefore wait until Total is done.
    Punkty.insert(Punkty.end(), counter.Crossings.begin(), counter.Crossings.end());
    return total;
}

}  // namespace fieldor::terrain
