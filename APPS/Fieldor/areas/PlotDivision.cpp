#include "APPS/Fieldor/areas/PlotDivision.h"

#include <algorithm>
#include <cmath>

namespace fieldor {
namespace {

constexpr double kOnLine = 1e-6;                      // metres: such a corner lies on the cut
constexpr double kNoArea = 0.005, kNoWidth = 0.0005;  // so little is no part of its own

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

}  // namespace

PlotDivision::PlotDivision(std::span<const Punkt> boundary, Angle cuts)
    : fOrigin{boundary.front().X, boundary.front().Y}, fCos(std::cos(cuts.Radians())), fSin(std::sin(cuts.Radians())) {
    for (size_t i = 0; i < boundary.size(); ++i) {
        const Punkt &corner = boundary[i], &next = boundary[(i + 1) % boundary.size()];
        if (corner.X == next.X && corner.Y == next.Y) continue;
        const PointXY local = ToLocal({corner.X, corner.Y});
        fRest.push_back({corner.Nr, local.X, local.Y});
        fNear = std::min(fNear, fRest.back().Y);
        fFar = std::max(fFar, fRest.back().Y);
    }
}

PointXY PlotDivision::ToLocal(PointXY point) const {
    const double dX = point.X - fOrigin.X, dY = point.Y - fOrigin.Y;
    return {dX * fCos + dY * fSin, dY * fCos - dX * fSin};
}

Punkt PlotDivision::LocalToReal(Punkt local) const {
    return {local.Nr, fOrigin.X + local.X * fCos - local.Y * fSin, fOrigin.Y + local.X * fSin + local.Y * fCos};
}

PlotDivision::Part PlotDivision::PartOf(const std::vector<Punkt>& local, double upTo) {
    Part part{{}, PolygonAreaPkt(local), upTo - fNear, {}};
    for (const Punkt& corner : local) part.polygon.push_back(LocalToReal(corner));
    fNear = upTo;
    return part;
}

std::optional<PlotDivision::Part> PlotDivision::TakeRest() {
    if (fRest.empty()) return {};
    return PartOf(std::exchange(fRest, {}), fFar);
}

std::optional<PlotDivision::Part> PlotDivision::CutWidth(double width, const QString& a, const QString& b) {
    if (!(width > 0) || width > WidthLeft() + kNoWidth) return {};
    return width >= WidthLeft() - kNoWidth ? TakeRest() : CutAt(fNear + width, a, b);
}

std::optional<PlotDivision::Part> PlotDivision::CutArea(double area, const QString& a, const QString& b) {
    if (!(area > 0) || area > AreaLeft() + kNoArea) return {};
    return area >= AreaLeft() - kNoArea ? TakeRest() : CutAt(FindCutForArea(area), a, b);
}

// The sum of x·dy along the boundary as far as it lies before the line; the line itself adds nothing.
double PlotDivision::AreaBelow(double y) const {
    double area = 0;
    for (size_t i = 0; i < fRest.size(); ++i) {
        const Punkt &from = fRest[i], &to = fRest[(i + 1) % fRest.size()];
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

std::optional<PlotDivision::Part> PlotDivision::CutAt(double y, const QString& a, const QString& b) {
    std::vector<Punkt> halves[2];  // before the cut, and beyond it
    Punkt ends[2];                 // where the boundary comes back across it, and where it leaves
    int crossings = 0;
    for (size_t i = 0; i < fRest.size(); ++i) {
        const size_t next = (i + 1) % fRest.size();
        const Punkt &from = fRest[i], &to = fRest[next];
        const bool here = IsBeyond(fRest, i, y), there = IsBeyond(fRest, next, y);
        halves[here].push_back(from);
        if (here == there) continue;
        ++crossings;
        const Punkt& end = ends[there] = IsOn(from, y) ? from
                                         : IsOn(to, y) ? to
                                                       : Punkt{there ? b : a, XAt(from, to, y), y};
        if (!IsOn(from, y)) halves[here].push_back(end);
        if (!IsOn(to, y)) halves[there].push_back(end);
    }
    if (crossings != 2) return {};
    Part part = PartOf(halves[0], y);
    part.cut = {LocalToReal(ends[0]), LocalToReal(ends[1])};
    fRest = std::move(halves[1]);
    return part;
}

}  // namespace fieldor
