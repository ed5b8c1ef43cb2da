#include "APPS/Fieldor/core/geometry/Plane.h"

#include <gtest/gtest.h>

using namespace fieldor;

namespace {
constexpr double kPi = std::numbers::pi;
constexpr double kX = 5432100, kY = 7500200;  // where real jobs lie
}  // namespace

TEST(Plane, AzimuthsRunClockwiseFromNorth) {
    struct {
        double X, Y, azimuth;
    } const cases[] = {{10, 0, 0},          {0, 10, kPi / 2},      {-10, 0, kPi},
                       {0, -10, kPi * 1.5}, {10, -10, kPi * 1.75}, {0, 0, 0}};
    for (const auto& c : cases) EXPECT_DOUBLE_EQ(AzimuthXY(0, 0, c.X, c.Y).Radians(), c.azimuth);
    EXPECT_DOUBLE_EQ(AngleXY(0, 0, 5, 0, 0, 7).Radians(), kPi / 2);
    EXPECT_DOUBLE_EQ(AngleXY(0, 0, 0, 7, 5, 0).Radians(), kPi * 1.5);
    EXPECT_DOUBLE_EQ(AngleXY(0, 0, 5, 0, -7, 0).Radians(), kPi);
}

TEST(Plane, CirclesMeetToTheLeft) {
    const auto p = CircleCircleXY(kX, kY, 6, kX + 10, kY, 8);
    ASSERT_TRUE(p);
    EXPECT_NEAR(p->X, kX + 3.6, 1e-8);
    EXPECT_NEAR(p->Y, kY - 4.8, 1e-8);
    EXPECT_NEAR(CircleCircleXY(0, 0, 4, 10, 0, 6)->X, 4, 1e-9);  // they touch
    EXPECT_FALSE(CircleCircleXY(0, 0, 4, 10, 0, 5));
    EXPECT_FALSE(CircleCircleXY(0, 0, 20, 10, 0, 5));
    EXPECT_FALSE(CircleCircleXY(0, 0, 5, 0, 0, 5));
}

// Lines of every direction through one known point, seen from two others.
TEST(Plane, LinesMeetWhereverTheyRun) {
    for (int a = 0; a < 400; a += 25)
        for (int b = 0; b < 400; b += 25) {
            const Angle A = Angle::FromGon(a), B = Angle::FromGon(b);
            const auto p = LineIntersection(kX - 300 * std::cos(A.Radians()), kY - 300 * std::sin(A.Radians()), A,
                                            kX + 80 * std::cos(B.Radians()), kY + 80 * std::sin(B.Radians()), B);
            ASSERT_EQ(p.has_value(), a % 200 != b % 200) << a << " " << b;
            if (!p) continue;
            ASSERT_NEAR(p->X, kX, 1e-6) << a << " " << b;
            ASSERT_NEAR(p->Y, kY, 1e-6) << a << " " << b;
        }
}

TEST(Plane, OffsetsLieToTheRight) {
    const auto p = OffsetPoint(kX, kY, kX, kY + 50, 20, 3);
    EXPECT_NEAR(p->X, kX - 3, 1e-9);
    EXPECT_NEAR(p->Y, kY + 20, 1e-9);
    EXPECT_FALSE(OffsetPoint(kX, kY, kX, kY, 20, 3));
}

TEST(Plane, AreasAndMeans) {
    std::vector<PointXY> square = {{kX, kY}, {kX + 10, kY}, {kX + 10, kY + 10}, {kX, kY + 10.004}};
    RoundVertices(square, 2);
    EXPECT_DOUBLE_EQ(PolygonAreaXY(square), 100);
    std::ranges::reverse(square);
    EXPECT_DOUBLE_EQ(PolygonAreaXY(square), -100);
    EXPECT_EQ(PolygonAreaXY(std::span(square).first(2)), 0);

    const std::vector<Punkt> closed = {{.X = 1, .Y = 1}, {.X = 3, .Y = 1}, {.X = 2, .Y = 4}, {.X = 1, .Y = 1}};
    EXPECT_DOUBLE_EQ(MeanVertexPkt(closed).X, 2);
    EXPECT_DOUBLE_EQ(MeanVertexPkt(closed).Y, 2);
}

TEST(Plane, PointsSnapToSegments) {
    struct {
        const char* name;
        PointXY point, expected;
        bool snaps;
    } const cases[] = {{"beside it", {kX + 5, kY + 0.004}, {kX + 5, kY}, true},
                       {"too far beside it", {kX + 5, kY + 0.006}, {}, false},
                       {"a little beyond its end", {kX + 10.003, kY}, {kX + 10, kY}, true},
                       {"too far beyond its end", {kX - 0.006, kY}, {}, false}};
    for (const auto& c : cases) {
        const auto p = SnapToSegment(c.point.X, c.point.Y, kX, kY, kX + 10, kY, 0.005);
        ASSERT_EQ(p.has_value(), c.snaps) << c.name;
        if (!p) continue;
        EXPECT_LT(DistXY(p->X, p->Y, c.expected.X, c.expected.Y), 1e-9) << c.name;
    }
    EXPECT_TRUE(SnapToSegment(kX, kY + 0.004, kX, kY, kX, kY, 0.005));  // a segment without length
}

// Every segment of a star with its tips on a circle, against one from outside that ends at its middle.
TEST(Plane, SegmentsMeetAtTheirEndsWhateverTheirDirection) {
    const double X3 = kX - 37.1, Y3 = kY + 91.7;
    for (int i = 0; i < 360; ++i) {
        const double s = std::sin(i * kPi / 180), c = std::cos(i * kPi / 180);
        const auto p = SegmentIntersection(kX + c * 20, kY + s * 20, kX - c * 20, kY - s * 20, X3, Y3, kX, kY);
        ASSERT_TRUE(p) << i;
        ASSERT_LT(DistXY(p->X, p->Y, kX, kY), 1e-5) << i;
    }
    EXPECT_FALSE(SegmentIntersection(0, 0, 10, 0, 5, 0.001, 5, 8));
    EXPECT_FALSE(SegmentIntersection(0, 0, 10, 0, 0, 1, 10, 1));
    EXPECT_TRUE(SegmentIntersection(5, 0, 5, 0, 0, 0, 10, 0));  // a single point
}
