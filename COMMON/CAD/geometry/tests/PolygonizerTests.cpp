#include "COMMON/CAD/geometry/Polygonizer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

using namespace cad;

namespace {

using Segment = std::pair<TCadPoint3D, TCadPoint3D>;

std::vector<Segment> Rectangle(double x1, double y1, double x2, double y2) {
    return {{{x1, y1}, {x2, y1}}, {{x2, y2}, {x2, y1}}, {{x2, y2}, {x1, y2}}, {{x1, y1}, {x1, y2}}};
}

std::vector<Segment> operator+(std::vector<Segment> a, const std::vector<Segment>& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

TNvPolygonizer Build(const std::vector<Segment>& segments) {
    TNvPolygonizer builder;
    for (const auto& [from, to] : segments) builder.AddVector(from, to);
    builder.CreatePolygons();
    return builder;
}

double TotalArea(const TNvPolygonizer& builder) {
    double area = 0;
    for (const auto& polygon : builder.ResultPolygonsList()) area -= polygon->Outline.Area();
    return area;
}

}  // namespace

TEST(Polygonizer, ClosesWhatLooseSegmentsForm) {
    const auto square = Rectangle(0, 0, 10, 10);
    const struct {
        const char* name;
        std::vector<Segment> segments;
        std::vector<int> vertices;  // of each polygon, fewest first
    } cases[] = {
        {"square", square, {4}},
        {"two segments", {{{0, 0}, {1, 0}}, {{1, 0}, {0, 0}}}, {}},
        {"open", {square[0], square[1], square[2]}, {}},
        {"neighbours", square + Rectangle(10, 0, 20, 10), {4, 4}},
        {"neighbour along part of an edge", square + Rectangle(10, 2, 20, 8), {4, 6}},
        {"diagonals", square + std::vector<Segment>{{{0, 0}, {10, 10}}, {{0, 10}, {10, 0}}}, {3, 3, 3, 3}},
        {"free end", square + std::vector<Segment>{{{5, 0}, {5, 4}}, {{5, 4}, {6, 5}}, {{0, 3}, {-5, 3}}}, {6}},
        {"end in the middle", square + std::vector<Segment>{{{5, 0}, {5, 10}}}, {4, 4}},
        {"end 0.05 mm off", {{{0, 0}, {4, 0}}, {{4, 0.00005}, {4, 4}}, {{4.00005, 4}, {0, 0}}}, {3}},
        {"end 0.1 mm off", {{{0, 0}, {4, 0}}, {{4, 0.0001}, {4, 4}}, {{4.0001, 4}, {0, 0}}}, {3}},
        {"gap of 1 mm", {{{0, 0}, {4, 0}}, {{4, 0.001}, {4, 4}}, {{4, 4}, {0, 0}}}, {}},
        {"drawn twice, overlapping", square + square + std::vector<Segment>{{{-2, 0}, {7, 0}}, {{3, 0}, {12, 0}}}, {6}},
    };
    for (const auto& c : cases)
        for (const TCadPoint3D& origin : {TCadPoint3D{}, TCadPoint3D{5500000, 7500000}}) {
            auto segments = c.segments;
            for (auto& [from, to] : segments) from.Add(origin), to.Add(origin);
            std::vector<int> vertices;
            const TNvPolygonizer builder = Build(segments);
            for (const auto& polygon : builder.ResultPolygonsList()) {
                EXPECT_LT(polygon->Outline.Area(), 0) << c.name << ": counter-clockwise";
                vertices.push_back(polygon->Outline.Count());
            }
            std::ranges::sort(vertices);
            EXPECT_EQ(vertices, c.vertices) << c.name;
        }
}

TEST(Polygonizer, HolesAreWhatLiesDirectlyInside) {
    TNvPolygonizer builder = Build(Rectangle(0, 0, 100, 100) + Rectangle(10, 10, 50, 50) + Rectangle(20, 20, 30, 30) +
                                   Rectangle(60, 60, 70, 70) + Rectangle(70, 60, 80, 70) + Rectangle(100, 0, 120, 100));
    const auto indexOf = [&](double area) {
        const auto& polygons = builder.ResultPolygonsList();
        return std::ranges::find_if(polygons, [&](const auto& p) { return p->Outline.Area() == -area; }) -
               polygons.begin();
    };
    const auto holeAreas = [&](double area) {
        std::vector<double> areas;
        for (const auto* hole : builder.ResultPolygonsList().at(indexOf(area))->Holes)
            areas.push_back(-hole->Outline.Area());
        return areas;
    };
    EXPECT_EQ(builder.ResultPolygonsList().size(), 6u);
    EXPECT_EQ(holeAreas(10000), (std::vector<double>{1600, 100, 100}));
    EXPECT_EQ(holeAreas(1600), (std::vector<double>{100}));
    EXPECT_EQ(holeAreas(2000), (std::vector<double>{}));
    const auto& outer = *builder.ResultPolygonsList()[indexOf(10000)];
    EXPECT_TRUE(PolygonWithHolesContains(outer, false, 25, 25));
    EXPECT_FALSE(PolygonWithHolesContains(outer, true, 25, 25));
    builder.DeletePolygon(int(indexOf(1600)));
    EXPECT_EQ(holeAreas(10000), (std::vector<double>{100, 100}));
    EXPECT_THROW(builder.DeletePolygon(5), std::out_of_range);

    // A neighbour that fills a notch touches the outline with all its vertices and is no hole.
    const auto corner = Build(Rectangle(0, 0, 10, 10) + Rectangle(0, 0, 4, 4));
    for (const auto& polygon : corner.ResultPolygonsList()) EXPECT_TRUE(polygon->Holes.empty());
}

TEST(Polygonizer, JoinsNeighbours) {
    TNvPolygonizer builder;
    for (const auto& [from, to] : Rectangle(0, 0, 10, 10) + Rectangle(10, 0, 20, 10) + Rectangle(30, 0, 40, 10))
        builder.AddVector(from, to);
    builder.CreateJoinPolygons();
    ASSERT_EQ(builder.ResultPolygonsList().size(), 2u);
    EXPECT_EQ(builder.ResultPolygonsList()[0]->Outline.Count(), 6);
    EXPECT_EQ(TotalArea(builder), 300);
}

// Lines at random across a square, also many that run almost alike: whatever they cut, the pieces fill the square.
TEST(Polygonizer, PiecesFillTheWhole) {
    std::mt19937 random(5);
    std::uniform_real_distribution<double> along(0, 100), slightly(-0.0004, 0.0004);
    for (int round = 0; round < 60; ++round) {
        const double turn = round * 0.1;
        std::vector<Segment> segments = Rectangle(0, 0, 100, 100);
        for (int i = 0; i < 12; ++i) {
            const Segment line{{along(random), 0}, {along(random), 100}};
            segments.push_back(line);
            segments.push_back({{0, along(random)}, {100, along(random)}});
            if (round % 2)
                segments.push_back({{line.first.X + slightly(random), 0}, {line.second.X + slightly(random), 100}});
        }
        for (auto& [from, to] : segments)
            for (TCadPoint3D* p : {&from, &to}) p->RotateAboutOrigin(turn).Add({5500000, 7500000});
        std::ranges::shuffle(segments, random);
        const TNvPolygonizer builder = Build(segments);
        EXPECT_NEAR(TotalArea(builder), 10000, 0.05) << round;

        for (int i = 0; i < 100; ++i) {
            TCadPoint3D p{along(random), along(random)};
            p.RotateAboutOrigin(turn).Add({5500000, 7500000});
            const auto owners = std::ranges::count_if(builder.ResultPolygonsList(), [&](const auto& polygon) {
                return polygon->Outline.IsPointInPolygon(p);
            });
            EXPECT_EQ(owners, 1) << round;
        }
    }
}

TEST(Polygonizer, PassesOverLinesToNowhere) {
    for (const double far : {1e13, 1e20, double(INFINITY), double(NAN)}) {
        const std::vector<Segment> stray{{{0, 0}, {far, 5}}, {{far, 5}, {10, 10}}};
        EXPECT_EQ(Build(Rectangle(0, 0, 10, 10) + stray).ResultPolygonsList().size(), 1u) << far;
    }
}

TEST(Polygonizer, KeepsALineThatRoundingMovesOffTheEdgeOnWhichItEnds) {
    const TCadPoint3D a{0.00006, 0.00004}, b{10.00006, 10.00004}, c{0, 10};
    EXPECT_EQ(Build({{a, b}, {b, c}, {c, a}, {{5.00004, 5.00006}, c}}).ResultPolygonsList().size(), 2u);
}
