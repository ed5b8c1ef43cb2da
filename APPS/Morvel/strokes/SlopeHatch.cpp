#include <algorithm>
#include <cmath>
#include <numbers>

#include "APPS/Morvel/strokes/Hatches.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/PolylineFinder.h"
#include "COMMON/CAD/geometry/Segments.h"

namespace morvel {
namespace {

using namespace cad;
using std::numbers::pi;

constexpr double kNear = 0.01;

double SpacingFactor(int mode) {
    constexpr double kFactors[] = {1, 0.85, 1.0 / 3, 1.0 / 3, 0.5 / std::numbers::sqrt3};
    return mode >= 0 && mode < int(std::size(kFactors)) ? kFactors[mode] : 1;
}

// Lays the strokes along the crest, and lets each end where it looks best on the toe.
class Slope {
public:
    Slope(Vertices crest, Vertices toe) : fCrest(crest.begin(), crest.end()), fToe(toe.begin(), toe.end()) {
        const auto same = [](const auto& a, const auto& b) { return a.DistanceHorizontal(b) < kZeroLength; };
        fCrest.erase(std::unique(fCrest.begin(), fCrest.end(), same), fCrest.end());
        fLength = PolylineLength(fCrest);
        fToeSide = FindToeSide();
        if (fToeSide != Side::Any && !PolylinesRunAlike(fCrest, fToe)) std::ranges::reverse(fToe);
        fOnToe.emplace(fToe);
    }

    Strokes Hatch(double spacing, int mode) {
        double carry = 0;
        for (std::size_t i = 0; i + 1 < fCrest.size(); ++i) carry = HatchSegment(i, carry, spacing, mode);
        TakeNormalEnds();
        for (TCadVector3D& stroke : fStrokes) SnapToCorner(stroke);
        return fStrokes;
    }

private:
    double Direction(std::size_t segment) const { return fCrest[segment].AzimuthTo(fCrest[segment + 1]); }

    // Where the toe crosses the normal of a crest that runs in this direction.
    std::optional<TCadPoint3D> ToeAcross(const TCadPoint3D& from, double direction, Side side) const {
        const double normal = direction + (side == Side::Right ? -pi / 2 : pi / 2);
        const auto hit = NearestLineIntersection(Edges(fToe, false), from, normal, side != Side::Any);
        return hit && hit->DistanceHorizontal(from) < 100 * fLength ? hit : std::nullopt;
    }

    Side FindToeSide() const {
        int votesForLeft = 0;
        for (int k = 1; k <= 9; ++k) {
            const PolylinePoint at = PointAtChainage(fCrest, k * fLength / 10);
            if (at.Index < 1) continue;
            if (const auto hit = ToeAcross(at.Point, Direction(at.Index - 1), Side::Any))
                votesForLeft += StationOffset(*hit, fCrest[at.Index - 1], fCrest[at.Index]).Offset >= 0 ? 1 : -1;
        }
        return votesForLeft >= 3 ? Side::Left : votesForLeft <= -3 ? Side::Right : Side::Any;
    }

    // Only those parts of the toe count that face the crest.
    std::optional<TCadPoint3D> NearestOnToe(const TCadPoint3D& point) const {
        const Side crestSide = fToeSide == Side::Any ? Side::Any : fToeSide == Side::Left ? Side::Right : Side::Left;
        const PolylinePoint nearest = fOnToe->Nearest(point, crestSide);
        return nearest.Index < 0 ? std::nullopt : std::optional(nearest.Point);
    }

    double AutomaticSpacing(const TCadPoint3D& a, const TCadPoint3D& b, int mode) const {
        const double length = a.DistanceHorizontal(b);
        double widths = 0;
        int count = 0;
        for (double station = 0; station < length - kNear; station += length / 10) {
            const TCadPoint3D sample = PointAtDistance(a, b, station);
            if (const auto foot = NearestOnToe(sample)) {
                widths += sample.DistanceHorizontal(*foot);
                ++count;
            }
        }
        const double spacing = count ? SpacingFactor(mode) * widths / count : 0;
        return spacing < kNear ? 5 : spacing;
    }

    // Gives the station of the first stroke on the next segment.
    double HatchSegment(std::size_t i, double station, double givenSpacing, int mode) {
        const TCadPoint3D &a = fCrest[i], &b = fCrest[i + 1];
        const double length = a.DistanceHorizontal(b), rest = length - station;
        double spacing = givenSpacing > 0 ? std::max(givenSpacing, kNear) : AutomaticSpacing(a, b, mode);
        if (mode != kSlopeStrokes && rest / 2 > spacing)
            spacing = rest / (2 * std::ceil(std::trunc(rest / spacing) / 2));
        for (; station < length - kNear; station += spacing) {
            const bool onCorner = mode == kSlopeStrokes && station == 0 && i > 0;
            AddStroke(PointAtDistance(a, b, station),
                      onCorner ? MeanAngle(std::array{Direction(i - 1), Direction(i)}) : Direction(i));
        }
        return std::abs(station - length) < kNear ? 0 : station - length;
    }

    void AddStroke(const TCadPoint3D& start, double direction) {
        const auto end = NearestOnToe(start);
        if (!end || start.Distance3D(*end) <= 0.005) return;
        fStrokes.push_back({start, *end});
        fNormalEnds.push_back(ToeAcross(start, direction, fToeSide));
    }

    BoxTree ReachOfStrokes() const {
        std::vector<Box> boxes;
        for (std::size_t i = 0; i < fStrokes.size(); ++i) {
            const auto& [start, end] = fStrokes[i];
            const auto [low, high] = GetBox(start, end, fNormalEnds[i].value_or(end));
            boxes.push_back(Box::Around(low, high, kSamePointTolerance));
        }
        return BoxTree(std::move(boxes));
    }

    static std::pair<TCadPoint3D, TCadPoint3D> GetBox(const TCadPoint3D& a, const TCadPoint3D& b,
                                                      const TCadPoint3D& c) {
        return {{std::min({a.X, b.X, c.X}), std::min({a.Y, b.Y, c.Y})},
                {std::max({a.X, b.X, c.X}), std::max({a.Y, b.Y, c.Y})}};
    }

    // A stroke stands square to the crest unless it would then cross another. One that turns may make room for others.
    void TakeNormalEnds() {
        const BoxTree reach = ReachOfStrokes();
        for (bool changed = true; std::exchange(changed, false);)
            for (int i = 0; i < int(fStrokes.size()); ++i) {
                if (!fNormalEnds[i]) continue;
                const TCadPoint3D start = fStrokes[i].P1, end = *fNormalEnds[i];
                const auto crosses = [&](int k) {
                    return k != i &&
                           IntersectLines(start, end, fStrokes[k].P1, fStrokes[k].P2).Code == CrossingCode::OnBoth;
                };
                if (reach.AnyOf(Box::Around(start, end), crosses)) continue;
                fStrokes[i].P2 = end;
                fNormalEnds[i].reset();
                changed = true;
            }
    }

    void SnapToCorner(TCadVector3D& stroke) const {
        const int v = NearestVertexIndex(fToe, stroke.P2) - 1;
        if (v < 0 || stroke.P2.DistanceHorizontal(fToe[v]) >= stroke.P1.DistanceHorizontal(stroke.P2) / 10) return;
        const bool isEnd = v == 0 || v + 1 == int(fToe.size());
        if (isEnd || std::abs(SweepAngleCCW(fToe[v], fToe[v - 1], fToe[v + 1]) - pi) > pi / 12) stroke.P2 = fToe[v];
    }

    TCadPoint3DArray fCrest, fToe;
    std::optional<PolylineFinder> fOnToe;
    double fLength = 0;
    Side fToeSide = Side::Any;  // seen along the crest
    Strokes fStrokes;
    std::vector<std::optional<TCadPoint3D>> fNormalEnds;  // that the strokes have not taken yet
};

TCadVector3D Shortened(const TCadVector3D& stroke, double fraction) {
    const auto& [a, b] = stroke;
    return {a, {std::lerp(a.X, b.X, fraction), std::lerp(a.Y, b.Y, fraction), std::lerp(a.Z, b.Z, fraction)}};
}

// What the mining patterns make of the third, fourth and fifth of eight strokes. `s` begins with the third.
Strokes MiningSign(std::span<const TCadVector3D> s, int mode) {
    if (mode == kDumpStrokes) {
        if (s.size() < 4) return {};
        const TCadPoint3D middle = MidPoint(s[1].P1, s[1].P2);
        return {{s[0].P1, middle}, {middle, s[1].P2}, {s[2].P1, middle}};
    }
    Strokes sign(s.begin(), s.begin() + std::min<std::size_t>(3, s.size()));
    if (mode == kOverburdenStrokes) {
        if (sign.size() > 1) sign[1] = Shortened(sign[1], 1.0 / 3);
        return sign;
    }
    if (sign.size() < 2) return {};
    sign.erase(sign.begin() + 1);
    for (TCadVector3D& stroke : sign) stroke.P2 = s[1].P2;
    return sign;
}

Strokes InPattern(Strokes strokes, int mode) {
    if (mode == kSlopeStrokes)
        for (std::size_t i = 1; i < strokes.size(); i += 2) strokes[i] = Shortened(strokes[i], 0.5);
    if (mode < kOverburdenStrokes || mode > kDumpStrokes) return strokes;
    Strokes signs;
    for (std::size_t i = 2; i < strokes.size(); i += 8)
        std::ranges::copy(MiningSign(std::span(strokes).subspan(i), mode), std::back_inserter(signs));
    return signs;
}

}  // namespace

Strokes ComputeSlopeHatchLines(Vertices crest, Vertices toe, double spacing, int mode) {
    if (crest.size() < 2 || toe.size() < 2) return {};
    return InPattern(Slope(crest, toe).Hatch(spacing, mode), mode);
}

}  // namespace morvel
