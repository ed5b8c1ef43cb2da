#include "APPS/Fieldor/core/geometry/EnclosedArea.h"

#include <QRectF>
#include <algorithm>
#include <cmath>

#include "APPS/Fieldor/core/geometry/Reductions.h"

namespace fieldor {
namespace {

using Loop = std::vector<PointXY>;

Loop CornersOf(std::span<const Punkt> ring) {
    Loop corners;
    for (const Punkt& p : ring) corners.push_back({p.X, p.Y});
    return corners;
}

// Where the loop crosses a line from south to north.
std::vector<double> CrossingsAt(double Y, const Loop& loop) {
    std::vector<double> crossings;
    for (size_t i = 0; i < loop.size(); ++i) {
        const PointXY &from = loop[i], &to = loop[(i + 1) % loop.size()];
        if ((from.Y > Y) != (to.Y > Y)) crossings.push_back(std::lerp(from.X, to.X, (Y - from.Y) / (to.Y - from.Y)));
    }
    std::ranges::sort(crossings);
    return crossings;
}

bool Encloses(const Loop& loop, const PointXY& point) {
    return std::ranges::count_if(CrossingsAt(point.Y, loop), [&](double X) { return X > point.X; }) % 2 == 1;
}

// Off the corners and sides, which other loops may share.
PointXY PointIn(const Loop& loop) {
    std::vector<double> corners;
    for (const PointXY& p : loop) corners.push_back(p.Y);
    std::ranges::sort(corners);
    double Y = 0, widest = 0;
    for (size_t i = 1; i < corners.size(); ++i)
        if (const double gap = corners[i] - corners[i - 1]; gap > widest) widest = gap, Y = corners[i] - gap / 2;
    const std::vector<double> crossings = CrossingsAt(Y, loop);
    return {(crossings[0] + crossings[1]) / 2, Y};
}

}  // namespace

bool Encloses(std::span<const Punkt> ring, const PointXY& point) { return Encloses(CornersOf(ring), point); }

double EnclosedArea(std::span<const PointXY> ring) {
    constexpr double kNothing = 0.001;  // square metres: a line there and back, but for rounding
    const std::vector<Loop> loops = LoopsOf(ring);
    const auto sizeOf = [](const Loop& loop) { return std::abs(PolygonAreaXY(loop)); };
    double area = 0;
    for (const Loop& loop : loops) {
        const double size = sizeOf(loop);
        if (size < kNothing) continue;
        const auto around = std::ranges::count_if(loops, [&, inside = PointIn(loop)](const Loop& other) {
            return sizeOf(other) > size && Encloses(other, inside);
        });
        area += around % 2 == 0 ? size : -size;
    }
    return area;
}

double EnclosedArea(std::span<const Punkt> ring) { return EnclosedArea(CornersOf(ring)); }

double BoundaryArea(const TSetup& setup, std::span<const Punkt> ring) {
    std::vector<Punkt> printed(ring.begin(), ring.end());
    RoundVertices(printed, setup.ndig);
    const PointXY middle = MeanVertexPkt(printed);
    return GridToGroundArea(setup, EnclosedArea(printed), middle.X, middle.Y);
}

std::vector<std::pair<size_t, size_t>> FindOverlaps(std::span<const std::vector<Punkt>> rings) {
    std::vector<Loop> loops;
    std::vector<PointXY> inside;
    std::vector<QRectF> boxes;  // most lie far apart
    for (const std::vector<Punkt>& ring : rings) {
        const Loop& loop = loops.emplace_back(CornersOf(ring));
        inside.push_back(PointIn(loop));
        const auto [south, north] = std::ranges::minmax(loop, {}, &PointXY::X);
        const auto [west, east] = std::ranges::minmax(loop, {}, &PointXY::Y);
        boxes.emplace_back(QPointF(south.X, west.Y), QPointF(north.X, east.Y));
    }
    const auto liesOn = [&](size_t ring, size_t other) {
        return boxes[other].contains(inside[ring].X, inside[ring].Y) && Encloses(loops[other], inside[ring]);
    };
    std::vector<std::pair<size_t, size_t>> overlaps;
    for (size_t i = 0; i < loops.size(); ++i)
        for (size_t later = i + 1; later < loops.size(); ++later)
            if (liesOn(i, later) || liesOn(later, i)) overlaps.emplace_back(i, later);
    return overlaps;
}

}  // namespace fieldor
