/*
 * Computes a new point from known ones by distances, angles, directions or a mix of them, with an
 * error estimated from the geometry of the figure. The methods check their input first, then
 * reduce lengths and convert angles by the setup, and only then solve the triangle. Those that end
 * with distances to two known points share AtDistances, where the order of the points decides on
 * which side of the base the result lies. CombinedIntersection starts from such a point and
 * corrects it by least squares.
 */
#include "APPS/Fieldor/measurements/Intersections.h"

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/geometry/Reductions.h"

namespace fieldor {
namespace {

constexpr double kPi = std::numbers::pi;

std::unexpected<QString> TooLittle() { return std::unexpected(QStringLiteral("Za mało danych")); }
std::unexpected<QString> SamePlace() { return std::unexpected(QStringLiteral("Punkty osnowy pokrywają się")); }
std::unexpected<QString> Unsolvable() { return std::unexpected(QStringLiteral("Zadanie nierozwiązywalne")); }

double Distance(const PointXY& a, const PointXY& b) { return DistXY(a.X, a.Y, b.X, b.Y); }

// The error of a direction where the centring doesn't count.
double LongSightError(const TSetup& setup) { return DirectionErrorAt(setup, 10000).Radians(); }

// At these distances, to the right of the way from the left point to the right one.
std::optional<PointXY> AtDistances(const PointXY& left, double toLeft, const PointXY& right, double toRight) {
    return CircleCircleXY(right.X, right.Y, toRight, left.X, left.Y, toLeft);
}

// Of a point with these angles at the ends of the base.
double TriangleError(const TSetup& setup, double base, double angle1, double angle2) {
    const double third = std::sin(angle1 + angle2);
    // A side is base * sine / third, and the error of its sight acts across it, enlarged by 1 /
    // third where the sights cross. With 50 gon at both ends third and the root are 1, which
    // leaves base * direction error.
    return base * LongSightError(setup) * std::hypot(std::sin(angle1), std::sin(angle2)) / (third * third);
}

}  // namespace

NewPointResult LinearIntersection(const TSetup& setup, const BasePoints& base, double toLeft, double toRight) {
    if (!base.left || !base.right || toLeft <= 0 || toRight <= 0) return TooLittle();
    const PointXY &left = *base.left, &right = *base.right;
    if (Distance(left, right) <= 0) return SamePlace();
    const double dL = GroundToGridDist(setup, toLeft, left.X, left.Y);
    const double dR = GroundToGridDist(setup, toRight, left.X, left.Y);
    const auto point = AtDistances(left, dL, right, dR);
    if (!point) return Unsolvable();
    // On the base line itself two distances say nothing of how far beside it the point lies.
    const double crossing = std::abs(std::sin(AngleXY(point->X, point->Y, left.X, left.Y, right.X, right.Y).Radians()));
    if (crossing < 1e-6) return NewPoint{*point, {}};
    return NewPoint{*point, std::hypot(DistanceErrorAt(setup, dL), DistanceErrorAt(setup, dR)) / crossing};
}

std::optional<PointXY> CrossSights(const PointXY& left, const PointXY& right, Angle atLeft, Angle atRight) {
    const double a = atLeft.Radians(), b = atRight.Radians();
    // Sights that run apart or along the base don't meet; lines through them would, behind the instrument.
    constexpr double kMeasurable = 1e-7;
    const double third = std::sin(a + b);
    // By the law of sines both quotients are a side over the base, negative if the lines meet
    // behind an instrument. Two angles above a half circle turn all three signs, so the quotients
    // stay positive and the point falls on the other side of the base. The test of third comes
    // first because it is the divisor.
    if (std::abs(third) < kMeasurable || std::sin(a) / third < kMeasurable || std::sin(b) / third < kMeasurable)
        return {};
    const double dX = right.X - left.X, dY = right.Y - left.Y, share = std::sin(b) / third;
    // Turns the base by the angle at the left point and scales it. From (0, 0) to (0, 100) with 50
    // gon at both ends share is 0.7071 and the point is (50, 50).
    return PointXY{left.X + share * (dX * std::cos(a) + dY * std::sin(a)),
                   left.Y + share * (dY * std::cos(a) - dX * std::sin(a))};
}

NewPointResult AngularIntersection(const TSetup& setup, const BasePoints& base, std::optional<double> atLeft,
                                   std::optional<double> atRight) {
    if (!base.left || !base.right || !atLeft || !atRight) return TooLittle();
    const PointXY &left = *base.left, &right = *base.right;
    const double length = Distance(left, right);
    if (*atLeft == 0 || *atRight == 0) return Unsolvable();
    if (length <= 0) return SamePlace();
    const Angle a = AngleToRad(setup, *atLeft), b = AngleToRad(setup, *atRight);
    const auto point = CrossSights(left, right, a, b);
    if (!point) return Unsolvable();
    return NewPoint{*point, TriangleError(setup, length, a.Radians(), b.Radians())};
}

NewPointResult SideIntersection(const TSetup& setup, const BasePoints& base, double angle, double distance,
                                bool toRight) {
    if (!base.left || !base.right || angle == 0 || distance == 0) return TooLittle();
    const double length = Distance(*base.left, *base.right);
    if (length <= 0) return SamePlace();
    if (angle >= 200) return std::unexpected(QStringLiteral("Kąt większy od 200"));
    const double atPoint = AngleToRad(setup, angle).Radians();
    const double side = GroundToGridDist(setup, distance, base.left->X, base.left->Y);
    // Law of sines: the base lies opposite the angle at the new point, the measured side opposite
    // the angle at the other known point. Above 1 the side is too long for the angle, and asin
    // would give no number.
    const double sine = std::sin(atPoint) * side / length;
    if (std::sin(atPoint) <= 0 || distance < 0 || sine > 1) return Unsolvable();
    // asin gives the acute angle, which leaves the larger third angle and so the longer of the two
    // possible sides.
    const double opposite = std::asin(sine), third = kPi - opposite - atPoint;
    if (third <= 0) return Unsolvable();
    const double other = std::sin(third) * length / std::sin(atPoint);
    const auto point = AtDistances(*base.left, toRight ? other : side, *base.right, toRight ? side : other);
    if (!point) return Unsolvable();
    NewPoint found{*point, TriangleError(setup, length, opposite, third)};
    // The same sight passes the circle around the other known point twice.
    const double nearer = 2 * side * std::cos(atPoint) - other;
    if (nearer > kBlunder && other - nearer > kBlunder)
        found.other = AtDistances(*base.left, toRight ? nearer : side, *base.right, toRight ? side : nearer);
    return found;
}

NewPointResult ResectedPoint(const TSetup& setup, const std::array<std::optional<PointXY>, 3>& points,
                             const std::array<std::optional<double>, 3>& directions) {
    if (!points[0] || !points[1] || !points[2] || !directions[1] || !directions[2]) return TooLittle();
    const std::array known{*points[0], *points[1], *points[2]};
    const double d12 = Distance(known[0], known[1]), d23 = Distance(known[1], known[2]);
    if (d12 <= 0 || d23 <= 0 || Distance(known[0], known[2]) <= 0) return SamePlace();
    std::array<Angle, 3> read;
    // Only the first direction may be missing; it then counts as 0, as if the circle had been set
    // to zero on that point.
    for (int i = 0; i < 3; ++i) read[i] = AngleToRad(setup, directions[i].value_or(0));
    // The sine of half the difference vanishes for equal directions, also across a full circle,
    // but not for opposite ones, which are allowed.
    for (int i = 0; i < 3; ++i)
        if (std::abs(std::sin((read[i] - read[(i + 1) % 3]).Radians() / 2)) < 1e-9)
            return std::unexpected(QStringLiteral("Kierunki na punkty wcięcia pokrywają się"));
    const auto sight = [&](int i) { return Sight{known[i].X, known[i].Y, read[i]}; };
    const auto point = Resection({sight(0), sight(1), sight(2)});
    if (!point) return Unsolvable();

    // Both angles are uncertain; each moves the point along the circle of the other one.
    const double d1 = Distance(*point, known[0]), d2 = Distance(*point, known[1]), d3 = Distance(*point, known[2]);
    const double angle1 = (read[1] - read[0]).Radians(), angle2 = (read[2] - read[1]).Radians();
    // Goes to 0 as the new point nears the circle through the three known ones, and the error
    // grows without limit. With all distances 100 and both angles 100 gon it is 200, and the error
    // is 100 times that of a direction.
    const double crossing =
        std::abs(std::sin(angle1) * (d3 - d2 * std::cos(angle2)) + std::sin(angle2) * (d1 - d2 * std::cos(angle1)));
    return NewPoint{*point, LongSightError(setup) * std::hypot(d12 * d3, d23 * d1) / crossing};
}

Angle AngleBetween(const TSetup& setup, const CombinedSights& sights) {
    // A sight to the right point may pass the zero of the circle: 390 gon left and 20 gon right
    // are 30 gon apart.
    return FullCircle(AngleToRad(setup, sights.rightDirection.value_or(0)) -
                      AngleToRad(setup, sights.leftDirection.value_or(0)));
}

std::expected<CombinedPoint, QString> CombinedIntersection(const TSetup& setup, const BasePoints& base,
                                                           const CombinedSights& sights) {
    if (!base.left || !base.right || sights.toLeft <= 0 || sights.toRight <= 0 || !sights.rightDirection)
        return TooLittle();
    if (sights.distanceError <= 0 || sights.angleError <= 0)
        return std::unexpected(QStringLiteral("Wartości blędów muszą być > 0"));
    const PointXY &left = *base.left, &right = *base.right;
    const double length = Distance(left, right);
    if (length <= 0) return SamePlace();
    const double dL = GroundToGridDist(setup, sights.toLeft, left.X, left.Y);
    const double dR = GroundToGridDist(setup, sights.toRight, left.X, left.Y);
    const Angle between = AngleBetween(setup, sights);

    // Beyond a half circle the new point lies on the other side of the base, which swapping the
    // two circles gives.
    auto near = between.Radians() <= kPi ? AtDistances(left, dL, right, dR) : AtDistances(right, dR, left, dL);
    if (!near) {  // too short by the errors of measurement: on the base, the gap shared
        // With a base of 100 and distances of 59.98 and 39.98 the gap is 0.04, and the point is
        // put 40 from the right end and 60 from the left. A negative gap means that one circle
        // lies inside the other.
        const double gap = length - dL - dR;
        if (gap < 0) return Unsolvable();
        const double part = (dR + gap / 2) / length;
        near = PointXY{right.X + (left.X - right.X) * part, right.Y + (left.Y - right.Y) * part};
    }
    const Punkt at{{}, near->X, near->Y}, p1{{}, left.X, left.Y}, p2{{}, right.X, right.Y};
    const auto c1 = DirCoeffPkt(at, p1), c2 = DirCoeffPkt(at, p2);
    if (!c1 || !c2) return Unsolvable();
    const double md = sights.distanceError, mk = AngleToRad(setup, sights.angleError).Radians();
    const double w1 = AzimuthPkt(p1, at).Radians(), w2 = AzimuthPkt(p2, at).Radians();
    // Each row is divided by its standard error, so metres and radians can stand in one system and
    // the more exact measurement weighs more. The remainder keeps the angle's misclosure small
    // across zero: 399.999 gon measured against 0.001 computed is -0.002, not almost a full
    // circle.
    const PointEquation equations[] = {{std::cos(w1) / md, std::sin(w1) / md, (dL - DistPkt(p1, at)) / md},
                                       {std::cos(w2) / md, std::sin(w2) / md, (dR - DistPkt(p2, at)) / md},
                                       {(c2->b - c1->b) / mk, (c1->a - c2->a) / mk,
                                        std::remainder((between - AnglePkt(at, p1, p2)).Radians(), 2 * kPi) / mk}};
    const auto correction = LeastSquares(equations);
    if (!correction) return Unsolvable();
    return CombinedPoint{{near->X + correction->dX, near->Y + correction->dY}, correction->mx, correction->my};
}

}  // namespace fieldor
