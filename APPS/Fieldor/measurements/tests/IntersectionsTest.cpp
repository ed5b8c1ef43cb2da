/*
 * Checks the ways of finding a new point from known ones by distances, angles, one side,
 * directions, or distances with directions. The fixture draws base points and a place, the tests
 * compute what would have been measured there, and the solver has to lead back to the place.
 * Reported errors are compared with the shifts that disturbed measurements cause, and impossible
 * tasks with their messages. Tests with kNoSystem set it before solving, so that map lengths can
 * serve as measured ones.
 */
#include "APPS/Fieldor/measurements/Intersections.h"

#include <gtest/gtest.h>

#include <random>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/geometry/Reductions.h"

using namespace fieldor;

namespace {

using Values = std::vector<double>;

double Gon(Angle angle) { return angle.Gon(); }
// Clockwise angle at the vertex in gon, 0 to 400: seen from (5, 5), the turn from (0, 0) to (0,
// 10) is 300.
double At(const PointXY& vertex, const PointXY& from, const PointXY& to) {
    return Gon(AngleXY(vertex.X, vertex.Y, from.X, from.Y, to.X, to.Y));
}

// A town in zone 7 of the system 2000, where terrain lengths differ from those on the map by 7 cm per km.
struct Intersections : testing::Test {
    TSetup setup;
    std::mt19937 random{367};
    PointXY p1, p2, p3, place;

    Intersections() { setup.nr_strefy = kSystem2000; }
    PointXY Somewhere() {
        std::uniform_real_distribution<double> d(-300, 300);
        return {5550000 + d(random), 7500000 + d(random)};
    }
    // Points well apart, the new one on that side of the way from the first to the second.
    void Scatter(bool left) {
        // Draws until the sights to p1 and p2 are at least 10 gon away from lying on one line and
        // no sight is under 50 m, since errors grow large in flat or tiny triangles. An angle over
        // 200 at the place means that it lies left of the way from p1 to p2. How far p3 is from p1
        // and p2 isn't limited.
        do {
            p1 = Somewhere(), p2 = Somewhere(), p3 = Somewhere(), place = Somewhere();
        } while ((At(place, p1, p2) > 200) != left || At(place, p1, p2) < 10 ||
                 std::abs(At(place, p1, p2) - 200) < 10 || At(place, p1, p2) > 390 || Far(p1, p2) < 50 ||
                 Far(place, p1) < 50 || Far(place, p2) < 50 || Far(place, p3) < 50);
    }
    static double Far(const PointXY& a, const PointXY& b) { return DistXY(a.X, a.Y, b.X, b.Y); }
    double Measured(const PointXY& to) { return GridToGroundDist(setup, Far(place, to), p1.X, p1.Y); }
    void ExpectPlace(const NewPointResult& result, const char* what, double within = 1e-4) {
        ASSERT_TRUE(result) << what << ": " << result.error().toStdString();
        EXPECT_LT(Far(result->point, place), within) << what;
    }
    // How far the result moves when each measurement is wrong by its error.
    template <class Solve>
    static double Moved(const Solve& solve, const Values& measured, const Values& errors) {
        const PointXY right = solve(measured)->point;
        double squares = 0;
        for (size_t i = 0; i < measured.size(); ++i) {
            Values wrong = measured;
            // A hundredth of the error is applied and the movement multiplied by 100, to stay
            // where both grow in proportion. Independent errors add up as squares: movements of 3
            // and 4 cm give 5.
            wrong[i] += errors[i] / 100;
            squares += std::pow(Far(solve(wrong)->point, right) * 100, 2);
        }
        return std::sqrt(squares);
    }
};

}  // namespace

TEST_F(Intersections, LeadBackToThePointThatWasMeasured) {
    for (int i = 0; i < 200; ++i) {
        // Two distances fit a point on either side of the base; LinearIntersection gives the one
        // on the right, so the place has to lie there.
        Scatter(false);
        const BasePoints base{p1, p2};
        ExpectPlace(LinearIntersection(setup, base, Measured(p1), Measured(p2)), "distances");
        // The directions are counted from the sight to (0, 0), an arbitrary zero, as only their
        // difference tells something.
        const CombinedSights sights{Measured(p1),          Measured(p2), At(place, {0, 0}, p1),
                                    At(place, {0, 0}, p2), .02,          .002};
        const auto combined = CombinedIntersection(setup, base, sights);
        ASSERT_TRUE(combined);
        EXPECT_LT(Far(combined->point, place), 1e-5);
        EXPECT_LT(combined->mp(), 1e-5);

        // The side used is the one that leaves the angle opposite the other one acute.
        const bool toRight = At(p1, p2, place) < 100 || At(p1, p2, place) > 300;
        // By the sine rule only the sine of the base angle opposite the measured side is known,
        // and 60 and 140 gon have the same one. Measuring the side opposite an acute angle settles
        // which it is.
        if (toRight || At(p2, p1, place) < 100 || At(p2, p1, place) > 300)
            ExpectPlace(SideIntersection(setup, base, At(place, p1, p2), Measured(toRight ? p2 : p1), toRight), "side",
                        1e-3);  // a right angle opposite the side magnifies what the reduction leaves

        Scatter(true);
        ExpectPlace(AngularIntersection(setup, {p1, p2}, At(p1, place, p2), At(p2, p1, place)), "angles");
        const CombinedSights other{Measured(p1), Measured(p2), At(place, {0, 0}, p1), At(place, {0, 0}, p2), .02, .002};
        EXPECT_LT(Far(CombinedIntersection(setup, {p1, p2}, other)->point, place), 1e-5);
    }
}

TEST_F(Intersections, AStationIsFoundFromThreeDirections) {
    int found = 0;
    for (int i = 0; i < 200; ++i) {
        Scatter(i % 2);
        const auto result =
            ResectedPoint(setup, {p1, p2, p3}, {At(place, {1, 1}, p1), At(place, {1, 1}, p2), At(place, {1, 1}, p3)});
        ASSERT_TRUE(result);
        if (*result->mp > 1) continue;  // near the circle through the three
        ++found;
        ExpectPlace(result, "directions");
    }
    // Keeps the skipping above from emptying the test.
    EXPECT_GT(found, 150);
    // Seen from (7, 12) some sights run along an axis or exactly 200 gon apart, where a tangent or
    // cotangent has no finite value.
    const struct {
        const char* name;
        PointXY p1, p2, p3;
    } cases[] = {{"first point due east", {7, 100}, {100, 50}, {-50, 20}},
                 {"first point due west", {7, -100}, {100, 50}, {-50, 20}},
                 {"on the line between two points", {7, -100}, {7, 100}, {100, 12}},
                 {"on the line to both other points", {0, 0}, {107, 12}, {-93, 12}}};
    for (const auto& c : cases) {
        place = {7, 12};
        const auto result = ResectedPoint(setup, {c.p1, c.p2, c.p3},
                                          {At(place, c.p3, c.p1), At(place, c.p3, c.p2), At(place, c.p3, c.p3)});
        ExpectPlace(result, c.name);
    }
}

TEST_F(Intersections, TheErrorIsWhatTheMeasurementsLeaveOpen) {
    setup.nr_strefy = kNoSystem;
    const double angle = DirectionErrorAt(setup, 10000).Gon();
    for (int i = 0; i < 50; ++i) {
        Scatter(true);
        const BasePoints base{p1, p2};
        const auto byAngles = [&](const Values& v) { return AngularIntersection(setup, base, v[0], v[1]); };
        const Values angles{At(p1, place, p2), At(p2, p1, place)};
        EXPECT_NEAR(*byAngles(angles)->mp / Moved(byAngles, angles, {angle, angle}), 1, 0.01);

        // Takes the two angles between neighbouring sights, so that an error in v[0] turns the
        // second and third direction together.
        const auto resected = [&](const Values& v) {
            return ResectedPoint(setup, {p1, p2, p3}, {0, v[0], v[0] + v[1]});
        };
        const Values between{At(place, p1, p2), At(place, p2, p3)};
        // Near the circle through the three points the movement stops being proportional to the
        // error, so only well fixed stations are compared.
        if (const double mp = *resected(between)->mp; mp < 0.1) {
            EXPECT_NEAR(mp / Moved(resected, between, {angle, angle}), 1, 0.01);
        }

        Scatter(false);
        const auto byDistances = [&](const Values& v) { return LinearIntersection(setup, {p1, p2}, v[0], v[1]); };
        const Values distances{Far(place, p1), Far(place, p2)};
        EXPECT_NEAR(*byDistances(distances)->mp /
                        Moved(byDistances, distances,
                              {DistanceErrorAt(setup, distances[0]), DistanceErrorAt(setup, distances[1])}),
                    1, 0.01);
    }
}

TEST_F(Intersections, SayWhyThereIsNoPoint) {
    setup.nr_strefy = kNoSystem;
    const PointXY west{0, 0}, east{0, 10};
    const BasePoints base{west, east}, one{west, {}}, same{west, west};
    // The three points lie on a circle of radius 100 round (0, 0). From its far arc neighbouring
    // points are seen 50 gon apart, half the 100 at the centre, so the directions 0, 50, 100 fix
    // no single station.
    const auto tri = [&](double a, double b, double c) {
        return ResectedPoint(setup, {PointXY{100, 0}, PointXY{0, 100}, PointXY{-100, 0}}, {a, b, c});
    };
    // Wraps the point without its error, so that these results fit the same table as the others.
    const auto combined = [&](const BasePoints& points, double left, double right, double error = 0.02) {
        const auto result = CombinedIntersection(setup, points, {left, right, {}, 60, error, 0.002});
        return result ? NewPointResult(NewPoint{result->point, {}}) : std::unexpected(result.error());
    };
    // The base is 10 m long: 4 + 5 doesn't span it, 30 exceeds 10 + 5, and a side of 11 can't
    // belong to a right triangle whose longest side is 10. Angles of 150 and 100 add up to more
    // than 200, so the sights part. The messages are compared to the letter.
    const struct {
        const char* name;
        NewPointResult result;
        const char* error;
    } cases[] = {
        {"distances: a point missing", LinearIntersection(setup, one, 10, 10), "Za mało danych"},
        {"distances: one missing", LinearIntersection(setup, base, 10, 0), "Za mało danych"},
        {"distances: one point twice", LinearIntersection(setup, same, 10, 10), "Punkty osnowy pokrywają się"},
        {"distances: too short", LinearIntersection(setup, base, 4, 5), "Zadanie nierozwiązywalne"},
        {"distances: one too long", LinearIntersection(setup, base, 30, 5), "Zadanie nierozwiązywalne"},
        {"angles: one missing", AngularIntersection(setup, base, 50, {}), "Za mało danych"},
        {"angles: one 0", AngularIntersection(setup, base, 50, 0), "Zadanie nierozwiązywalne"},
        {"angles: along the base", AngularIntersection(setup, base, 200, 50), "Zadanie nierozwiązywalne"},
        {"angles: parallel sights", AngularIntersection(setup, base, 100, 100), "Zadanie nierozwiązywalne"},
        {"angles: sights apart", AngularIntersection(setup, base, 150, 100), "Zadanie nierozwiązywalne"},
        {"side: more than half a turn", SideIntersection(setup, base, 200, 5, false), "Kąt większy od 200"},
        {"side: no triangle", SideIntersection(setup, base, 100, 11, false), "Zadanie nierozwiązywalne"},
        {"side: obtuse, too long", SideIntersection(setup, base, 150, 10, false), "Zadanie nierozwiązywalne"},
        {"directions: the same", tri(10, 50, 10), "Kierunki na punkty wcięcia pokrywają się"},
        {"directions: a turn apart", tri(0, 50, 400), "Kierunki na punkty wcięcia pokrywają się"},
        {"directions: on the circle", tri(0, 50, 100), "Zadanie nierozwiązywalne"},
        {"combined: far too short", combined(base, 1, 30), "Zadanie nierozwiązywalne"},
        {"combined: no error", combined(base, 10, 10, 0), "Wartości blędów muszą być > 0"},
    };
    for (const auto& c : cases) {
        ASSERT_FALSE(c.result) << c.name;
        EXPECT_EQ(c.result.error().toStdString(), c.error) << c.name;
    }
}

TEST_F(Intersections, DistancesThatDontReachShareTheGap) {
    setup.nr_strefy = kNoSystem;
    // 40 + 59.9 falls 0.1 short of the 100 m base. Each distance takes half, which puts the point
    // at 40.05, and 200 gon between the sights keeps it on the line.
    const auto point = CombinedIntersection(setup, {PointXY{0, 0}, PointXY{0, 100}}, {40, 59.9, 0, 200, 0.02, 0.002});
    ASSERT_TRUE(point);
    EXPECT_NEAR(point->point.Y, 40.05, 1e-9);
    EXPECT_NEAR(point->point.X, 0, 1e-9);
    EXPECT_GT(point->mp(), 0.01);
}
