#include "APPS/Fieldor/levelling/Traverse.h"

#include <gtest/gtest.h>

#include <numbers>

using namespace fieldor;

namespace {

// What an instrument on each of the points would read between its neighbours, and the side to the next one.
TraverseLegs Measure(const std::vector<PointXY>& points) {
    TraverseLegs legs;
    for (size_t i = 1; i + 1 < points.size(); ++i) {
        const auto [before, at, next] = std::tie(points[i - 1], points[i], points[i + 1]);
        legs.push_back({AngleXY(at.X, at.Y, before.X, before.Y, next.X, next.Y), DistXY(at.X, at.Y, next.X, next.Y)});
    }
    return legs;
}

const std::vector<PointXY> kPoints = {{-50, 10}, {0, 0}, {120, 30}, {180, 150}, {150, 290}, {260, 400}};
Angle FirstAzimuth() { return AzimuthXY(kPoints[0].X, kPoints[0].Y, kPoints[1].X, kPoints[1].Y); }

void ExpectPoints(const std::vector<PointXY>& points, double tolerance) {
    ASSERT_EQ(points.size(), kPoints.size() - 1);
    for (size_t i = 0; i < points.size(); ++i) {
        EXPECT_NEAR(points[i].X, kPoints[i + 1].X, tolerance) << i;
        EXPECT_NEAR(points[i].Y, kPoints[i + 1].Y, tolerance) << i;
    }
}

}  // namespace

TEST(Traverse, MeasuredPointsAreFoundAgain) {
    TraversePath path = WalkTraverse(kPoints[1], FirstAzimuth(), Measure(kPoints));
    ExpectPoints(path.points, 1e-9);

    path = WalkTraverse(kPoints[1], Angle::FromGon(77), Measure(kPoints));
    for (PointXY& point : path.points) point = {point.X * 1.001, point.Y * 1.001};
    path.points.front() = kPoints[1];
    ASSERT_TRUE(FitBetweenEnds(kPoints.back(), path.points));
    ExpectPoints(path.points, 1e-9);
    EXPECT_FALSE(FitBetweenEnds({5, 5}, path.points = {{1, 1}, {2, 2}, {1, 1}}));
}

TEST(Traverse, MisclosuresAreSpreadWhole) {
    const TraverseLegs legs = Measure(kPoints);
    const Angle misclosure = Angle::FromGon(0.01);
    const double last = 80;
    const TraverseLegs corrected = WithAnglesCorrected(legs, misclosure, last);
    double given = 0;
    for (size_t i = 0; i < legs.size(); ++i) {
        const double share = (corrected[i].left - legs[i].left).Gon();
        EXPECT_NEAR(share * legs[i].d, (corrected[0].left - legs[0].left).Gon() * legs[0].d, 1e-9);
        given += share;
    }
    EXPECT_NEAR(given + (corrected[0].left - legs[0].left).Gon() * legs[0].d / last, 0.01, 1e-9);

    std::vector<PointXY> points = {{0, 0}, {10, 0}, {10, 30}};
    CloseOn({10.4, 29.6}, points, std::array{10.0, 30.0});
    EXPECT_NEAR(points[1].X, 10.1, 1e-9);
    EXPECT_NEAR(points[1].Y, -0.1, 1e-9);
    EXPECT_NEAR(points[2].X, 10.4, 1e-9);
    EXPECT_NEAR(points[2].Y, 29.6, 1e-9);
}

TEST(Traverse, HeightsTakeAStepEach) {
    const struct {
        int points;
        double misclosure, step;
        std::vector<double> corrections;
    } cases[] = {
        {2, 0.005, 0.002, {0.002, 0.005}},
        {4, 0.003, 0.001, {0.001, 0.002, 0.003, 0.003}},
        {3, -0.006, -0.002, {-0.002, -0.004, -0.006}},
        {1, 0.01, 0.01, {0.01}},
        {0, 0.01, 0.01, {}},
    };
    for (const auto& c : cases) {
        const auto corrections = HeightCorrections(c.points, c.misclosure, c.step);
        ASSERT_EQ(corrections.size(), c.corrections.size());
        for (size_t i = 0; i < corrections.size(); ++i) EXPECT_NEAR(corrections[i], c.corrections[i], 1e-12) << i;
    }
}

TEST(Traverse, AllowedMisclosures) {
    EXPECT_NEAR(AllowedAngleMisclosure(4, 1200).Degrees() * 3600, 120, 1e-9);
    EXPECT_NEAR(AllowedAngleMisclosure(4, 1200.1).Degrees() * 3600, 60, 1e-9);
    EXPECT_EQ(AllowedLinearMisclosure(0, 100), 0);
    // 30″ across 1000 m are 0.1454 m; with 3 sides 20/36 of its square.
    EXPECT_NEAR(AllowedLinearMisclosure(3, 1000), std::sqrt(0.021154 * 20 / 36 + 0.03481 + 0.01), 1e-5);
}

TEST(Traverse, WhatIsNeededDependsOnTheEnds) {
    const Angle angle = Angle::FromGon(100);
    const TraverseRow whole{angle, 10, 0.1}, angleOnly{angle}, none, sideOnly{{}, 10, 0.1};
    using enum TraverseTie;
    const struct {
        std::vector<TraverseRow> rows;
        TraverseTie tie;
        const char* missing;
    } cases[] = {
        {{whole, none}, Start, ""},
        {{whole, sideOnly, none}, Start, "1 Nie wprowadzono kąta"},
        {{whole, angleOnly, none}, Start, "1 Nie wprowadzono boku"},
        {{whole, none}, BothEnds, "1 Nie wprowadzono kąta"},
        {{whole, angleOnly}, BothEnds, ""},
        {{whole, angleOnly}, EndPoint, "1 Nie wprowadzono boku"},
        {{whole, {angle, 10}}, EndPoint, "1 Nie wprowadzono przewyższenia dH"},
        {{whole, {angle, 0, 0}}, EndPoint, "1 Nie wprowadzono boku"},
        {{sideOnly, whole, none}, PointsOnly, ""},
        {{sideOnly, sideOnly, none}, PointsOnly, "1 Nie wprowadzono kąta"},
    };
    for (const auto& c : cases) {
        const auto fault = FindMissing(c.rows, c.tie, true);
        EXPECT_EQ(fault ? (QString::number(fault->row) + u' ' + fault->text).toStdString() : "", c.missing);
    }
}
