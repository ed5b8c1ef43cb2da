#include "APPS/Fieldor/core/geometry/Estimators.h"

#include <gtest/gtest.h>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"

using namespace fieldor;

namespace {

constexpr double kX = 5432100, kY = 7500200;  // where real jobs lie

// As an instrument on `station` reads it, whose zero points to 123.4567 gon.
Sight Seen(const PointXY& station, const PointXY& point) {
    return {point.X, point.Y, AzimuthXY(station.X, station.Y, point.X, point.Y) - Angle::FromGon(123.4567)};
}

}  // namespace

// From stations all around and inside the triangle, also due east and west of its corners and between two of them.
TEST(Estimators, AStationFindsItselfFromThreeDirections) {
    const PointXY a{kX, kY}, b{kX + 300, kY + 100}, c{kX + 50, kY + 400};
    const PointXY offsets[] = {{0, -200}, {0, 200},    {300, 50},  {50, 600},   {150, 50}, {175, 250},
                               {25, 200}, {-450, -10}, {-90, 111}, {900, -900}, {120, 150}};
    for (const auto& [dX, dY] : offsets) {
        SCOPED_TRACE(testing::Message() << dX << " " << dY);
        const PointXY station{kX + dX, kY + dY};
        for (const auto& order : {std::array{a, b, c}, std::array{b, c, a}, std::array{c, a, b}}) {
            const auto found = Resection({Seen(station, order[0]), Seen(station, order[1]), Seen(station, order[2])});
            ASSERT_TRUE(found);
            EXPECT_NEAR(found->X, station.X, 1e-6);
            EXPECT_NEAR(found->Y, station.Y, 1e-6);
        }
    }
}

TEST(Estimators, WhatFixesNoStationIsRefused) {
    const PointXY station{kX, kY}, a{kX + 100, kY}, b{kX + 50, kY + 50}, c{kX + 50, kY - 50};
    Sight sa = Seen(station, a), sb = Seen(station, b), sc = Seen(station, c);
    EXPECT_FALSE(Resection({sa, sb, sc})) << "all on one circle";
    sb.direction = sb.direction + Angle::FromGon(0.00005);
    sc.direction = sc.direction - Angle::FromGon(0.00005);
    EXPECT_FALSE(Resection({sa, sb, sc})) << "the same, as it is read";
    EXPECT_FALSE(Resection({sa, sa, sc}));
    sb = {kX + 77, kY, sa.direction};
    EXPECT_FALSE(Resection({sa, sb, sc})) << "two points in one direction";

    EXPECT_FALSE(LeastSquares({}));
    EXPECT_FALSE(LeastSquares(std::vector<PointEquation>{{1, 2, 3}}));
    EXPECT_FALSE(LeastSquares(std::vector<PointEquation>{{1, 2, 3}, {2, 4, 7}, {-1, -2, 3}}));
    EXPECT_FALSE(FitSimilarityTransform(std::vector<PointXY>{{1, 2}, {1, 2}}, std::vector<PointXY>{{1, 2}, {3, 4}}));
}

// No other correction leaves smaller residuals: they stand at right angles to both columns. The errors are those of the
// inverted normal matrix.
TEST(Estimators, LeastSquaresLeavesTheSmallestResiduals) {
    const std::vector<PointEquation> cases[] = {{{50, 0, 1.5}, {0, 50, -2}},
                                                {{50, 0, 1.5}, {0, 50, -2}, {30, 40, 1}},
                                                {{1, 1e-5, 3}, {1, -1e-5, 2}, {1, 0, 1}, {-1, 1e-5, 0.5}},
                                                {{0, 7, 1}, {3, 0, 1}, {1, 1, 1}, {200, -300, 4}, {5, 9, -2}}};
    for (const auto& equations : cases) {
        const auto c = LeastSquares(equations);
        ASSERT_TRUE(c);
        double alongA = 0, alongB = 0, squares = 0, aa = 0, ab = 0, bb = 0;
        for (const auto& [a, b, l] : equations) {
            const double v = a * c->dX + b * c->dY - l;
            alongA += a * v;
            alongB += b * v;
            squares += v * v;
            aa += a * a;
            ab += a * b;
            bb += b * b;
        }
        EXPECT_NEAR(alongA, 0, 1e-9);
        EXPECT_NEAR(alongB, 0, 1e-9);
        const double m0 = std::sqrt(squares / std::max(1.0, double(equations.size()) - 2)), det = aa * bb - ab * ab;
        EXPECT_NEAR(c->m0, m0, 1e-12);
        EXPECT_NEAR(c->mx, m0 * std::sqrt(bb / det), 1e-5 * c->mx);
        EXPECT_NEAR(c->my, m0 * std::sqrt(aa / det), 1e-5 * c->my);
    }
}

TEST(Estimators, ASimilarityTakesPointsOntoTheirTwins) {
    const std::vector<PointXY> local = {{0, 0}, {100, 0}, {40, 70}};
    std::vector<PointXY> reference;  // turned by a quarter to the right, twice as large
    for (const PointXY& p : local) reference.push_back({kX - 2 * p.Y, kY + 2 * p.X});
    const auto fit = FitSimilarityTransform(local, reference);
    ASSERT_TRUE(fit);
    const PointXY p = ApplySimilarityTransform(*fit, {10, 20});
    EXPECT_NEAR(p.X, kX - 40, 1e-8);
    EXPECT_NEAR(p.Y, kY + 20, 1e-8);
}

TEST(APrioriErrors, AreComputedOrConstant) {
    TSetup setup;
    setup.WyrMCentr = 0.003;
    setup.WyrMKier = 4e-5;
    setup.WyrMAz = 12e-5;
    setup.WyrMD1 = 0.004;
    setup.WyrMD2 = 0.012;
    setup.mk = 1e-5;
    setup.md = 0.07;
    const Punkt a{"1", 100, 100}, b{"2", 200, 100}, c{"3", 100, 200};
    const double at100 = 3e-5;  // centring

    EXPECT_DOUBLE_EQ(DistanceErrorAt(setup, 1000), 0.013);
    EXPECT_DOUBLE_EQ(DirectionErrorAt(setup, 100).Radians(), 5e-5);
    EXPECT_DOUBLE_EQ(AzimuthErrorAt(setup, a, b).Radians(), std::hypot(12e-5, at100));
    EXPECT_DOUBLE_EQ(AngleErrorAt(setup, a, b, c).Radians(), std::hypot(std::hypot(at100, at100), 4e-5 * std::sqrt(2)));
    EXPECT_DOUBLE_EQ(AngleErrorAt(setup, a, b, b).Radians(), std::hypot(at100, 4e-5 * std::sqrt(2)));
    const Punkt origin{"0"}, north{"5", 100, 0};
    EXPECT_DOUBLE_EQ(AzimuthErrorAt(setup, origin, north).Radians(), std::hypot(12e-5, at100));

    EXPECT_DOUBLE_EQ(DistanceErrorAt(setup, 0), 0.07);
    EXPECT_DOUBLE_EQ(DirectionErrorAt(setup, 0).Radians(), 1e-5);
    EXPECT_DOUBLE_EQ(AzimuthErrorAt(setup, a, std::nullopt).Radians(), 1e-5);
    EXPECT_DOUBLE_EQ(AngleErrorAt(setup, a, std::nullopt, c).Radians(), 1e-5);
    setup.WyrTypBledow = 0;
    EXPECT_DOUBLE_EQ(DistanceErrorAt(setup, 1000), 0.07);
    EXPECT_DOUBLE_EQ(DirectionErrorAt(setup, 100).Radians(), 1e-5);
    EXPECT_DOUBLE_EQ(AngleErrorAt(setup, a, b, c).Radians(), 1e-5);
}
