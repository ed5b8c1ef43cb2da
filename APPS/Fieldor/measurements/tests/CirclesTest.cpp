/*
 * Tests circle constructions by the geometry that defines their results: computed points must lie
 * at the right distances, on the right side and at right angles. Random figures supply the input,
 * and Far, Right and Ahead measure the answers in plane coordinates, with X north and Y east. The
 * order of paired points is checked as well. Fixed figures then cover the terrain scale, the error
 * texts and figures that just touch.
 */
#include "APPS/Fieldor/measurements/Circles.h"

#include <gtest/gtest.h>

#include <random>

using namespace fieldor;

namespace {

double Far(const PointXY& a, const PointXY& b) { return DistXY(a.X, a.Y, b.X, b.Y); }
// How far `p` lies to the right of the way from a to b.
double Right(const PointXY& a, const PointXY& b, const PointXY& p) {
    // The cross product over the length is a signed distance, negative on the left. From (0, 0) to
    // (10, 0), the point (0, 5) gives 10 * 5 / 10 = 5. Coinciding a and b would divide by zero.
    return ((b.X - a.X) * (p.Y - a.Y) - (b.Y - a.Y) * (p.X - a.X)) / Far(a, b);
}
// Along a and b, how far p has come.
double Ahead(const PointXY& a, const PointXY& b, const PointXY& p) {
    return ((b.X - a.X) * (p.X - a.X) + (b.Y - a.Y) * (p.Y - a.Y)) / Far(a, b);
}
LineFields Through(const PointXY& a, const PointXY& b) { return {a.X, a.Y, b.X, b.Y}; }

// Doubles near 7500000 lie about 1e-9 apart, so this leaves room for rounding to add up over
// several steps.
constexpr double kNear = 1e-6;

struct Circles : testing::Test {
    TSetup setup;
    // The fixed seed repeats the figures, and googletest builds a new fixture for each test, so no
    // test depends on how many numbers another has drawn.
    std::mt19937 random{367};
    PointXY Somewhere() {
        std::uniform_real_distribution<double> d(-300, 300);
        return {5550000 + d(random), 7500000 + d(random)};
    }
    double Radius() { return std::uniform_real_distribution<double>(10, 300)(random); }
};

}  // namespace

TEST_F(Circles, PointsLieOnBothLines) {
    int met = 0;
    for (int i = 0; i < 300; ++i) {
        const PointXY a = Somewhere(), b = Somewhere(), c = Somewhere(), d = Somewhere();
        const double r = Radius(), r2 = Radius();
        const auto line = LineMeetsCircle(setup, Through(a, b), {c, r});
        EXPECT_EQ(line.has_value(), std::abs(Right(a, b, c)) <= r);
        if (line) {
            for (const PointXY& p : *line) {
                EXPECT_NEAR(Far(p, c), r, kNear);
                EXPECT_NEAR(Right(a, b, p), 0, kNear);
            }
            // The first point is the one farther along from a to b.
            EXPECT_GE(Ahead(a, b, (*line)[0]), Ahead(a, b, (*line)[1]));
        }
        const auto circles = CirclesMeet(setup, {c, r}, {d, r2});
        // With radii 30 and 20 the circles meet while their centres are 10 to 50 apart, both
        // limits included.
        EXPECT_EQ(circles.has_value(), Far(c, d) <= r + r2 && Far(c, d) >= std::abs(r - r2));
        if (!circles) continue;
        ++met;
        for (const PointXY& p : *circles) {
            EXPECT_NEAR(Far(p, c), r, kNear);
            EXPECT_NEAR(Far(p, d), r2, kNear);
        }
        // Seen from c towards d, the first point is on the left and the second on the right;
        // touching circles put both on the line, hence the zeros.
        EXPECT_LE(Right(c, d, (*circles)[0]), 0);
        EXPECT_GE(Right(c, d, (*circles)[1]), 0);
    }
    // Guards against a run that hardly ever reaches the point checks.
    EXPECT_GT(met, 100);
}

TEST_F(Circles, ACircleIsFittedToPointsAndBetweenLines) {
    for (int i = 0; i < 300; ++i) {
        const PointXY a = Somewhere(), b = Somewhere(), c = Somewhere(), d = Somewhere();
        // Points almost in a row give a huge radius, and almost parallel lines a remote corner;
        // either would swell the rounding past the tolerance.
        if (std::abs(Right(a, b, c)) < 10 || std::abs(Right(a, b, d) - Right(a, b, c)) < 10) continue;
        const auto through = CircleThrough(setup, {a, b, c});
        ASSERT_TRUE(through);
        for (const PointXY& p : {a, b, c}) EXPECT_NEAR(Far(p, *through->centre), through->radius, 1e-4);

        const double r = Radius();
        const auto between = CircleBetween(setup, Through(a, b), Through(c, d), r);
        ASSERT_TRUE(between);
        const auto [centre, p1, p2] = *between;
        const PointXY corner =
            *LineIntersection(a.X, a.Y, AzimuthXY(a.X, a.Y, b.X, b.Y), c.X, c.Y, AzimuthXY(c.X, c.Y, d.X, d.Y));
        for (const auto& [from, to, touching] : {std::tuple(a, b, p1), std::tuple(c, d, p2)}) {
            EXPECT_NEAR(Far(centre, touching), r, 1e-4);
            EXPECT_NEAR(Right(from, to, touching), 0, 1e-4);
            EXPECT_NEAR(std::abs(Right(from, to, centre)), r, 1e-4);
            // Crossing lines leave four places for a circle of radius r. The one wanted lies in
            // the angle that both directions open, so each touching point comes after the corner.
            EXPECT_GT(Ahead(from, to, touching), Ahead(from, to, corner));
        }
    }
}

TEST_F(Circles, TangentsStandAtRightAnglesToTheirRadii) {
    int outer = 0, inner = 0;
    for (int i = 0; i < 300; ++i) {
        const PointXY a = Somewhere(), b = Somewhere(), c = Somewhere();
        const double r = Radius() / 2, r2 = Radius() / 2;
        if (const auto from = TangentsFrom(setup, b, {a, r})) {
            for (const PointXY& p : *from) {
                EXPECT_NEAR(Far(a, p), r, kNear);
                EXPECT_NEAR(std::hypot(Far(a, p), Far(p, b)), Far(a, b), kNear);
            }
            EXPECT_LT(Right(a, b, (*from)[0]), 0);
            EXPECT_GT(Right(a, b, (*from)[1]), 0);
        } else {
            EXPECT_LE(Far(a, b), r);
        }
        const auto along = TangentsAlong(setup, Through(a, b), {c, r});
        for (const PointXY& p : *along) EXPECT_NEAR(Ahead(a, b, p), Ahead(a, b, c), kNear);
        // Here the right-hand tangent comes first, unlike in TangentsFrom above.
        EXPECT_NEAR(Right(a, b, (*along)[0]) - Right(a, b, c), r, kNear);
        EXPECT_NEAR(Right(a, b, (*along)[1]) - Right(a, b, c), -r, kNear);

        for (const auto& [s1, s2] : {std::pair(1, 1), {-1, -1}, {1, -1}, {-1, 1}}) {
            // The sign of a radius picks the side touched: positive is left of the way from a to
            // b, negative right. Equal signs give an outer tangent, opposite signs an inner one.
            // For radii 30 and 20 the centres must be at least 10 apart for the outer and 50 for
            // the inner.
            const auto both = TangentOfBoth(setup, {a, s1 * r}, {b, s2 * r2});
            EXPECT_EQ(both.has_value(), Far(a, b) >= std::abs(s1 * r - s2 * r2));
            if (!both) continue;
            ++(s1 == s2 ? outer : inner);
            const auto [p1, p2] = *both;
            EXPECT_NEAR(std::hypot(Far(a, p1), Far(p1, p2)), Far(a, p2), kNear);
            EXPECT_NEAR(std::hypot(Far(b, p2), Far(p1, p2)), Far(b, p1), kNear);
            EXPECT_LT(Right(a, b, p1) * s1, 0);
            EXPECT_LT(Right(a, b, p2) * s2, 0);
        }
    }
    EXPECT_GT(outer, 100);
    EXPECT_GT(inner, 100);
}

TEST_F(Circles, RadiiAreMeasuredInTheTerrain) {
    setup.nr_strefy = kSystem2000;
    const PointXY a{5550000, 7500000}, b{5550000, 7500400}, c{5550300, 7500000};
    const auto circle = CircleThrough(setup, {a, b, c});
    // The right angle at a makes b to c a diameter: 500 in the plane, so the radius is 250 there
    // and about 250.019 in the terrain.
    EXPECT_NEAR(circle->radius, 250 / 0.999923, 1e-4);
    const auto meet = LineMeetsCircle(setup, Through(b, *circle->centre), *circle);
    // The line starts at b, so b is the rear point, index 1. Using the terrain radius unreduced
    // would miss it by about 19 mm.
    EXPECT_LT(Far((*meet)[1], b), 1e-4);
}

TEST_F(Circles, SayWhyThereIsNoPoint) {
    const PointXY o{0, 0}, p{0, 10}, q{10, 0};
    // The line north runs along Y = 0, so p is exactly 10 away from it: a radius of 9 misses and
    // 10 touches.
    const LineFields north = Through(o, q), south = Through({10, 10}, p), east = Through(o, p), point = Through(o, o);
    const auto word = [](const auto& result) { return result ? std::string() : result.error().toStdString(); };
    const struct {
        const char* name;
        std::string error;
        const char* expected;
    } cases[] = {
        {"line passes by", word(LineMeetsCircle(setup, north, {p, 9})), "Brak punktu przecięcia"},
        {"line touches", word(LineMeetsCircle(setup, north, {p, 10})), ""},
        {"no line", word(LineMeetsCircle(setup, point, {p, 9})), "Punkty prostej pokrywają się"},
        {"no centre", word(LineMeetsCircle(setup, north, {{}, 9})), "Za mało danych"},
        {"circles apart", word(CirclesMeet(setup, {o, 4}, {p, 5})), "Brak punktu przecięcia"},
        {"one inside the other", word(CirclesMeet(setup, {o, 40}, {p, 5})), "Brak punktu przecięcia"},
        {"the same centre", word(CirclesMeet(setup, {o, 5}, {o, 5})), "Brak punktu przecięcia"},
        {"no radius", word(CirclesMeet(setup, {o, 10}, {p, 0})), "Wprowadź promień okręgu"},
        {"three in a row", word(CircleThrough(setup, {o, p, PointXY{0, 30}})), "Zadanie nierozwiązywalne"},
        {"one point twice", word(CircleThrough(setup, {o, p, o})), "Punkty osnowy pokrywają się"},
        {"two points", word(CircleThrough(setup, {o, p, {}})), "Za mało danych"},
        {"between lines, no radius", word(CircleBetween(setup, north, east, 0)), "Wprowadź promień okręgu"},
        {"between parallel lines", word(CircleBetween(setup, north, north, 5)), "Proste równoległe"},
        {"between opposite lines", word(CircleBetween(setup, north, south, 5)), "Proste równoległe"},
        {"from a point on the circle", word(TangentsFrom(setup, p, {o, 10})), "Punkt leży wewnątrz okręgu"},
        {"from a point, no radius", word(TangentsFrom(setup, p, {o, 0})), "Wprowadź promień okręgu"},
        {"parallel, negative radius", word(TangentsAlong(setup, north, {o, -5})), "Wprowadź promień okręgu"},
        {"between overlapping circles", word(TangentOfBoth(setup, {o, 6}, {p, -6})), "Brak punktu styczności"},
        {"outer, one inside the other", word(TangentOfBoth(setup, {o, 60}, {p, 6})), "Brak punktu styczności"},
        {"common, no radius", word(TangentOfBoth(setup, {o, 6}, {p, 0})), "Wprowadź promień okręgu"},
    };
    for (const auto& c : cases) EXPECT_EQ(c.error, c.expected) << c.name;
}

TEST_F(Circles, TouchingFiguresMeetWhateverTheRounding) {
    // The line runs due east or west, but the computed cosine is not quite zero, so the distance
    // may slip just past the radius of 10.
    for (const double gon : {100., 300.})
        EXPECT_TRUE(LineCircleXY(1010, gon == 100 ? 900 : 1100, Angle::FromGon(gon), 1000, 1000, 10)) << gon;
    EXPECT_TRUE(CircleCircleXY(5800000.10, 7500000, 10.1, 5800030.40, 7500000, 20.2));
    // The radii add up to 30.3 and the centres are 30.301 apart: a gap of 1 mm is a real miss, not
    // rounding.
    EXPECT_FALSE(CircleCircleXY(5800000.10, 7500000, 10.1, 5800030.401, 7500000, 20.2));
}
