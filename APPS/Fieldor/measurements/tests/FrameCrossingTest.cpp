/*
 * Checks CrossFrame against geometry worked out separately: random lines are compared with the
 * sides on which the frame corners lie, and lines aimed at one corner must count it once. X runs
 * north and Y east, so nw holds the larger X and the smaller Y. The first test passes se before nw
 * and the second the reverse, so either order has to work.
 */
#include "APPS/Fieldor/measurements/FrameCrossing.h"

#include <gtest/gtest.h>

#include <random>

using namespace fieldor;

// A line crosses a frame exactly when the corners lie on both of its sides.
TEST(FrameCrossing, AgreesWithTheSidesOfTheCorners) {
    const PointXY nw{5550500, 7500000}, se{5550000, 7500800};
    std::mt19937 random{367};
    std::uniform_real_distribution<double> d(-600, 1400);
    int crossing = 0;
    for (int i = 0; i < 2000; ++i) {
        // Both points may lie outside the 500 by 800 m frame, even on one side of it; a crossing
        // is still expected, because the line counts as endless.
        const PointXY a{se.X + d(random), nw.Y + d(random)}, b{se.X + d(random), nw.Y + d(random)};
        const auto beside = [&](double X, double Y) {  // metres to the right of the line
            return ((Y - a.Y) * (b.X - a.X) - (X - a.X) * (b.Y - a.Y)) / DistXY(a.X, a.Y, b.X, b.Y);
        };
        const double corners[] = {beside(nw.X, nw.Y), beside(nw.X, se.Y), beside(se.X, nw.Y), beside(se.X, se.Y)};
        const auto [lowest, highest] = std::ranges::minmax(corners);
        const auto found = CrossFrame(TSetup(), se, nw, {a.X, a.Y, b.X, b.Y});
        ASSERT_EQ(found.has_value(), lowest < 0 && highest > 0) << i;
        if (!found) continue;
        ++crossing;
        ASSERT_EQ(found->size(), 2u) << i;
        for (const PointXY& p : *found) {
            EXPECT_NEAR(beside(p.X, p.Y), 0, 1e-6);
            const double toSide =
                std::min({std::abs(p.X - nw.X), std::abs(p.X - se.X), std::abs(p.Y - nw.Y), std::abs(p.Y - se.Y)});
            EXPECT_LT(toSide, 1e-6);
        }
    }
    EXPECT_GT(crossing, 500);
}

// From whatever direction: the corner never counts twice nor slips through between its two sides.
TEST(FrameCrossing, ACornerIsOnePoint) {
    const PointXY nw{5550500.12, 7500000.34}, se{5550000.12, 7500800.34};
    for (double gon = 1; gon < 100; gon += 0.37) {
        // Seen from nw the frame spans azimuths 100 to 200 gon. At gon = 1 the line at 101 enters
        // it and leaves by another side, two points, while the line at 1 only touches the corner,
        // one point.
        const Angle inwards = Angle::FromGon(100 + gon), past = Angle::FromGon(gon);
        for (const auto& [azimuth, count] : {std::pair{inwards, 2u}, std::pair{past, 1u}}) {
            const double X = nw.X - 1000 * std::cos(azimuth.Radians()), Y = nw.Y - 1000 * std::sin(azimuth.Radians());
            const auto found = CrossFrame(TSetup(), nw, se, {X, Y, nw.X, nw.Y});
            ASSERT_TRUE(found) << gon;
            EXPECT_EQ(found->size(), count) << gon;
        }
    }
}
