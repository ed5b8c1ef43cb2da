/*
 * Tests the fitting of crane rails from lengths measured at stations along the track, and the
 * lifts that level the rails. FitRails puts a line through the sums of the three lengths and
 * another through the middles; PlaceOfRails then uses the first line to place both rails at a
 * station. Lifts take a separate path, from ExtremesOf through HighestOf to LiftOf.
 */
#include "APPS/Fieldor/measurements/CraneRails.h"

#include <gtest/gtest.h>

#include <Eigen/Dense>
#include <random>

using namespace fieldor;

TEST(CraneRails, MisclosuresAreSharedEqually) {
    const RailStation stations[] = {{0, 5, 20, 5}, {10, 5, 20.003, 5}, {20, 5, 20, 5}};
    const auto fit = FitRails(stations);
    ASSERT_TRUE(fit);
    EXPECT_NEAR(fit->between.slope, 0, 1e-12);
    // The sums are 30, 30.003 and 30, so the level line lies at their mean, 30.001. The residuals
    // 0.001, -0.002 and 0.001 have squares adding up to 6e-6.
    EXPECT_NEAR(fit->between.intercept, 30.001, 1e-9);
    EXPECT_NEAR(fit->mp, std::sqrt(6e-6 / 3), 1e-9);
    const RailPlace place = PlaceOfRails(stations[1], fit->between);
    EXPECT_NEAR(*place.V, -0.002, 1e-9);
    // Each of the three lengths takes a third of the misclosure, so the right rail, two lengths
    // along, carries two thirds.
    EXPECT_NEAR(*place.Yl, 5 - 0.002 / 3, 1e-9);
    EXPECT_NEAR(*place.Yp, *place.Yl + 20.003 - 0.002 / 3, 1e-9);
}

// Both lines again from the normal equations, far from the beginning of the chainage.
TEST(CraneRails, AgreesWithADenseSolution) {
    std::mt19937 random{367};
    std::normal_distribution<double> error(0, 0.002);
    const int n = 30;
    std::vector<RailStation> stations;
    Eigen::MatrixX2d A(n, 2);
    Eigen::VectorXd sums(n), middles(n);
    for (int i = 0; i < n; ++i) {
        const double x = 250000 + 6.0 * i;
        stations.push_back({x, 4 + 0.001 * i + error(random), 22 + error(random), 3 + error(random)});
        // Chainages are reduced by 250000 to keep the dense system well conditioned; the
        // comparison below adds it back.
        A.row(i) << x - 250000, 1;
        sums[i] = *stations[i].a + *stations[i].r + *stations[i].b;
    }
    stations.push_back({0, {}, 22, 3});  // not complete: takes no part
    const auto fit = FitRails(stations);
    ASSERT_TRUE(fit);
    const Eigen::Vector2d between = A.colPivHouseholderQr().solve(sums);
    const Eigen::VectorXd v = A * between - sums;
    // With v / 3 added to each length, the middle moves by v / 3 for the first and half of v / 3
    // for the second, which makes v / 2.
    for (int i = 0; i < n; ++i) middles[i] = *stations[i].a + *stations[i].r / 2 + v[i] / 2;
    const Eigen::Vector2d axis = A.colPivHouseholderQr().solve(middles);
    // These are the first and last complete stations (6 * 29 = 174); agreeing at both ends fixes
    // slope and intercept.
    for (const double x : {0.0, 174.0}) {
        EXPECT_NEAR(fit->between.At(250000 + x), between[0] * x + between[1], 1e-8);
        EXPECT_NEAR(fit->axis.At(250000 + x), axis[0] * x + axis[1], 1e-8);
    }
    EXPECT_NEAR(fit->mp, std::sqrt(v.squaredNorm() / ((n - 2.0) * n)), 1e-9);
}

TEST(CraneRails, NeedsTwoChainages) {
    const RailStation one{5, 5, 20, 5}, other{9, 5, 20.01, 5}, incomplete{7, 5, 20, {}};
    EXPECT_FALSE(FitRails(std::vector{one, incomplete}));
    EXPECT_FALSE(FitRails(std::vector{one, one, one}));
    // Two stations fit exactly, and the divisor (n - 2) * n is zero, so the result must be a plain
    // 0 and not 0 / 0.
    EXPECT_EQ(FitRails(std::vector{one, other})->mp, 0);
}

TEST(CraneRails, TwoLengthsTellBothRails) {
    const RailLine between{0, 30};
    const auto places = [&](const RailStation& s) {
        const RailPlace p = PlaceOfRails(s, between);
        return std::pair(p.Yl, p.Yp);
    };
    using Value = std::optional<double>;
    // The line gives 30 for the sum, so the absent length is 30 - 20 - 4 = 6.
    EXPECT_EQ(places({0, {}, 20, 4}), std::pair(Value(6), Value(26)));
    EXPECT_EQ(places({0, 5, {}, 4}), std::pair(Value(5), Value(26)));
    EXPECT_EQ(places({0, 5, 20, {}}), std::pair(Value(5), Value(25)));
    EXPECT_EQ(places({0, {}, 20, {}}), std::pair(Value(), Value()));
}

TEST(CraneRails, RailsAreRaisedToTheHighestPoint) {
    const std::vector<RailStation> heights = {{0, {}, {}, {}, 10, 10.003}, {5, {}, {}, {}, 10.005, 10.003}, {9}};
    std::vector<RailStation> readings = heights;
    // A reading grows as the point gets lower, so the highest point has the smallest reading, and
    // both kinds must give the same lifts.
    for (RailStation& s : readings)
        for (auto* value : {&s.Hl, &s.Hp})
            if (*value) *value = 12 - **value;
    const auto lift = [](const std::vector<RailStation>& stations, RailHeights kind, bool sameLevel) {
        const RailPair highest = HighestOf(ExtremesOf(stations), kind, sameLevel);
        std::string text;
        for (const RailStation& s : stations) {
            const RailPair p = LiftOf(s, highest, kind);
            for (const auto& value : {p.left, p.right})
                text += value ? std::to_string(std::lround(*value * 1000)) + ' ' : "- ";
        }
        return text;
    };
    for (const auto& [stations, kind] :
         {std::pair{heights, RailHeights::Heights}, std::pair{readings, RailHeights::Readings}}) {
        // In millimetres, left then right for each station. On one level all rise to 10.005;
        // otherwise the right rail keeps its own highest point, 10.003, and needs no lift.
        EXPECT_EQ(lift(stations, kind, true), "5 2 0 2 - - ");
        EXPECT_EQ(lift(stations, kind, false), "5 0 0 0 - - ");
    }
}
