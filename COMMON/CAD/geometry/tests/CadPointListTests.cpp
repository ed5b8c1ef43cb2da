#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/geometry/Vectors.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

using namespace cad;
using namespace cad::TPointListTools;

namespace {

const TCadPoint3DArray kSquare{{0, 0}, {0, 1}, {1, 1}, {1, 0}};  // clockwise

TPointList List(const TCadPoint3DArray& points) { return TPointList(points); }

}  // namespace

TEST(PointList, EditsItsPointsAndRefusesForeignIndexes) {
    TPointList list;
    list.AddPoint(1, 2);
    list.InsertPoint(1, {5, 6, 7});
    list.InsertPoint(0, 0, 0, 9);
    EXPECT_EQ(List({{0, 0, 9}, {1, 2, 0}, {5, 6, 7}}).Get_Item(1), list.Get_Item(1));
    const auto revision = list.Revision();
    EXPECT_THROW(list.InsertPoint(4, {}), std::out_of_range);
    EXPECT_THROW(list.SetX(3, 1), std::out_of_range);
    EXPECT_THROW(TPointList().FirstPoint(), std::out_of_range);
    EXPECT_EQ(list.Revision(), revision);
    list.AddPointList(list);
    list.Reverse();
    EXPECT_EQ(list.Count(), 6);
    EXPECT_EQ(list.FirstPoint(), (TCadPoint3D{5, 6, 7}));
    EXPECT_GT(list.Revision(), revision);
}

TEST(PointList, GivesTheFirstOfEquallyNearPoints) {
    const TPointList list(kSquare);
    EXPECT_EQ(list.GetHorizontalClosestPoint({0.5, 0.5}), list.data());
    EXPECT_EQ(TPointList().GetHorizontalClosestPoint({}), nullptr);
    TPointList box;
    box.WithBoundingBox({0, 0, 1}, {2, 3, 5});
    EXPECT_TRUE(Equals(box, TCadPoint3DArray{{0, 0, 1}, {0, 3, 1}, {2, 3, 5}, {2, 0, 5}}, false));
}

TEST(PointListTools, AreaIsPositiveClockwiseAndExactFarFromTheOrigin) {
    EXPECT_EQ(Area(kSquare), 1);
    EXPECT_EQ(Area(TCadPoint3DArray(kSquare.rbegin(), kSquare.rend())), -1);
    TPointList parcel(kSquare);
    parcel.AddPoint(parcel.FirstPoint());
    Translate(parcel, {5500000.25, 7500000.75, 0});
    EXPECT_EQ(parcel.Area(), 1);
    EXPECT_EQ(Area({}), 0);
}

TEST(PointListTools, PointsOnEdgesAndVertices) {
    EXPECT_TRUE(List(kSquare).IsPointInPolygon(0, 0.5));
    EXPECT_FALSE(List(kSquare).IsPointInPolygon(1, 0.5));
    EXPECT_TRUE(IsPointsInPolygon(kSquare, kSquare));
    EXPECT_TRUE(IsPointsInPolygon(kSquare, {}));
    EXPECT_FALSE(IsSomePointsInPolygon(kSquare, TCadPoint3DArray{{2, 2}, {1, 0.5}}));
    const struct {
        const char* name;
        TCadPoint3DArray line;
        bool inside;
    } cases[] = {
        {"inside", {{0.2, 0.2}, {0.8, 0.8}}, true},
        {"outside", {{2, 2}, {3, 3}}, false},
        {"leaving and coming back", {{0.2, 0.2}, {0.5, 3}, {0.8, 0.2}}, false},
        {"touching an edge", {{0.2, 0.2}, {1, 0.5}}, false},
    };
    for (const auto& c : cases) EXPECT_EQ(IsPolylineInPolygon(kSquare, c.line), c.inside) << c.name;
}

TEST(PointListTools, LinesCrossInTheOrderOfTheFirst) {
    const TCadPoint3DArray zigzag{{0, -1}, {1, 1}, {2, -1}, {3, 1}}, axis{{10, 0}, {-10, 0}};
    EXPECT_TRUE(Equals(PolylinesIntersections(zigzag, axis, false, false),
                       TCadPoint3DArray{{0.5, 0}, {1.5, 0}, {2.5, 0}}, false));
    EXPECT_EQ(PolylinesIntersections(axis, zigzag, false, true).size(), 4u);
    EXPECT_TRUE(PolylinesIntersect(axis, zigzag, false, false));
    // Only the closing segment crosses.
    const TCadPoint3DArray hook{{0, 0}, {0, 5}, {5, 5}};
    EXPECT_FALSE(IsIntersectVector(hook, 1, 4, 4, 1, false));
    EXPECT_TRUE(IsIntersectVector(hook, 1, 4, 4, 1, true));
    EXPECT_TRUE(IsIntersectRect(hook, 1, 1, 2, 3, true));
}

TEST(PointListTools, NearestPlaceOnALine) {
    const TCadPoint3DArray line{{0, 0, 0}, {10, 0, 20}};
    const auto foot = *GetHorizontalClosestProjectedPoint(line, {5, 3}, false);
    EXPECT_EQ(foot.Point, (TCadPoint3D{5, 0, 10}));
    EXPECT_TRUE(foot.Is_Projected);
    EXPECT_EQ(foot.SegmentIndex, 1);
    EXPECT_EQ(foot.DistanceFromRef, 3);
    const auto vertex = *GetHorizontalClosestProjectedPoint(line, {12, 1}, false);
    EXPECT_EQ(vertex.Point, line[1]);
    EXPECT_FALSE(vertex.Is_Projected);
    EXPECT_EQ(vertex.SegmentIndex, 2);
    EXPECT_EQ(vertex.DistanceFromSegmentBegin, 10);
    const auto closing = *GetHorizontalClosestProjectedPoint(kSquare, {0.5, -1}, true);
    EXPECT_EQ(closing.DistanceFromBegin, 3.5);
    EXPECT_FALSE(GetHorizontalClosestProjectedPoint({}, {}, true));
}

TEST(PointListTools, ChainageFindsWhatLengthMeasured) {
    TCadPoint3DArray line;
    for (int i = 0; i < 100; ++i) line.push_back({5500000 + i * 0.1, 7500000 + std::sin(i), i * 1.0});
    EXPECT_FALSE(GetHorizontalProjectedPoint(line, 0, false));
    const auto last = GetHorizontalProjectedPoint(line, LengthHorizontal(line, false), false);
    ASSERT_TRUE(last);
    EXPECT_TRUE(SameCadPoint3D(last->Point, line.back()));
    EXPECT_EQ(last->SegmentIndex, 98);
    EXPECT_EQ(LengthHorizontal(TCadPoint3DArray{{1, 1}}, true), 0);
    EXPECT_EQ(LengthHorizontal(TCadPoint3DArray{{0, 0}, {3, 4}}, true), 10);
}

TEST(PointListTools, SimplifyingStaysWithinTheTolerance) {
    const struct {
        const char* name;
        TCadPoint3DArray line;
        bool isClosed;
        double tolerance;
        int left;
    } cases[] = {
        {"within", {{0, 0}, {5, 0.05}, {10, 0}}, false, 0.1, 2},
        {"beyond", {{0, 0}, {5, 0.05}, {10, 0}}, false, 0.01, 3},
        {"exactly", {{0, 0}, {5, 0.125}, {10, 0}}, false, 0.125, 2},
        {"there and half way back", {{0, 0}, {10, 0}, {5, 0}}, false, 0.1, 3},
        {"closing vertex", {{0, 0}, {10, 0}, {10, 10}, {0, 10}, {0, 5}}, true, 0.1, 4},
    };
    for (const auto& c : cases) {
        TPointList line(c.line);
        const bool removed = SimplifyPolyline(line, c.isClosed, c.tolerance);
        EXPECT_EQ(removed, c.left < int(c.line.size())) << c.name;
        EXPECT_EQ(line.Count(), c.left) << c.name;
    }
    // A gentle curve drawn with many points keeps its shape.
    TCadPoint3DArray arc;
    for (int i = 0; i <= 3000; ++i) arc.push_back({100 * std::cos(i * 0.001), 100 * std::sin(i * 0.001)});
    TPointList simple(arc);
    EXPECT_TRUE(SimplifyPolyline(simple, false, 0.1));
    EXPECT_LT(simple.Count(), 100);
    for (const TCadPoint3D& p : arc)
        EXPECT_LE(GetHorizontalClosestProjectedPoint(simple, p, false)->DistanceFromRef, 0.1 + 1e-9);
}

TEST(PointListTools, RepeatedPointsGo) {
    TPointList neighbours(TCadPoint3DArray{{0, 0, 0}, {0, 0, 0.00005}, {1, 1, 1}, {0, 0, 0}});
    EXPECT_TRUE(RemoveNestDuplicates(neighbours));
    EXPECT_EQ(neighbours.Count(), 3);
    EXPECT_TRUE(RemoveDuplicates(neighbours));
    EXPECT_EQ(neighbours.LastPoint(), (TCadPoint3D{1, 1, 1}));
    EXPECT_FALSE(RemoveDuplicates(neighbours));
}

TEST(PointListTools, CentreLineDoesNotDependOnTheFirstVertex) {
    const struct {
        const char* name;
        TCadPoint3DArray outline;
        double length;
    } cases[] = {
        {"road", {{0, 0}, {100, 0}, {100, 4}, {0, 4}}, 100},
        {"bend", {{0, 0}, {40, 0}, {40, 40}, {36, 40}, {36, 4}, {0, 4}}, 76},
        {"horseshoe", {{0, 0}, {20, 0}, {20, 50}, {16, 50}, {16, 4}, {4, 4}, {4, 50}, {0, 50}}, 112},
        {"triangle", {{0, 0}, {10, 0}, {10, 10}}, 0},
    };
    for (const auto& c : cases) {
        TPointList outline(c.outline);
        Rotate(outline, {}, 0.3);
        Translate(outline, {5500000, 7500000, 0});
        for (int first = 0; first < outline.Count(); ++first) {
            const TPointList line = ComputeCenterLine(outline);
            EXPECT_NEAR(LengthHorizontal(line, false), c.length, 0.001) << c.name << " from vertex " << first;
            for (const TCadPoint3D& p : line) EXPECT_TRUE(outline.IsPointInPolygon(p)) << c.name;
            const TCadPoint3D moved = outline.FirstPoint();
            outline.DeletePoint(0);
            outline.AddPoint(moved);
        }
    }
}

TEST(PointListTools, TextHoldsTriples) {
    TPointList list;
    EXPECT_TRUE(AddXYZSpaceSeparatedText(list, "1 2 3 4 5"));
    EXPECT_EQ(list.Count(), 1);
    EXPECT_EQ(ToXYZSpaceSeparatedText(list), "1.0000 2.0000 3.0000");
    EXPECT_TRUE(AddXYZSpaceSeparatedText(list, " 5500000,25  7500000.5\n100 "));
    EXPECT_EQ(list.LastPoint(), (TCadPoint3D{5500000.25, 7500000.5, 100}));
    EXPECT_FALSE(AddXYZSpaceSeparatedText(list, "1 2 3 4 x 6"));
    EXPECT_EQ(list.Count(), 2);
    EXPECT_EQ(ToXYZSpaceSeparatedText({}), "");
}

TEST(Vectors, AreKnownInBothDirections) {
    const TCadVector3D there{{0, 0, 0}, {1, 0, 0}}, back{{1, 0, 0}, {0, 0, 0}};
    EXPECT_FALSE(there.EqualsWith(back, false));
    EXPECT_TRUE(there.EqualsWith(back, true));
    EXPECT_TRUE(there.EqualsWith({{0.0005, 0, 0}, {1, 0, 0}}, false, 0.001));

    TVectorList list;
    list.AddVectors(kSquare, true);
    list.AddVectors(kSquare, true, true);
    list.AddVectors(TCadPoint3DArray(kSquare.rbegin(), kSquare.rend()), true, true);
    EXPECT_EQ(list.Count(), 4);
    EXPECT_EQ(list.IndexOf({{1, 1}, {0, 1}}, true), 1);
    EXPECT_EQ(list.IndexOf({{1, 1}, {0, 1}}, false), -1);
    EXPECT_TRUE(list.IntersectWith({{1, 1}, {2, 2}}));  // touches at its end
    EXPECT_FALSE(list.IntersectWith({{0.2, 0.5}, {0.8, 0.5}}));
}
