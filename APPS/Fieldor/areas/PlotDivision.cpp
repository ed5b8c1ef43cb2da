#include "APPS/Fieldor/areas/PlotDivision.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "APPS/Fieldor/areas/Boundary.h"
#include "APPS/Fieldor/core/geometry/EnclosedArea.h"

namespace fieldor {
namespace {

constexpr double kOnLine = 1e-6;                      // metres: such a corner lies on the cut
constexpr double kNoArea = 0.005, kNoWidth = 0.0005;  // so little is no part of its own
const QString kNotLeft = QStringLiteral("tyle nie pozostało z działki");

bool IsOn(const Punkt& corner, double y) { return std::abs(corner.Y - y) <= kOnLine; }

// A side along the cut belongs to the part that lies inside it; a single corner on it goes with its neighbours.
bool IsBeyond(const std::vector<Punkt>& ring, size_t i, double y) {
    const Punkt &before = ring[(i + ring.size() - 1) % ring.size()], &corner = ring[i],
                &after = ring[(i + 1) % ring.size()];
    if (!IsOn(corner, y)) return corner.Y > y;
    if (IsOn(after, y)) return after.X > corner.X;
    if (IsOn(before, y)) return corner.X > before.X;
    return before.Y > y && after.Y > y;
}

double XAt(const Punkt& from, const Punkt& to, double y) {
    return from.X + (to.X - from.X) * (y - from.Y) / (to.Y - from.Y);
}

// One or two for each coordinate.
std::vector<PointXY> RoundedAround(const Punkt& point, int decimals) {
    constexpr double kIsRounded = 1e-3;
    const double units = std::pow(10, decimals);
    const auto around = [&](double value) {
        return std::array{std::floor(value * units + kIsRounded) / units,
                          std::ceil(value * units - kIsRounded) / units};
    };
    std::vector<PointXY> places;
    for (const double X : around(point.X))
        for (const double Y : around(point.Y)) places.push_back({X, Y});
    return places;
}

// One boundary, which goes on to each further loop and back by the shortest way that crosses no side.
std::vector<Punkt> Joined(const std::vector<std::vector<Punkt>>& loops) {
    std::vector<Punkt> ring = loops.front();
    for (const std::vector<Punkt>& loop : loops | std::views::drop(1)) {
        const auto isFree = [&](const Punkt& from, const Punkt& to) {
            return std::ranges::none_of(loops, [&](const std::vector<Punkt>& other) {
                for (size_t i = 0; i < other.size(); ++i)
                    if (SegmentsCross(from, to, other[i], other[(i + 1) % other.size()])) return true;
                return false;
            });
        };
        size_t leaves = 0, comes = 0;
        double shortest = std::numeric_limits<double>::max();
        for (size_t i = 0; i < ring.size(); ++i)
            for (size_t j = 0; j < loop.size(); ++j)
                if (const double way = DistPkt(ring[i], loop[j]); way < shortest && isFree(ring[i], loop[j]))
                    shortest = way, leaves = i, comes = j;
        std::vector<Punkt> detour(loop.begin() + comes, loop.end());
        detour.insert(detour.end(), loop.begin(), loop.begin() + comes + 1);
        detour.push_back(ring[leaves]);
        ring.insert(ring.begin() + leaves + 1, detour.begin(), detour.end());
    }
    const auto repeated = std::ranges::unique(ring, [](const Punkt& a, const Punkt& b) { return DistPkt(a, b) == 0; });
    ring.erase(repeated.begin(), repeated.end());  // where a loop touches another
    return ring;
}

// Corners between two neighbours of a ring that the border there touches.
void AddBetween(const Punkt& from, const Punkt& to, std::vector<Punkt> corners, std::vector<Punkt>& ring) {
    std::ranges::sort(corners, {}, [&](const Punkt& corner) { return DistPkt(from, corner); });
    for (size_t i = 0; i < ring.size(); ++i)
        if (DistPkt(ring[i], from) == 0 && DistPkt(ring[(i + 1) % ring.size()], to) == 0) {
            ring.insert(ring.begin() + i + 1, corners.begin(), corners.end());
            return;
        }
}

}  // namespace

PlotDivision::PlotDivision(std::span<const Punkt> boundary, Angle cuts)
    : fOrigin{boundary.front().X, boundary.front().Y}, fCos(std::cos(cuts.Radians())), fSin(std::sin(cuts.Radians())) {
    fRest = LoopsOf(boundary);
    for (std::vector<Punkt>& loop : fRest)
        for (Punkt& corner : loop) {
            const PointXY local = ToLocal({corner.X, corner.Y});
            corner = {corner.Nr, local.X, local.Y};
            fNear = std::min(fNear, local.Y);
            fFar = std::max(fFar, local.Y);
        }
}

PointXY PlotDivision::ToLocal(PointXY point) const {
    const double dX = point.X - fOrigin.X, dY = point.Y - fOrigin.Y;
    return {dX * fCos + dY * fSin, dY * fCos - dX * fSin};
}

Punkt PlotDivision::LocalToReal(Punkt local) const {
    return {local.Nr, fOrigin.X + local.X * fCos - local.Y * fSin, fOrigin.Y + local.X * fSin + local.Y * fCos};
}

PlotDivision::Part PlotDivision::PartOf(const Loops& local, double upTo) {
    Part part{{}, upTo - fNear, {}};
    for (const Punkt& corner : Joined(local)) part.polygon.push_back(LocalToReal(corner));
    fNear = upTo;
    return part;
}

PlotDivision::Result PlotDivision::TakeRest() {
    if (fRest.empty()) return std::unexpected(kNotLeft);
    return PartOf(std::exchange(fRest, {}), fFar);
}

PlotDivision::Result PlotDivision::CutWidth(double width, const QString& a, const QString& b) {
    if (!(width > 0) || width > WidthLeft() + kNoWidth) return std::unexpected(kNotLeft);
    return width >= WidthLeft() - kNoWidth ? TakeRest() : CutAt(fNear + width, a, b);
}

PlotDivision::Result PlotDivision::CutArea(double area, const QString& a, const QString& b, const Rounding& rounding) {
    if (!(area > 0) || area > AreaLeft() + kNoArea) return std::unexpected(kNotLeft);
    if (area >= AreaLeft() - kNoArea) return TakeRest();
    const double y = FindCutForArea(area);
    const Result exact = PlotDivision(*this).CutAt(y, a, b);
    if (!exact) return exact;
    const auto& [A, B] = *exact->cut;
    std::optional<Ends> best;
    std::pair least(HUGE_VAL, HUGE_VAL);
    for (const PointXY& a1 : RoundedAround(A, rounding.decimals))
        for (const PointXY& b1 : RoundedAround(B, rounding.decimals)) {
            const Result part = PlotDivision(*this).CutAt(y, a, b, Ends{a1, b1});
            const double moved = DistXY(A.X, A.Y, a1.X, a1.Y) + DistXY(B.X, B.Y, b1.X, b1.Y);
            if (const std::pair missed(rounding.miss(part->polygon), moved); missed < least)
                least = missed, best = {a1, b1};
        }
    return CutAt(y, a, b, best);
}

// The sum of x·dy along the boundary as far as it lies before the line; the line itself adds nothing.
double PlotDivision::AreaBelow(double y) const {
    double area = 0;
    for (const std::vector<Punkt>& loop : fRest)
        for (size_t i = 0; i < loop.size(); ++i) {
            const Punkt &from = loop[i], &to = loop[(i + 1) % loop.size()];
            const double y1 = std::min(from.Y, y), y2 = std::min(to.Y, y);
            if (y1 != y2) area += (XAt(from, to, y1) + XAt(from, to, y2)) / 2 * (y2 - y1);
        }
    return area;
}

double PlotDivision::FindCutForArea(double area) const {
    double low = fNear, high = fFar;
    for (int step = 0; step < 64; ++step) {
        const double middle = (low + high) / 2;
        (AreaBelow(middle) > area ? high : low) = middle;
    }
    return low;
}

PlotDivision::Result PlotDivision::CutAt(double y, const QString& a, const QString& b,
                                         const std::optional<Ends>& places) {
    Loops sides[2];  // before the cut, and beyond it
    Punkt ends[2];   // where the boundary comes back across it, and where it leaves
    int crossings = 0;
    for (const std::vector<Punkt>& loop : fRest) {
        std::vector<Punkt> halves[2];
        for (size_t i = 0; i < loop.size(); ++i) {
            const size_t next = (i + 1) % loop.size();
            const Punkt &from = loop[i], &to = loop[next];
            const bool here = IsBeyond(loop, i, y), there = IsBeyond(loop, next, y);
            halves[here].push_back(from);
            if (here == there) continue;
            ++crossings;
            const PointXY crossing = places ? ToLocal((*places)[there]) : PointXY{XAt(from, to, y), y};
            const Punkt& end = ends[there] = IsOn(from, y) ? from
                                             : IsOn(to, y) ? to
                                                           : Punkt{there ? b : a, crossing.X, crossing.Y};
            if (!IsOn(from, y)) halves[here].push_back(end);
            if (!IsOn(to, y)) halves[there].push_back(end);
        }
        for (const bool side : {false, true})
            if (!halves[side].empty()) sides[side].push_back(std::move(halves[side]));
    }
    if (crossings != 2)
        return std::unexpected(QStringLiteral("granica przecięłaby obwodnicę (także enklawy i dalszych części) w %1 "
                                              "miejscach, a może tylko w 2. Zmień pole, szerokość lub kierunek cięcia")
                                   .arg(crossings));
    // Both parts have the corners that the border only touches. Its ends are rounded, and it would pass them by.
    std::vector<Punkt> touched;
    for (const std::vector<Punkt>& loop : fRest)
        std::ranges::copy_if(loop, std::back_inserter(touched), [&](const Punkt& corner) {
            return IsOn(corner, y) && corner.X > ends[0].X + kOnLine && corner.X < ends[1].X - kOnLine;
        });
    for (const bool side : {false, true})
        for (std::vector<Punkt>& ring : sides[side]) AddBetween(ends[!side], ends[side], touched, ring);
    Part part = PartOf(sides[0], y);
    part.cut = {LocalToReal(ends[0]), LocalToReal(ends[1])};
    fRest = std::move(sides[1]);
    return part;
}

}  // namespace fieldor
