#include "COMMON/CAD/model/PolyarcOffset.h"

#include <algorithm>
#include <cmath>

#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/OffsetPolyline.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/CAD/model/Entity.h"

namespace cad {
namespace {

using Segment = PolyarcSegment;

std::optional<Segment> Parallel(const Segment& segment, double distance) {
    if (!segment.Curve) {
        const double length = segment.A.DistanceHorizontal(segment.B);
        const TCadPoint3D right{(segment.B.Y - segment.A.Y) / length * distance,
                                (segment.A.X - segment.B.X) / length * distance};
        return Segment{TCadPoint3D(segment.A).Add(right), TCadPoint3D(segment.B).Add(right)};
    }
    Arc arc = *segment.Curve;
    arc.Radius += arc.Sweep > 0 ? distance : -distance;
    if (arc.Radius < kZeroLength) return {};
    return Segment{arc.At(arc.Start), arc.At(arc.Start + arc.Sweep), arc};
}

std::optional<TCadPoint3D> Joint(const Segment& before, const Segment& after, const TCadPoint3D& corner) {
    if (SameXY(before.B.X, before.B.Y, after.A.X, after.A.Y)) return before.B;
    const TCadPoint3DArray crossings = ProlongedCrossings(before, after);
    if (crossings.empty()) return {};
    return *std::ranges::min_element(crossings, {}, [&](const auto& p) { return p.DistanceHorizontal(corner); });
}

// The bulge between the new ends; none if the segment is used up and would run backwards.
std::optional<double> BulgeBetween(const Segment& segment, const TCadPoint3D& a, const TCadPoint3D& b) {
    if (!segment.Curve) {
        const double along = (b.X - a.X) * (segment.B.X - segment.A.X) + (b.Y - a.Y) * (segment.B.Y - segment.A.Y);
        return along > 0 ? std::optional(0.0) : std::nullopt;
    }
    const Arc& arc = *segment.Curve;
    const auto turn = [&](const TCadPoint3D& from, const TCadPoint3D& to) {
        return NormalizeAngleAroundZero(arc.Center.AzimuthTo(to) - arc.Center.AzimuthTo(from));
    };
    const double sweep = arc.Sweep - turn(segment.A, a) + turn(segment.B, b);
    if (sweep * arc.Sweep <= 0 || std::abs(sweep) >= 2 * std::numbers::pi) return {};
    return std::tan(sweep / 4);
}

TCadPoint3DArray Chords(const std::vector<BulgeVertex>& line, bool isClosed) {
    TCadPoint3DArray points;
    for (const BulgeVertex& vertex : line) points.push_back(vertex.Point);
    return PolyarcToPolyline(
        points, isClosed, [&](int i) { return line[i].Bulge; }, kChordDeviation);
}

}  // namespace

std::optional<std::vector<BulgeVertex>> OffsetPolyarc(const std::vector<BulgeVertex>& line, bool isClosed,
                                                      double distance) {
    const std::vector<Segment> original = SegmentsOf(line, isClosed);
    std::vector<Segment> parallels;
    for (const Segment& segment : original) {
        const auto parallel = Parallel(segment, distance);
        if (!parallel) return {};
        parallels.push_back(*parallel);
    }
    if (parallels.empty()) return {};

    std::vector<BulgeVertex> result;
    for (std::size_t i = 0; i < parallels.size(); ++i) {
        const bool isFirst = i == 0 && !isClosed;
        const Segment& before = parallels[(i + parallels.size() - 1) % parallels.size()];
        auto start = isFirst ? parallels[0].A : Joint(before, parallels[i], original[i].A);
        if (!start) return {};
        start->Z = original[i].A.Z;
        result.push_back({*start});
    }
    if (!isClosed) result.push_back({{parallels.back().B.X, parallels.back().B.Y, original.back().B.Z}});
    for (std::size_t i = 0; i < parallels.size(); ++i) {
        const auto bulge = BulgeBetween(parallels[i], result[i].Point, result[(i + 1) % result.size()].Point);
        if (!bulge) return {};
        result[i].Bulge = *bulge;
    }
    const double least = std::abs(distance) - 2 * kChordDeviation - kSamePointTolerance;
    if (!KeepsDistance(Chords(result, isClosed), Chords(line, isClosed), isClosed, least)) return {};
    return result;
}

}  // namespace cad
