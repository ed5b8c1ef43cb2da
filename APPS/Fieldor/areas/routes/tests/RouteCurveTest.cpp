#include "APPS/Fieldor/areas/routes/RouteCurve.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace fieldor;

namespace {

double Between(PointXY a, PointXY b) { return DistXY(a.X, a.Y, b.X, b.Y); }

}  // namespace

// The curve is set out from each of its ends: it must arrive where the other begins.
TEST(RouteCurve, ItsPiecesMeet) {
    const double t = 60 * M_PI / 180, R = 300;
    const struct {
        const char* name;
        double east;  // of the last tangent; the first one runs north
        double L1, L2;
    } cases[] = {
        {"right", 1, 80, 80},           {"left", -1, 80, 80},           {"arc alone", 1, 0, 0},
        {"unequal, right", 1, 120, 60}, {"unequal, left", -1, 120, 60}, {"one clothoid", 1, 0, 60},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        RouteCurve curve{.before = {5000, 1000},
                         .vertex = {6000, 1000},
                         .after = {6000 + 900 * std::cos(t), 1000 + c.east * 900 * std::sin(t)},
                         .radius = R,
                         .clothoid1 = c.L1,
                         .clothoid2 = c.L2};
        const double arc = t * R - (c.L1 + c.L2) / 2;
        if (c.L1 != c.L2) curve.arc = arc;
        const auto p = MainPointsOf(curve);
        ASSERT_TRUE(p);
        EXPECT_NEAR(p->arcLength, arc, 0.001);
        EXPECT_NEAR(p->clothoidStart.Y, 1000, 1e-6);
        const Turn turn = c.east > 0 ? Turn::Right : Turn::Left, back = c.east > 0 ? Turn::Left : Turn::Right;
        EXPECT_EQ(p->turn, turn);
        if (c.L1 > 0) {
            const auto in = AlignmentElement::Clothoid(p->clothoidStart, curve.vertex, c.L1, R, turn);
            EXPECT_LT(Between(in.PointAt({c.L1, 0}), p->arcStart), 0.001);
            const double toCentre = turn == Turn::Right ? R : -R;  // the arc continues the clothoid's direction
            EXPECT_LT(Between(in.PointAt({c.L1, toCentre}), p->centre), 0.001);
        }
        if (c.L2 > 0) {
            const auto out = AlignmentElement::Clothoid(p->clothoidEnd, curve.vertex, c.L2, R, back);
            EXPECT_LT(Between(out.PointAt({c.L2, 0}), p->arcEnd), 0.001);
        }
        const auto middle = AlignmentElement::Arc(p->centre, p->arcStart, turn);
        EXPECT_LT(Between(middle.PointAt({arc, 0}), p->arcEnd), 0.001);
        EXPECT_NEAR(Between(p->arcMiddle, p->arcStart), Between(p->arcMiddle, p->arcEnd), 1e-6);
        EXPECT_NEAR(Between(p->arcMiddle, p->centre), R, 1e-6);
    }
}

TEST(RouteCurve, ThatDoesNotFitIsRefused) {
    const RouteCurve bend{.before = {0, 0}, .vertex = {100, 0}, .after = {100, 100}, .radius = 50};
    const auto fits = [&](auto change) {
        RouteCurve curve = bend;
        change(curve);
        return MainPointsOf(curve).has_value();
    };
    EXPECT_TRUE(fits([](RouteCurve& c) { c.clothoid1 = c.clothoid2 = 70; }));
    EXPECT_FALSE(fits([](RouteCurve& c) { c.clothoid1 = c.clothoid2 = 50 * M_PI / 2; }));
    EXPECT_FALSE(fits([](RouteCurve& c) { c.after = {200, 0}; }));
    EXPECT_FALSE(fits([](RouteCurve& c) { c.arc = 0; }));
    // A quarter of the circle is 78.54 m; the clothoids take 30 m of it.
    for (const double arc : {48.54, 48.5, 40.0})
        EXPECT_EQ(fits([&](RouteCurve& c) { c.clothoid1 = 20, c.clothoid2 = 40, c.arc = arc; }), arc > 40) << arc;
}
