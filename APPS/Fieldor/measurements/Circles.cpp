/*
 * Finds points on circles on the map plane, where X runs along azimuth zero and Y to the right of
 * it. Functions that take a setup first turn line fields into a point with an azimuth and ground
 * radii into map lengths, then leave the geometry to LineCircleXY, CommonTangent or an
 * intersection helper. CircleThrough goes the other way and returns a ground radius. Errors are
 * passed on as words for the user.
 */
#include "APPS/Fieldor/measurements/Circles.h"

namespace fieldor {
namespace {

constexpr double kTouching = 1e-6;  // metres: figures that miss each other by less do so only by rounding

std::unexpected<QString> Failed(const char* word) { return std::unexpected(QString::fromUtf8(word)); }

// The circle on the map.
struct Grid {
    double X, Y, R;
    PointXY Centre() const { return {X, Y}; }
};
// Scales the radius to the map at the circle's centre. A negative radius passes, because
// TangentOfBoth chooses sides by the sign.
std::expected<Grid, QString> OnGrid(const TSetup& setup, const Circle& circle) {
    if (!circle.centre) return Failed("Za mało danych");
    if (circle.radius == 0) return Failed("Wprowadź promień okręgu");
    const auto [X, Y] = *circle.centre;
    return Grid{X, Y, GroundToGridDist(setup, circle.radius, X, Y)};
}
// A radius whose sign means nothing.
std::expected<Grid, QString> PlainOnGrid(const TSetup& setup, const Circle& circle) {
    if (circle.centre && circle.radius < 0) return Failed("Wprowadź promień okręgu");
    return OnGrid(setup, circle);
}

}  // namespace

// Splits the way to the centre into a part along the line and a part aside. From (0, 0) at azimuth
// 0 to a centre (10, 3) with R = 5: along 10, aside 3, half chord 4, so (14, 0) and (6, 0).
std::optional<std::array<PointXY, 2>> LineCircleXY(double X0, double Y0, Angle A, double Xc, double Yc, double R) {
    const double cos = std::cos(A.Radians()), sin = std::sin(A.Radians());
    const double aside = (Yc - Y0) * cos - (Xc - X0) * sin, along = (Xc - X0) * cos + (Yc - Y0) * sin;
    if (std::abs(aside) > R + kTouching) return {};
    // Within kTouching aside may exceed R, and without the floor the root would be NaN. Both
    // points then coincide.
    const double half = std::sqrt(std::max(0.0, R * R - aside * aside));
    const auto at = [&](double way) { return PointXY{X0 + way * cos, Y0 + way * sin}; };
    return std::array{at(along + half), at(along - half)};
}

// The radii to both points are parallel. Along the way between the centres they reach as far as the radii differ.
std::optional<std::array<PointXY, 2>> CommonTangent(const PointXY& centre1, double r1, const PointXY& centre2,
                                                    double r2) {
    const double dX = centre2.X - centre1.X, dY = centre2.Y - centre1.Y, d = std::hypot(dX, dY);
    // Concentric circles would divide by zero below. Radii of opposite sign differ by the sum of
    // their sizes, so overlapping circles have no crossing tangent.
    if (d == 0 || std::abs(r1 - r2) > d + kTouching) return {};
    const double along = (r1 - r2) / d, left = std::sqrt(std::max(0.0, 1 - along * along));
    // Centres (0, 0) and (10, 0) with radii 5 and -1 give along 0.6, left 0.8 and the normal (0.6,
    // -0.8), so the points are (3, -4) and (9.4, 0.8).
    const double nX = (dX * along + dY * left) / d, nY = (dY * along - dX * left) / d;
    return std::array{PointXY{centre1.X + r1 * nX, centre1.Y + r1 * nY},
                      PointXY{centre2.X + r2 * nX, centre2.Y + r2 * nY}};
}

TwoPoints LineMeetsCircle(const TSetup& setup, const LineFields& fields, const Circle& circle) {
    const auto line = LineFromFields(setup, fields);
    if (!line) return std::unexpected(line.error());
    const auto c = PlainOnGrid(setup, circle);
    if (!c) return std::unexpected(c.error());
    const auto points = LineCircleXY(line->X, line->Y, line->azimuth, c->X, c->Y, c->R);
    if (!points) return Failed("Brak punktu przecięcia");
    return *points;
}

// CircleCircleXY gives one point, on one side of the way between the centres; swapping the circles
// turns the way round and gives the other.
TwoPoints CirclesMeet(const TSetup& setup, const Circle& first, const Circle& second) {
    const auto a = PlainOnGrid(setup, first), b = PlainOnGrid(setup, second);
    if (!a || !b) return std::unexpected(a ? b.error() : a.error());
    const auto left = CircleCircleXY(a->X, a->Y, a->R, b->X, b->Y, b->R);
    const auto right = CircleCircleXY(b->X, b->Y, b->R, a->X, a->Y, a->R);
    if (!left || !right) return Failed("Brak punktu przecięcia");
    return std::array{*left, *right};
}

// The centre is where the perpendicular bisectors of p1-p2 and p2-p3 meet: (0, 0), (10, 0) and
// (10, 10) give X = 5 and Y = 5. Points on one straight line have parallel bisectors and no
// centre.
std::expected<Circle, QString> CircleThrough(const TSetup& setup, const std::array<std::optional<PointXY>, 3>& points) {
    if (!points[0] || !points[1] || !points[2]) return Failed("Za mało danych");
    const auto [p1, p2, p3] = std::tuple(*points[0], *points[1], *points[2]);
    const auto same = [](const PointXY& a, const PointXY& b) { return a.X == b.X && a.Y == b.Y; };
    if (same(p1, p2) || same(p1, p3) || same(p2, p3)) return Failed("Punkty osnowy pokrywają się");
    const auto across = [](const PointXY& a, const PointXY& b) {
        return AzimuthXY(a.X, a.Y, b.X, b.Y) + Angle::FromGon(100);
    };
    const auto centre = LineIntersection((p1.X + p2.X) / 2, (p1.Y + p2.Y) / 2, across(p1, p2), (p2.X + p3.X) / 2,
                                         (p2.Y + p3.Y) / 2, across(p2, p3));
    if (!centre) return Failed("Zadanie nierozwiązywalne");
    return Circle{*centre, GroundDistXY(setup, centre->X, centre->Y, p1.X, p1.Y)};
}

std::expected<FittedCircle, QString> CircleBetween(const TSetup& setup, const LineFields& line1,
                                                   const LineFields& line2, double radius) {
    const auto a = LineFromFields(setup, line1), b = LineFromFields(setup, line2);
    if (!a || !b) return std::unexpected(a ? b.error() : a.error());
    // The centre isn't known yet, so the scale is taken at the first line's first point, which
    // must be filled.
    const double R = GroundToGridDist(setup, radius, *line1.X1, *line1.Y1);
    if (R <= 0) return Failed("Wprowadź promień okręgu");
    const auto corner = LineIntersection(a->X, a->Y, a->azimuth, b->X, b->Y, b->azimuth);
    if (!corner) return Failed("Proste równoległe");

    // Half the turn from the first direction to the second, within -90 to 90 degrees; the sign
    // keeps the centre on the side where the second line opens.
    const double half = std::remainder((b->azimuth - a->azimuth).Radians(), 2 * std::numbers::pi) / 2;
    const auto from = [&](double azimuth, double way) {
        return PointXY{corner->X + way * std::cos(azimuth), corner->Y + way * std::sin(azimuth)};
    };
    // At a right angle with R = 10 the circle touches 10 from the corner, and its centre lies
    // hypot(10, 10) = 14.142 along the bisector.
    const double azimuth = a->azimuth.Radians(), touching = R / std::abs(std::tan(half));
    return FittedCircle{from(azimuth + half, std::hypot(touching, R)), from(azimuth, touching),
                        from(azimuth + 2 * half, touching)};
}

TwoPoints TangentsFrom(const TSetup& setup, const std::optional<PointXY>& point, const Circle& circle) {
    if (!point) return Failed("Za mało danych");
    const auto c = PlainOnGrid(setup, circle);
    if (!c) return std::unexpected(c.error());
    // The point counts as a circle of radius zero. With the centre at (0, 0), R = 6 and the point
    // at (10, 0), the results are (3.6, -4.8) and (3.6, 4.8).
    const auto left = CommonTangent(c->Centre(), c->R, *point, 0), right = CommonTangent(c->Centre(), -c->R, *point, 0);
    if (!left || !right || DistXY(c->X, c->Y, point->X, point->Y) <= c->R) return Failed("Punkt leży wewnątrz okręgu");
    return std::array{left->front(), right->front()};
}

TwoPoints TangentsAlong(const TSetup& setup, const LineFields& fields, const Circle& circle) {
    const auto line = LineFromFields(setup, fields);
    if (!line) return std::unexpected(line.error());
    const auto c = PlainOnGrid(setup, circle);
    if (!c) return std::unexpected(c.error());
    // This line runs through the centre, so aside is zero and there is a result to dereference.
    return *LineCircleXY(c->X, c->Y, line->azimuth + Angle::FromGon(100), c->X, c->Y, c->R);
}

TwoPoints TangentOfBoth(const TSetup& setup, const Circle& first, const Circle& second) {
    const auto a = OnGrid(setup, first), b = OnGrid(setup, second);
    if (!a || !b) return std::unexpected(a ? b.error() : a.error());
    const auto points = CommonTangent(a->Centre(), a->R, b->Centre(), b->R);
    if (!points) return Failed("Brak punktu styczności");
    return *points;
}

}  // namespace fieldor
