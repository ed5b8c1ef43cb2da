#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/Polygons.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

using namespace cad;

namespace {

constexpr double kPi = std::numbers::pi;
// Where Polish coordinates lie; a fault of rounding shows here and not at the origin.
constexpr TCadPoint3D kFar{5500000, 7500000, 0};

TCadPoint3D Far(double x, double y, double z = 0) { return {kFar.X + x, kFar.Y + y, z}; }
bool IsNear(const TCadPoint3D& a, const TCadPoint3D& b) { return a.EqualsWithin(b, 1e-6); }

}  // namespace

TEST(Angles, AreBroughtIntoOneTurn) {
    const struct {
        const char* name;
        double angle, positive, aroundZero;
    } cases[] = {
        {"three quarters", 1.5 * kPi, 1.5 * kPi, -0.5 * kPi},
        {"negative", -0.5 * kPi, 1.5 * kPi, -0.5 * kPi},
        {"half a turn", kPi, kPi, kPi},
        {"half a turn back", -kPi, kPi, kPi},
        {"several turns", 9 * kPi / 2, kPi / 2, kPi / 2},
        {"a rounding below zero", -1e-20, 0, 0},
    };
    for (const auto& c : cases) {
        EXPECT_NEAR(NormalizeAngle(c.angle), c.positive, 1e-12) << c.name;
        EXPECT_NEAR(NormalizeAngleAroundZero(c.angle), c.aroundZero, 1e-12) << c.name;
    }
    EXPECT_NEAR(MeanAngle(std::array{0.1, 2 * kPi - 0.3, 0.2}), 0, 1e-12);
    EXPECT_NEAR(MeanAngle(std::array{1.0, 2.0, 6.0}), NormalizeAngle(1.5 + (6.0 - 2 * kPi - 1.5) / 3), 1e-12);
}

TEST(Lines, CrossWhereTheyShould) {
    const struct {
        const char* name;
        TCadPoint3D p1, p2, p3, p4;
        CrossingCode code;
        TCadPoint3D crossing;
    } cases[] = {
        {"diagonals", {0, 0}, {2, 2}, {0, 2}, {2, 0}, CrossingCode::OnBoth, {1, 1}},
        {"beyond both", {0, 0}, {1, 1}, {3, 0}, {2, 1}, CrossingCode::OnNeither, {1.5, 1.5}},
        {"on the y axis", {0, -1}, {0, 1}, {-1, 0}, {1, 0}, CrossingCode::OnBoth, {0, 0}},
        {"north-south against slanted", {3, 0}, {3, 9}, {0, 0}, {9, 3}, CrossingCode::OnBoth, {3, 1}},
        {"only on the first", {0, 0}, {4, 0}, {2, 1}, {2, 3}, CrossingCode::OnFirst, {2, 0}},
        {"only on the second", {2, 1}, {2, 3}, {0, 0}, {4, 0}, CrossingCode::OnSecond, {2, 0}},
        {"touching in the middle", {0, 0}, {4, 0}, {2, 0}, {2, 3}, CrossingCode::OnBoth, {2, 0}},
        {"common end", {0, 0}, {4, 0}, {4, 0}, {5, 3}, CrossingCode::OnBoth, {4, 0}},
        {"parallel", {0, 0}, {4, 1}, {0, 1}, {4, 2}, CrossingCode::Parallel, {}},
        {"overlapping", {0, 0}, {3, 1}, {1.5, 0.5}, {6, 2}, CrossingCode::Parallel, {}},
        {"no length", {1, 1}, {1, 1}, {0, 0}, {2, 2}, CrossingCode::Parallel, {}},
    };
    for (const auto& c : cases)
        for (const double turn : {0.0, 0.1, kPi / 2, 2.0, 4.5}) {
            const auto place = [&](TCadPoint3D p) { return p.RotateAboutOrigin(turn).Add(kFar); };
            const LineCrossing found = IntersectLines(place(c.p1), place(c.p2), place(c.p3), place(c.p4));
            EXPECT_EQ(found.Code, c.code) << c.name << " turned by " << turn;
            if (c.code == CrossingCode::Parallel) continue;
            EXPECT_TRUE(IsNear(found.Point, place(c.crossing))) << c.name << " turned by " << turn;
        }
    EXPECT_DOUBLE_EQ(IntersectLines({0, 0, 10}, {4, 0, 30}, {1, -1, 0}, {1, 1, 0}).Point.Z, 15);
}

TEST(Segments, MeetWhenTheyHaveAPointInCommon) {
    const struct {
        const char* name;
        TCadPoint3D p3, p4;  // against (0, 0) - (4, 2)
        bool meet;
    } cases[] = {
        {"crossing", {0, 2}, {4, 0}, true},
        {"overlapping", {2, 1}, {8, 4}, true},
        {"one inside the other", {1, 0.5}, {2, 1}, true},
        {"touching an end", {4, 2}, {4, 9}, true},
        {"apart on one line", {6, 3}, {8, 4}, false},
        {"parallel", {0, 1}, {4, 3}, false},
        {"beside, ranges overlap", {3, 0}, {4, 1}, false},
        {"a point on it", {2, 1}, {2, 1}, true},
        {"a point beside it", {2, 1.5}, {2, 1.5}, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(SegmentsIntersect(Far(0, 0), Far(4, 2), Far(c.p3.X, c.p3.Y), Far(c.p4.X, c.p4.Y)), c.meet) << c.name;
        EXPECT_EQ(SegmentsIntersect(Far(c.p4.X, c.p4.Y), Far(c.p3.X, c.p3.Y), Far(0, 0), Far(4, 2)), c.meet) << c.name;
    }
    EXPECT_FALSE(SegmentCrossesRect({1, 1}, {2, 2}, {0, 0}, {3, 3}));
    EXPECT_TRUE(SegmentCrossesRect({1, 1}, {2, 9}, {3, 3}, {0, 0}));
}

TEST(Segments, StationAndOffsetLeadBackToThePoint) {
    const TCadPoint3D a = Far(10, 20, 100), b = Far(40, 60, 150);
    const auto [station, offset] = StationOffset(Far(6, 23), a, b);
    EXPECT_NEAR(station, 0, 1e-8);
    EXPECT_NEAR(offset, 5, 1e-8);  // on the left
    EXPECT_TRUE(IsNear(PointFromStationOffset(a, b, 25, -5), Far(29, 37, 125)));
    EXPECT_TRUE(IsNear(PointAtDistance(a, b, -5), Far(7, 16, 95)));
    EXPECT_DOUBLE_EQ(InterpolateZOnSegment(Far(25, 40), a, b), 125);
    EXPECT_EQ(StationOffset(Far(13, 24), a, a).Offset, 5);
    // 2 cm beside the middle of a long line is not on it.
    EXPECT_FALSE(IsOnSegment(Far(0, 0), Far(1000, 0), Far(500, 0.02)));
    EXPECT_TRUE(IsOnSegment(Far(0, 0), Far(1000, 0), Far(500, 0.000001)));
}

TEST(Arcs, FromBulgeAndFromThreePointsAgree) {
    for (const double bulge : {-3.0, -1.0, -0.2, 0.001, 0.4, 1.0, 2.5})
        for (const double turn : {0.0, 1.0, 3.0, 5.0}) {
            const TCadPoint3D p1 = kFar, p2 = PolarDelta(turn, 20).Add(kFar);
            const TCadPoint3D middle = BulgeArcMidPoint(p1, p2, bulge);
            const auto arc = ArcFromBulge(p1, p2, bulge), same = ArcFromThreePoints(p1, middle, p2);
            ASSERT_TRUE(arc && same);
            EXPECT_NEAR(arc->Sweep, 4 * std::atan(bulge), 1e-12);
            EXPECT_NEAR(same->Sweep, arc->Sweep, 1e-6);
            EXPECT_NEAR(same->Radius / arc->Radius, 1, 1e-5);
            EXPECT_TRUE(IsNear(arc->At(arc->Start), p1));
            EXPECT_TRUE(IsNear(arc->At(arc->Start + arc->Sweep / 2), middle));
            EXPECT_TRUE(IsNear(arc->At(arc->Start + arc->Sweep), p2));
        }
    const auto circle = ArcFromThreePoints({0, 0}, {2, 0}, {0, 0});
    ASSERT_TRUE(circle);
    EXPECT_TRUE(IsNear(circle->Center, {1, 0}));
    EXPECT_DOUBLE_EQ(circle->Start, kPi);
    EXPECT_DOUBLE_EQ(circle->Sweep, 2 * kPi);
    EXPECT_FALSE(ArcFromThreePoints(Far(0, 0), Far(0, 5), Far(0, 9)));
    EXPECT_FALSE(ArcFromThreePoints(Far(0, 0), Far(0, 0), Far(0, 9)));
    for (const double bulge : {0.0, 1e-17}) EXPECT_FALSE(ArcFromBulge({0, 0}, {5, 0}, bulge));
}

TEST(Arcs, BecomeChordsWithinTheDeviation) {
    EXPECT_EQ(ArcToPolyline({{}, 10, 0, kPi / 3}, 1).size(), 4u);
    EXPECT_LT(ArcToPolyline({{}, 7.5e23, 0, 1}, 0.01).size(), 1e6);
    for (const double deviation : {0.5, 0.01, 0.0}) {
        const auto points = BulgeArcToPolyline({0, 0, 5}, {100, 0, 7}, -0.7, deviation);
        const auto arc = ArcFromBulge({0, 0}, {100, 0}, -0.7);
        EXPECT_EQ(points.front(), (TCadPoint3D{0, 0, 5}));
        EXPECT_EQ(points.back(), (TCadPoint3D{100, 0, 7}));
        for (std::size_t i = 1; i < points.size(); ++i)
            EXPECT_LE(arc->Radius - MidPoint(points[i - 1], points[i]).DistanceHorizontal(arc->Center),
                      std::max(deviation, 1e-5) + 1e-9);
    }
    const auto circle = ArcToPolyline({{1, 2}, 3, 0.3, 0}, 10);
    EXPECT_EQ(circle.size(), 18u);
    EXPECT_EQ(circle.front(), circle.back());
}

TEST(Arcs, ExtentAndCrossingsHoldForEveryPointOfTheArc) {
    std::mt19937 random(7);
    std::uniform_real_distribution<double> any(-2 * kPi, 2 * kPi);
    for (int round = 0; round < 200; ++round) {
        const Arc arc{kFar, 10, any(random), any(random)};
        TCadPoint3D min = arc.At(arc.Start), max = min;
        for (int i = 0; i <= 2000; ++i) {
            const TCadPoint3D p = arc.At(arc.Start + arc.Sweep * i / 2000);
            min = {std::min(min.X, p.X), std::min(min.Y, p.Y)};
            max = {std::max(max.X, p.X), std::max(max.Y, p.Y)};
        }
        const auto [low, high] = ArcBoundingBox(arc);
        EXPECT_TRUE(low.EqualsWithin(min, 1e-3) && high.EqualsWithin(max, 1e-3)) << arc.Start << " " << arc.Sweep;
        const TCadPoint3D inside = arc.At(arc.Start + arc.Sweep / 3);
        EXPECT_TRUE(ArcCrossesSegment(arc, kFar, PointAtDistance(kFar, inside, 11)));
        EXPECT_TRUE(ArcCrossesSegment(arc, kFar, arc.At(arc.Start)));
        const TCadPoint3D opposite = arc.At(arc.Start + arc.Sweep / 2 + kPi);
        EXPECT_FALSE(ArcCrossesSegment(arc, kFar, PointAtDistance(kFar, opposite, 11)));
    }
    EXPECT_EQ(CircleLineIntersections(kFar, 10, Far(-5, 10), Far(5, 10)).size(), 1u);
    EXPECT_EQ(CircleLineIntersections(kFar, 10, Far(-5, 10.001), Far(5, 10.001)).size(), 0u);
    EXPECT_EQ(CircleSegmentIntersections(kFar, 10, Far(0, 0), Far(20, 0)), (TCadPoint3DArray{Far(10, 0)}));
}

TEST(Polylines, StationRunsAlongTheWholeLine) {
    const TCadPoint3DArray line{{0, 0, 10}, {10, 0, 20}, {10, 10, 20}};  // east, then north
    const struct {
        const char* name;
        TCadPoint3D p;
        int index;
        double station, offset;
    } cases[] = {
        {"left of the first", {4, 2}, 1, 4, 2},      {"right of the second", {13, 6}, 2, 16, -3},
        {"before the start", {-3, 1}, 1, -3, 1},     {"beyond the end", {9, 14}, 2, 24, 1},
        {"outside the corner", {13, -4}, 2, 10, -5},
    };
    for (const auto& c : cases) {
        const PolylineStation found = PolylineStationOffset(line, c.p);
        EXPECT_EQ(found.Index, c.index) << c.name;
        EXPECT_NEAR(found.Station, c.station, 1e-9) << c.name;
        EXPECT_NEAR(found.Offset, c.offset, 1e-9) << c.name;
    }
    const TCadPoint3DArray right{{0, 0}, {10, 0}, {10, -10}};  // the same corner turned the other way
    EXPECT_NEAR(PolylineStationOffset(right, {13, 4}).Offset, 5, 1e-9);

    EXPECT_NEAR(*ChainageOfPointOnPolyline(line, {10, 3}), 13, 1e-9);
    EXPECT_FALSE(ChainageOfPointOnPolyline(line, {5, 0.0001}));
    EXPECT_EQ(PointAtChainage(line, 5).Point, (TCadPoint3D{5, 0, 15}));
    EXPECT_EQ(PointAtChainage(line, 20).Index, 2);
    EXPECT_EQ(PointAtChainage(line, 21).Index, -1);
}

TEST(Polylines, KnowTheirNeighbours) {
    const TCadPoint3DArray line{{0, 0}, {10, 0}, {20, 5}, {30, 5}}, below{{1, -3}, {12, -2}, {31, 1}};
    const TCadPoint3DArray belowBack(below.rbegin(), below.rend());
    EXPECT_TRUE(PolylinesRunAlike(below, line));
    EXPECT_FALSE(PolylinesRunAlike(belowBack, line));
    EXPECT_TRUE(IsPolylineRightOf(below, line));
    EXPECT_FALSE(IsPolylineRightOf(belowBack, line));  // seen that way it lies on the left
    EXPECT_FALSE(IsPolylineRightOf(line, below));
    EXPECT_EQ(NearestPointOnPolyline(line, {12, -9}, Side::Left).Index, -1);
    EXPECT_EQ(NearestPointOnPolyline(line, {5, 2}).Point, (TCadPoint3D{5, 0}));
}

TEST(Polylines, AreCutByRaysInEveryDirection) {
    const TCadPoint3DArray square{Far(-10, -10), Far(10, -10), Far(10, 10), Far(-10, 10)};
    for (int i = 0; i < 360; i += 5) {
        const double direction = i * kPi / 180;
        ASSERT_EQ(LinePolylineIntersections({square, true}, kFar, direction, true).size(), 1u) << i;
        ASSERT_EQ(LinePolylineIntersections({square, true}, kFar, direction, false).size(), 2u) << i;
        const auto hit = NearestLineIntersection({square, true}, kFar, direction, true);
        EXPECT_NEAR(std::cos(kFar.AzimuthTo(*hit) - direction), 1, 1e-12) << i;
    }
}

TEST(Polygons, SharedEdgesBelongToOneOfThem) {
    // A fan of triangles around a point: every place is in exactly one, also on their edges.
    TCadPoint3DArray rim;
    for (int i = 0; i < 7; ++i) rim.push_back(PolarDelta(i * 2 * kPi / 7 + 0.2, 50).Add(kFar));
    for (int i = 0; i < 7; ++i)
        for (int step = 1; step < 40; ++step) {
            const TCadPoint3D p = PointAtDistance(kFar, rim[i], step);
            int owners = 0;
            for (int k = 0; k < 7; ++k) {
                const TCadPoint3DArray triangle{kFar, rim[k], rim[(k + 1) % 7]};
                owners += PointInPolygon(triangle, p);
                EXPECT_EQ(PointInPolygon(triangle, p), PolygonTester(triangle).Contains(p));
            }
            EXPECT_EQ(owners, 1);
        }
}

TEST(Polygons, LabelsStandInside) {
    const TCadPoint3DArray shapes[] = {
        {Far(0, 0), Far(30, 0), Far(30, 30), Far(27, 30), Far(27, 3), Far(0, 3)},                          // L
        {Far(0, 0), Far(20, 0), Far(20, 20), Far(17, 20), Far(17, 3), Far(3, 3), Far(3, 20), Far(0, 20)},  // U
        {Far(0, 0), Far(10, 4), Far(20, 0), Far(10, 5)},                                                   // boomerang
    };
    for (const auto& shape : shapes)
        for (double turn = 0; turn < 6; turn += 0.25) {
            TCadPoint3DArray turned = shape;
            for (TCadPoint3D& p : turned) p.RotateAbout(kFar, turn);
            EXPECT_TRUE(PointInPolygon(turned, *PolygonLabelPoint(turned))) << shape.size() << " turned by " << turn;
        }
    // 30 x 3 and 3 x 27 together: their centres weighted by area.
    const TCadPoint3D centroid = *PolygonCentroid(shapes[0]);
    EXPECT_TRUE(IsNear(centroid, Far((90 * 15 + 81 * 28.5) / 171, (90 * 1.5 + 81 * 16.5) / 171)));
}

TEST(Polygons, OverlapAndRightAngles) {
    const TCadPoint3DArray square{{0, 0}, {10, 0}, {10, 10}, {0, 10}}, inner{{4, 4}, {5, 4}, {5, 5}};
    const TCadPoint3DArray cross{{4, -5}, {6, -5}, {6, 15}, {4, 15}}, apart{{11, 0}, {20, 0}, {20, 9}};
    EXPECT_TRUE(PolygonsOverlap(square, inner) && PolygonsOverlap(inner, square) && PolygonsOverlap(square, cross));
    EXPECT_FALSE(PolygonsOverlap(square, apart));
    const TCadPoint3D quad[4] = {{0, 0}, {10, 0}, {10, 5}, {0, 5}}, skew[4] = {{0, 0}, {10, 0}, {12, 5}, {2, 5}};
    EXPECT_TRUE(IsRectangularQuad(quad, 1));
    EXPECT_FALSE(IsRectangularQuad(skew, 1));
}
