/*
 * Checks a point fixed by sights from two stations, its position from the horizontal readings and
 * its height from the rise on either side. The first test computes readings from random places and
 * solves them back; the second keeps the position and varies what each side knows about height.
 * Two sides that tell a height are averaged, one is enough, and without either the position is
 * still found.
 */
#include "APPS/Fieldor/measurements/SpatialIntersection.h"

#include <gtest/gtest.h>

#include <random>

using namespace fieldor;

// Readings computed from known points lead back to them, in every unit and for either zero of the vertical circle.
TEST(SpatialIntersection, FindsThePointThatWasSighted) {
    std::mt19937 random{367};
    std::uniform_real_distribution<double> d(-200, 200), height(100, 160), circle(0, 400);
    const PointXY left{5550000, 7500000}, right{5550030, 7500150};
    for (int i = 0; i < 400; ++i) {
        TSetup setup;
        // The two remainders pair each of the four values of jk with both of m0v, one round every
        // 8 trials.
        setup.jk = i % 4;
        setup.m0v = i / 4 % 2;
        const PointXY place{left.X + d(random), left.Y + d(random)};
        const double H = height(random);
        const double third = AngleXY(place.X, place.Y, left.X, left.Y, right.X, right.Y).Gon();
        // remainder brings 197, 203 and 398 to -3, 3 and -2, so places nearly in line with both
        // stations are left out, as their sights hardly cross.
        if (std::abs(std::remainder(third, 200)) < 5) continue;
        const auto sight = [&](const PointXY& station, const PointXY& other, double h) {
            // Each station's circle gets its own random zero, so only the difference between its
            // two readings counts. Which of the two calls below draws first is up to the compiler
            // and doesn't matter.
            const Angle zero = Angle::FromGon(circle(random));
            const auto reading = [&](const PointXY& to) {
                return RadToAngle(setup, FullCircle(AzimuthXY(station.X, station.Y, to.X, to.Y) - zero));
            };
            const double far = DistXY(station.X, station.Y, place.X, place.Y);
            const Angle elevation = Angle::FromRadians(std::atan2(H - h - 1.5, far));
            return SpatialSight{station, h, reading(place), reading(other), 1.5, ElevToVertAngle(setup, elevation)};
        };
        const auto found =
            SpatialIntersection(setup, sight(left, right, 120), sight(right, left, 131), Rise::VerticalCircle);
        ASSERT_TRUE(found) << i;
        EXPECT_LT(DistXY(found->point.X, found->point.Y, place.X, place.Y), 1e-3) << i;
        ASSERT_TRUE(found->height) << i;
        EXPECT_NEAR(*found->height, H, 1e-3) << i;
    }
}

TEST(SpatialIntersection, ASideTellsAHeightOnlyIfItKnowsOne) {
    // Both sights make 50 gon with the base, so they meet at (5, 5). The sides give 100 + 1.5 + 10
    // = 111.5 and 102 + 1.7 + 8 = 111.7, on average 111.6.
    const SpatialSight left{PointXY{0, 0}, 100, 50, 100, 1.5, 10}, right{PointXY{0, 10}, 102, 350, 300, 1.7, 8};
    const auto with = [](SpatialSight sight, std::optional<double> height, std::optional<double> rise) {
        sight.height = height;
        sight.rise = rise;
        return sight;
    };
    SpatialSight noInstrument = left;
    noInstrument.instrument.reset();
    // A side whose height comes out as 0 is left out: -11.5 + 1.5 + 10 = 0 leaves the 111.7 of the
    // right one. On the vertical circle 0 points straight up and tells no height, while 100 is
    // level: 102 + 1.7 = 103.7.
    const struct {
        const char* name;
        SpatialSight left, right;
        Rise rise;
        std::optional<double> height;
    } cases[] = {
        {"both", left, right, Rise::HeightDifference, 111.6},
        {"right point without height", left, with(right, {}, 8), Rise::HeightDifference, 111.5},
        {"left rise not measured", with(left, 100, {}), right, Rise::HeightDifference, 111.7},
        {"left height comes out as 0", with(left, -11.5, 10), right, Rise::HeightDifference, 111.7},
        {"left instrument not measured", noInstrument, right, Rise::HeightDifference, 111.7},
        {"straight up", with(left, 100, 0), with(right, 102, 100), Rise::VerticalCircle, 103.7},
        {"nothing", with(left, {}, 10), with(right, 102, {}), Rise::HeightDifference, {}},
    };
    for (const auto& c : cases) {
        const auto found = SpatialIntersection(TSetup(), c.left, c.right, c.rise);
        ASSERT_TRUE(found) << c.name;
        EXPECT_NEAR(found->point.X, 5, 1e-9) << c.name;
        ASSERT_EQ(found->height.has_value(), c.height.has_value()) << c.name;
        EXPECT_NEAR(found->height.value_or(0), c.height.value_or(0), 1e-9) << c.name;
    }
}
