#include <algorithm>
#include <cmath>
#include <numbers>

#include "APPS/Morvel/strokes/Hatches.h"
#include "COMMON/CAD/geometry/CenterLine.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/geometry/PolylineFinder.h"
#include "COMMON/CAD/geometry/Segments.h"

namespace morvel {
namespace {

using namespace cad;
using std::numbers::pi;

constexpr double kRounding = 1e-7;

// A piece of track seen from the place where its line meets the other's.
struct Arm {
    TCadPoint3D apex, near, far;

    Arm(const TCadPoint3D& apex, const TCadPoint3D& a, const TCadPoint3D& b) : apex(apex), near(a), far(b) {
        if (apex.DistanceHorizontal(near) > apex.DistanceHorizontal(far) + kRounding) std::swap(near, far);
    }
    std::optional<TCadPoint3D> At(double distance) const {
        if (distance < StationOffset(near, apex, far).Station - kRounding ||
            distance > apex.DistanceHorizontal(far) + kRounding)
            return {};
        const TCadPoint3D point = PointAtDistance(apex, far, distance);
        return TCadPoint3D{point.X, point.Y};
    }
};

std::optional<TCadVector3D> FoulingMark(const TCadVector3D& p, const TCadVector3D& q, double distance) {
    const LineCrossing crossing = IntersectLines(p.P1, p.P2, q.P1, q.P2);
    if (crossing.Code == CrossingCode::Parallel) return {};
    const Arm one(crossing.Point, p.P1, p.P2), other(crossing.Point, q.P1, q.P2);
    const double angle = std::abs(NormalizeAngleAroundZero(SweepAngleCCW(crossing.Point, one.far, other.far)));
    if (angle == 0 || angle > pi / 3 + kRounding) return {};
    const double fromApex = distance / (2 * std::sin(angle / 2));
    const auto a = one.At(fromApex), b = other.At(fromApex);
    if (!a || !b) return {};
    return TCadVector3D{*a, *b};
}

// Walks the centre line in short steps, and draws a chevron as soon as one is due and fits.
class DitchWalk {
public:
    DitchWalk(Vertices left, Vertices right, double coefficient)
        : fLeft(left), fRight(right), fOnLeft(left), fOnRight(right), fCoefficient(coefficient) {}

    Strokes Along(Vertices centre) {
        double station = 0;
        for (std::size_t i = 0; i + 1 < centre.size(); ++i) {
            const TCadPoint3D &a = centre[i], &b = centre[i + 1];
            const double length = a.DistanceHorizontal(b);
            for (; station < length - 0.01; station += Step()) {
                double direction = a.AzimuthTo(b);
                if (station == 0 && i > 0) direction = MeanAngle(std::array{centre[i - 1].AzimuthTo(a), direction});
                Sample(PointAtDistance(a, b, station), direction);
            }
            station = std::abs(station - length) < 0.2 * Step() ? 0 : std::max(0.0, station - length);
        }
        return fChevrons;
    }

private:
    struct BankPoint {
        TCadPoint3D point;
        bool isLeft;
    };

    bool FollowsWidth() const { return fCoefficient > 0; }
    double Spacing() const { return FollowsWidth() ? fCoefficient * fWidth : -fCoefficient; }
    double Step() const {
        const double step = FollowsWidth() ? fWidth / 5 : Spacing() / 8;
        return step < 0.01 ? 0.1 : step;
    }

    void Sample(const TCadPoint3D& tip, double direction) {
        const double width =
            tip.DistanceHorizontal(fOnLeft.Nearest(tip).Point) + tip.DistanceHorizontal(fOnRight.Nearest(tip).Point);
        fWidth = (fSamples * fWidth + width) / (fSamples + 1);
        if (fSamples++ == 0 && FollowsWidth()) fTravelled = Spacing() / 2;
        if (fTravelled >= Spacing() - kRounding && AddChevron(tip, direction)) {
            fTravelled = 0;
            fSamples = 1;
        }
        fTravelled += Step();
    }

    std::optional<BankPoint> BankAhead(const TCadPoint3D& from, double direction) const {
        std::optional<BankPoint> nearest;
        double limit = 2 * fWidth;
        for (const bool isLeft : {true, false}) {
            const auto hit = NearestLineIntersection(Edges(isLeft ? fLeft : fRight, false), from, direction, true);
            if (!hit || hit->DistanceHorizontal(from) >= limit) continue;
            limit = hit->DistanceHorizontal(from);
            nearest = {*hit, isLeft};
        }
        return nearest;
    }

    bool AddChevron(const TCadPoint3D& tip, double direction) {
        const auto one = BankAhead(tip, direction + pi / 4), other = BankAhead(tip, direction - pi / 4);
        if (!one || !other || one->isLeft == other->isLeft || fWidth <= 0.1) return false;
        fChevrons.insert(fChevrons.end(), {{one->point, tip}, {other->point, tip}});
        return true;
    }

    const Vertices fLeft, fRight;
    const PolylineFinder fOnLeft, fOnRight;
    const double fCoefficient;
    double fWidth = 0;      // the mean since the last chevron
    int fSamples = 0;       // in that mean
    double fTravelled = 0;  // since the last chevron
    Strokes fChevrons;
};

bool IsRing(Vertices line) {
    return line.front().DistanceHorizontal(line.back()) < kSamePointTolerance && TPointListTools::Area(line) != 0;
}

// The line before and after its nearest place to the point.
std::array<TCadPoint3DArray, 2> CutNear(Vertices line, const TCadPoint3D& point) {
    const PolylinePoint cut = NearestPointOnPolyline(line, point);
    TCadPoint3DArray before(line.begin(), line.begin() + cut.Index), after(line.begin() + cut.Index, line.end());
    before.push_back(cut.Point);
    after.insert(after.begin(), cut.Point);
    return {before, after};
}

// A ring that runs the given way round, as the part from near `first` to near `second`, and the rest.
std::array<TCadPoint3DArray, 2> Halves(Vertices ring, bool clockwise, const TCadPoint3D& first,
                                       const TCadPoint3D& second) {
    auto [before, whole] = CutNear(ring, first);
    whole.insert(whole.end(), before.begin() + 1, before.end());
    if ((TPointListTools::Area(whole) > 0) != clockwise) std::ranges::reverse(whole);
    return CutNear(whole, second);
}

// The walk goes upstream, where the left bank is on the right hand.
TCadPoint3DArray UpstreamAxis(Vertices leftBank, Vertices rightBank) {
    TCadPoint3DArray left(leftBank.begin(), leftBank.end());
    if (!IsPolylineRightOf(left, rightBank)) std::ranges::reverse(left);
    return PolylinesCenterLine(left, rightBank);
}

// Closed banks may begin anywhere, so they are matched half by half.
TCadPoint3DArray UpstreamRing(Vertices left, Vertices right) {
    const bool leftIsInner = std::abs(TPointListTools::Area(left)) < std::abs(TPointListTools::Area(right));
    const Vertices inner = leftIsInner ? left : right;
    const double length = PolylineLength(inner), start = inner[0].DistanceHorizontal(inner[1]) / 2;
    const TCadPoint3D first = PointAtChainage(inner, start).Point;
    const TCadPoint3D second = PointAtChainage(inner, start + length / 2).Point;
    const auto one = Halves(left, leftIsInner, first, second), other = Halves(right, leftIsInner, first, second);
    TCadPoint3DArray axis = PolylinesCenterLine(one[0], other[0], {.RunAlike = true});
    for (const TCadPoint3D& point : PolylinesCenterLine(one[1], other[1], {.RunAlike = true}))
        if (axis.empty() || point.DistanceHorizontal(axis.back()) > kZeroLength) axis.push_back(point);
    return axis;
}

}  // namespace

Strokes ComputeFoulingMarks(Vertices first, Vertices second, double distance) {
    Strokes marks;
    const Edges p(first, false), q(second, false);
    for (int i = 0; i < p.Count(); ++i)
        for (int k = 0; k < q.Count(); ++k) {
            if (p.Length(i) < kZeroLength || q.Length(k) < kZeroLength) continue;
            const auto mark = FoulingMark({p.Start(i), p.End(i)}, {q.Start(k), q.End(k)}, distance);
            // One that ends on a vertex is found from both its segments.
            const auto same = [&](const TCadVector3D& other) {
                return mark->EqualsWith(other, true, kSamePointTolerance);
            };
            if (mark && std::ranges::none_of(marks, same)) marks.push_back(*mark);
        }
    return marks;
}

Ditch ComputeDitch(Vertices leftBank, Vertices rightBank, double coefficient) {
    if (leftBank.size() < 2 || rightBank.size() < 2) return {};
    const bool isRound = IsRing(leftBank) && IsRing(rightBank);
    Ditch ditch{isRound ? UpstreamRing(leftBank, rightBank) : UpstreamAxis(leftBank, rightBank)};
    ditch.chevrons = DitchWalk(leftBank, rightBank, coefficient).Along(ditch.centreLine);
    return ditch;
}

}  // namespace morvel
