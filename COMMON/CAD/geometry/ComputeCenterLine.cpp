#include "COMMON/CAD/geometry/CenterLine.h"
#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/geometry/Polylines.h"

#include <algorithm>
#include <cmath>

namespace cad::TPointListTools {
namespace {

// An outline cut open at two edges: what is left are its two long sides.
class Ring {
public:
    explicit Ring(Vertices vertices) : fVertices(vertices), fStations{0} {
        const Edges edges(vertices, true);
        for (int i = 0; i < edges.Count(); ++i) fStations.push_back(fStations.back() + edges.Length(i));
    }
    int Count() const { return int(fVertices.size()); }
    double Length() const { return fStations.back(); }

    // The edge half the way round from the middle of edge i.
    int OppositeEdge(int i) const {
        return EdgeAt(std::fmod((fStations[i] + fStations[i + 1]) / 2 + Length() / 2, Length()));
    }

    // Both sides from cut `i` to cut `j`: the one behind edge i, and the other way round.
    struct Sides {
        double Start, Length, OtherStart, OtherLength;
    };
    Sides Cut(int i, int j) const {
        const double end = fStations[j] + (j < i ? Length() : 0), back = fStations[j + 1] + (j < i ? Length() : 0);
        return {fStations[i + 1], end - fStations[i + 1], fStations[i], fStations[i] + Length() - back};
    }

    // How wide the outline is between the cuts, on the average, and how little that changes: the smaller, the better do
    // the cuts stand at its ends.
    double Width(int i, int j) const {
        constexpr int kSamples = 16;
        const Sides sides = Cut(i, j);
        double sum = 0, squares = 0;
        for (int k = 0; k <= kSamples; ++k) {
            const double share = double(k) / kSamples;
            const double width = PointAt(sides.Start + share * sides.Length)
                                     .DistanceHorizontal(PointAt(sides.OtherStart - share * sides.OtherLength));
            sum += width;
            squares += width * width;
        }
        const double mean = sum / (kSamples + 1);
        return mean + 2 * std::sqrt(std::max(0.0, squares / (kSamples + 1) - mean * mean));
    }

    // Vertices `first` to `last`, forwards (step 1) or backwards (-1); both may be counted beyond the end.
    TCadPoint3DArray Side(int first, int last, int step) const {
        TCadPoint3DArray side{fVertices[first % Count()]};
        for (int i = first % Count(); i != last % Count();) {
            i = (i + step + Count()) % Count();
            side.push_back(fVertices[i]);
        }
        return side;
    }

private:
    int EdgeAt(double station) const {
        const auto next = std::upper_bound(fStations.begin(), fStations.end(), station);
        return std::clamp(int(next - fStations.begin()) - 1, 0, Count() - 1);
    }
    TCadPoint3D PointAt(double station) const {
        station = std::fmod(station + Length(), Length());
        const int edge = EdgeAt(station);
        return PointAtDistance(fVertices[edge], fVertices[(edge + 1) % Count()], station - fStations[edge]);
    }

    Vertices fVertices;
    std::vector<double> fStations;
};

struct Cuts {
    int First, Second;
    double Width;
};

// Moves the cuts along the outline as long as that brings them nearer to its ends.
Cuts Improve(const Ring& ring, Cuts best) {
    const int count = ring.Count();
    const auto improves = [&](int first, int second) {
        const int i = (best.First + first + count) % count, j = (best.Second + second + count) % count;
        const int between = (j - i + count) % count;
        if (between < 2 || between > count - 2) return false;
        const Cuts moved{i, j, ring.Width(i, j)};
        if (moved.Width >= best.Width) return false;
        best = moved;
        return true;
    };
    for (int step = 1; step < count;) {
        const bool improved = improves(step, 0) || improves(-step, 0) || improves(0, step) || improves(0, -step);
        step = improved ? 1 : 2 * step;
    }
    return best;
}

// The centre line between the two sides, its ends just inside the outline; empty unless it is long and lies inside.
TPointList BetweenCuts(const Ring& ring, const Cuts& cuts, Vertices polygon) {
    const TCadPoint3DArray side = ring.Side(cuts.First + 1, cuts.Second, 1);
    const TCadPoint3DArray otherSide = ring.Side(cuts.First, cuts.Second + 1, -1);
    TCadPoint3DArray line = PolylinesCenterLine(side, otherSide, {.RunAlike = true});
    if (line.size() < 2) return {};
    const double length = PolylineLength(line), one = PolylineLength(side), other = PolylineLength(otherSide);
    if (0.9 * length >= (one + other) / 2 || 0.5 * length <= std::abs(one - other)) return {};

    constexpr double kInside = 0.0001;
    line.front() = PointAtDistance(line.front(), line[1], kInside);
    line.back() = PointAtDistance(line.back(), line[line.size() - 2], kInside);
    return IsPolylineInPolygon(polygon, line) ? TPointList(line) : TPointList();
}

}  // namespace

TPointList ComputeCenterLine(Vertices polygon) {
    TPointList outline(polygon);
    if (IsClosed(outline) && outline.Count() > 1) outline.DeletePoint(outline.Count() - 1);
    if (outline.Count() > 4) SimplifyPolyline(outline, true, 0.1);
    if (outline.Count() <= 3) return {};

    const Ring ring(outline);
    std::vector<Cuts> candidates;
    for (int i = 0; i < ring.Count(); ++i) {
        const int j = ring.OppositeEdge(i);
        candidates.push_back({i, j, ring.Width(i, j)});
    }
    std::ranges::sort(candidates, {}, &Cuts::Width);
    constexpr std::size_t kTries = 8;
    candidates.resize(std::min(kTries, candidates.size()));
    for (Cuts& candidate : candidates) candidate = Improve(ring, candidate);
    std::ranges::sort(candidates, {}, &Cuts::Width);
    for (const Cuts& candidate : candidates)
        if (TPointList line = BetweenCuts(ring, candidate, polygon); line.Count() > 0) return line;
    return {};
}

}  // namespace cad::TPointListTools
