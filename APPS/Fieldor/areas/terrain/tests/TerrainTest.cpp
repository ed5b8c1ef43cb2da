#include <gtest/gtest.h>

#include <ranges>

#include "APPS/Fieldor/areas/terrain/TerrainModel.h"
#include "PLATFORM/system/Random.h"
#include "PLATFORM/testing/ScriptedProgress.h"

using namespace fieldor;
using namespace fieldor::terrain;

namespace {

using Ground = double (*)(double x, double y);
double Slope(double x, double y) { return 2 + 0.3 * x + 0.4 * y; }
double Ditch(double x, double) { return 1 + std::min(std::abs(x - 10), 4.0) / 2; }
double Falling(double x, double) { return 5 - x; }

// 20 by 20 metres: four points share every circle.
std::vector<TerrainPoint> Grid(Ground ground) {
    std::vector<TerrainPoint> points;
    for (double x = 0; x <= 20; x += 2)
        for (double y = 0; y <= 20; y += 2) points.push_back({x, y, ground(x, y)});
    return points;
}

std::vector<TerrainPoint> Scattered(int count) {
    platform::Random random(1);
    std::vector<TerrainPoint> points(count);
    for (auto& [x, y, z] : points) x = 20 * random.Uniform(), y = 20 * random.Uniform(), z = Slope(x, y);
    return points;
}

Ring On(Ground ground, Ring ring) {
    for (TerrainPoint& p : ring) p.z = ground(p.x, p.y);
    return ring;
}

// As in a file of an older version.
void ForgetWhatWasDrawn(T_Object_List& model) {
    for (T_Line* line : model.All<T_Line>()) line->LayerNumber = 0;
}

}  // namespace

TEST(Terrain, MeasuresBodiesOfKnownVolume) {
    const Ring ell = On(Slope, {{1, 1}, {1, 17}, {5, 17}, {5, 5}, {17, 5}, {17, 1}});
    const double underEll = 64 * Slope(3, 9) + 48 * Slope(11, 3);
    const struct {
        const char* name;
        std::vector<TerrainPoint> points;
        Ring boundary;
        double volume, area;
    } cases[] = {
        {"plane", Grid(Slope), {}, 400 * Slope(10, 10), 400},
        {"pyramid", {{0, 0, 1}, {0, 6, 1}, {6, 6, 1}, {6, 0, 1}, {3, 3, 6}}, {}, 36 + 36 * 5 / 3.0, 36},
        {"ditch", Grid(Ditch), {}, 400 * 3 - 8 * 20, 400},
        {"a plane that falls below 0", {{0, 0, 1}, {0, 10, 1}, {10, 10, -1}, {10, 0, -1}}, {}, 25, 100},
        {"a top that stands out", {{0, 0, -2}, {0, 6, -2}, {6, 6, -2}, {6, 0, -2}, {3, 3, 1}}, {}, 36 / 27.0, 36},
        {"a pit", {{0, 0, 2}, {0, 6, 2}, {6, 6, 2}, {6, 0, 2}, {3, 3, -1}}, {}, 72 - 36 + 36 / 27.0, 36},
        {"all below", Grid([](double, double) { return -1.0; }), {}, 0, 400},
        {"a part of a plane that falls below 0", Grid(Falling), On(Falling, {{1, 1}, {1, 9}, {9, 1}}), 160 / 3.0, 32},
        {"concave", Grid(Slope), ell, underEll, 112},
        {"concave, the other way round", Scattered(300), {ell.rbegin(), ell.rend()}, underEll, 112},
        {"concave, over fine triangles", Scattered(20000), ell, underEll, 112},
        {"along edges", Grid(Ditch), On(Ditch, {{2, 2}, {18, 2}, {18, 10}, {2, 10}}), 128 * 3 - 8 * 8, 128},
        {"corners without heights", Grid(Slope), {{3, 3}, {3, 9}, {9, 3}}, 18 * Slope(5, 5), 18},
        {"a corner without a height just beyond",
         On(Falling, {{0, 0}, {0, 20}, {4, 20}, {4, 0}}),
         {{0, 0}, {0, 20}, {4, 20}, {4, 0}, {2, -0.01}},
         80.02 * 3,
         80.02},
        {"half a pit between corners without heights on its rim",
         {{0, 0, 9}, {0, 40, 9}, {40, 40, 9}, {40, 0, 9}, {6, 6, 1}, {6, 34, 1}, {34, 34, 1}, {34, 6, 1}, {20, 20, 1}},
         {{0, 0}, {0, 20}, {40, 20}, {40, 0}},
         2528,
         800},
        {"through points", Grid(Slope), On(Slope, {{10, 0}, {20, 10}, {10, 20}, {0, 10}}), 200 * Slope(10, 10), 200},
        {"an enclave", Grid(Slope),
         On(Slope, {{0, 0}, {20, 0}, {20, 20}, {0, 20}, {0, 0}, {7, 7}, {7, 13}, {13, 13}, {13, 7}, {7, 7}}),
         364 * Slope(10, 10), 364},
        {"a point just inside a long side", On(Slope, {{0.005, 10}}), On(Slope, {{0, 0}, {20, 0}, {20, 20}, {0, 20}}),
         400 * Slope(10, 10), 400},
        {"the same without a boundary",
         On(Slope, {{0.005, 10}, {0, 0}, {20, 0}, {20, 20}, {0, 20}}),
         {},
         400 * Slope(10, 10),
         400},
    };
    for (const auto& c : cases)
        for (const PointXY origin : {PointXY{0, 0}, {5796218.91, 7483453.27}}) {
            SCOPED_TRACE(c.name + (" at " + std::to_string(origin.X)));
            TTriangulation T{c.points};
            Ring ogr = c.boundary;
            for (auto* list : {&T.Punkty, &ogr})
                for (TerrainPoint& p : *list) p.x += origin.X, p.y += origin.Y;
            ASSERT_EQ(PrepareSurface(T, ogr), QStringList());
            const Volume found = IterateVolume(T, ogr);
            EXPECT_NEAR(found.vol, c.volume, 5e-3);
            EXPECT_NEAR(found.polepoz, c.area, 5e-4);
        }
}

TEST(Terrain, PartsOfASurfaceAddUpToIt) {
    std::vector<TerrainPoint> points = Scattered(40);
    for (TerrainPoint& p : points) p.z = p.x * p.y / 20 - 4;
    const auto measure = [&](const Ring& ogr) {
        TTriangulation T{points};
        return IterateVolume(T, ogr);
    };
    const Volume whole = measure({}), left = measure({{-1, -1}, {-1, 7}, {21, 13}, {21, -1}}),
                 right = measure({{-1, 7}, {-1, 21}, {21, 21}, {21, 13}});
    EXPECT_NEAR(left.vol + right.vol, whole.vol, 1e-6);
    EXPECT_NEAR(left.below + right.below, whole.below, 1e-6);
}

TEST(Terrain, AnEnclaveThatCountsTwiceIsDoubted) {
    const Ring sameWay =
        On(Slope, {{0, 0}, {20, 0}, {20, 20}, {0, 20}, {0, 0}, {7, 7}, {13, 7}, {13, 13}, {7, 13}, {7, 7}});
    TTriangulation T{Grid(Slope)};
    EXPECT_FALSE(IsCovered(sameWay, IterateVolume(T, sameWay)));
}

TEST(Terrain, KnowsSlopeAreaAndMeanHeightInsideTheBoundary) {
    TTriangulation T{Grid(Slope)};
    const Volume found = IterateVolume(T, On(Slope, {{2, 2}, {2, 10}, {10, 10}, {10, 2}}));
    EXPECT_NEAR(found.polec, 64 * std::sqrt(1.25), 1e-9);
    EXPECT_NEAR(found.hsr, Slope(6, 6), 1e-9);
    EXPECT_EQ(std::ranges::count_if(T.Trojkaty, &Trojkat::inside), 32);
    T = {Grid(Slope)};
    T.Make();
    T.CountVolume(On(Slope, {{0.001, 0.001}, {0.001, 19.999}, {19.999, 19.999}, {19.999, 0.001}}));
    EXPECT_TRUE(std::ranges::all_of(T.Trojkaty, &Trojkat::inside)) << "the rim was measured twice";
}

TEST(Terrain, ACornerThatWasMeasuredAgainIsTheTopOrTheFootOfItsWall) {
    const TerrainPoint wall[] = {{0.02, 0, 100}, {0.01, 0, 103}};  // its foot comes first
    const Ring ogr{{0, 0, 102.9}, {0, 0.01, 100.1}, {0.02, 0, 110}, {0, 1, 100}};
    EXPECT_EQ(MeasuredAtCorners(ogr, wall), (std::vector{1, 0, 0, -1}));
}

TEST(Terrain, NoCircleOfATriangleHoldsAPoint) {
    TTriangulation T{Scattered(300)};
    T.Make();
    EXPECT_GT(T.Trojkaty.size(), 570u);
    for (const Trojkat& t : T.Trojkaty)
        for (const TerrainPoint& p : T.Punkty) {
            const PointXY a = T.Punkty[t.a].Plan(), b = T.Punkty[t.b].Plan(), c = T.Punkty[t.c].Plan(), q = p.Plan();
            const auto square = [&](PointXY v) { return std::pow(DistXY(v.X, v.Y, q.X, q.Y), 2); };
            ASSERT_LT(square(a) * Turn(q, b, c) + square(b) * Turn(q, c, a) + square(c) * Turn(q, a, b), 1e-6);
        }
}

TEST(Terrain, TheFirstPointDecidesAHeight) {
    TTriangulation T{{{0, 0, 5}, {2, 0, 7}, {0, 0, 6}}};
    const auto doubts = PrepareSurface(T, {{1, -1, 0}, {1, 9, 3}, {3, 10, 0}});
    ASSERT_TRUE(doubts);
    EXPECT_EQ(doubts->filter("w tym samym miejscu mają wysokości różne o 1.00 m").size(), 1);
    T.PoziomOdniesienia(4);
    std::vector<double> heights;
    for (const TerrainPoint& p : T.Punkty) heights.push_back(p.z);
    EXPECT_EQ(heights, (std::vector<double>{1, 3, 2, -1, -1}));
}

TEST(Terrain, ASectionCountsTheGroundAboveTheLevel) {
    const struct {
        const char* name;
        std::vector<double> heights;  // every 10 metres
        double area;
    } cases[] = {{"above", {101, 103, 101}, 40},         {"falls below", {101, 99}, 2.5},
                 {"rises from below", {99, 103}, 11.25}, {"a top", {99, 101, 99}, 5},
                 {"a ditch", {101, 99, 101}, 5},         {"below", {99, 98}, 0},
                 {"on the level", {100, 102}, 10}};
    for (const auto& c : cases) {
        std::vector<Punkt> points;
        for (const double h : c.heights) points.push_back({{}, 10. * double(points.size()), 0, h});
        EXPECT_NEAR(SectionArea(points, 100), c.area, 1e-9) << c.name;
    }
}

TEST(Terrain, CanBeStopped) {
    platform::ScriptedProgress user;
    user.StopAfter(1);
    TTriangulation T{Scattered(3000)};
    EXPECT_THROW(IterateVolume(T, {}), platform::Progress::Stopped);
}

TEST(Terrain, ConnectionsGiveBackTheirTrianglesAndNeverOverlap) {
    for (const auto& points : {Grid(Slope), Scattered(200)}) {
        T_Object_List model;
        TTriangulation T{points};
        const Volume made = IterateVolume(T, {});
        AddConnections(model, SidesOf(T));
        EXPECT_EQ(TrianglesFromConnections(T, model)->size(), 0u);
        EXPECT_NEAR(T.CountVolume({}).vol, made.vol, 1e-6);

        platform::Random random(2);
        for (int i = 0; i < 40; ++i) {
            AddConnection(model, points[random.Below(121)].Plan(), points[random.Below(121)].Plan());
            ASSERT_TRUE(TrianglesFromConnections(T, model));
            for (const TerrainPoint& probe : Scattered(230) | std::views::drop(200)) {
                const auto covers = [&](const Trojkat& t) {
                    const PointXY a = points[t.a].Plan(), b = points[t.b].Plan(), c = points[t.c].Plan();
                    const bool turn = Turn(a, b, probe.Plan()) > 0;
                    return turn == (Turn(b, c, probe.Plan()) > 0) && turn == (Turn(c, a, probe.Plan()) > 0);
                };
                ASSERT_LE(std::ranges::count_if(T.Trojkaty, covers), 1);
            }
        }
    }
}

// Without one of its points, a grid gets other diagonals everywhere.
TEST(Terrain, NewTrianglesCrossOnlyWhatWasDrawn) {
    T_Object_List model;
    TTriangulation T{Grid(Slope)};
    T.Make();
    AddConnections(model, SidesOf(T));
    T.Punkty.erase(T.Punkty.begin() + 60);
    T.Make();
    const std::vector<Connection> sides = SidesOf(T);
    EXPECT_EQ(DrawnAcross(model, sides).size(), 0u);
    AddConnection(model, {0, 0}, {4, 2});
    AddConnection(model, {20, 20}, {20, 18});  // a side already
    EXPECT_EQ(DrawnAcross(model, sides).size(), 1u);
    EXPECT_EQ(DrawnAcross(model, std::array{Connection{{18, 19}, {22, 19}}}).size(), 1u);
}

TEST(Terrain, WhatWasDrawnIsFoundInModelsThatDoNotTellIt) {
    for (const bool isThere : {false, true}) {
        T_Object_List model;
        TTriangulation T{Grid(Slope)};
        T.Make();
        AddConnections(model, SidesOf(T));
        if (isThere) AddConnections(model, std::array{Connection{{0, 0}, {4, 2}}});
        ForgetWhatWasDrawn(model);
        FindDrawn(model);
        T.Punkty.erase(T.Punkty.begin() + 60);
        T.Make();
        EXPECT_EQ(DrawnAcross(model, SidesOf(T)).size(), isThere);
    }
}

TEST(Terrain, AModelThatAMovedPointHasLeftCrossedStaysSo) {
    T_Object_List model;
    TTriangulation T{Grid(Slope)};
    T.Make();
    AddConnections(model, SidesOf(T));
    MoveModelPoints(model, std::array{ModelMove{{10, 10}, {"1", 15, 11}, nullptr}}, {});
    const size_t connections = model.All<T_Line>().size();
    ForgetWhatWasDrawn(model);
    FindDrawn(model);
    EXPECT_EQ(model.All<T_Line>().size(), connections);
    EXPECT_FALSE(TrianglesFromConnections(T, model));
}

TEST(Terrain, SidesThatAMovedPointHasLeftAreNotTakenForDrawn) {
    T_Object_List model;
    TTriangulation T{Grid(Slope)};
    T.Make();
    AddConnections(model, SidesOf(T));
    MoveModelPoints(model, std::array{ModelMove{{10, 10}, {"1", 10.9, 10.8}, nullptr}}, {});
    FindDrawn(model);
    EXPECT_EQ(std::ranges::count(model.All<T_Line>(), kDrawing, &T_Line::LayerNumber), 0);
}

TEST(Terrain, WhatWasDrawnAcrossPointsStaysDrawnAlongNewTriangles) {
    T_Object_List model;
    for (const double Y : {0, 10, 20}) AddModelPoint(model, {QString::number(Y), 0, Y, 100}, {}, {});
    for (const double X : {0, 5}) {  // the point half way on the second line comes later
        AddConnection(model, {X, 0}, {X, 20});
        AddConnections(model, std::array{Connection{{X, 0}, {X, 10}}, Connection{{X, 10}, {X, 20}}});
        EXPECT_EQ(DrawnAcross(model, std::array{Connection{{X - 1, 15}, {X + 1, 15}}}).size(), 1u) << X;
    }
}

// Its outer rows are straight but for the rounding, so the outline is made of slivers.
TEST(Terrain, ConnectionsOfAStakedGridGiveItsVolumeInAnyDirection) {
    for (const double perMetre : {100.0, 1000.0})
        for (double turn = 0.01; turn < 1.6; turn += 0.07) {
            SCOPED_TRACE(std::to_string(turn) + " at " + std::to_string(perMetre));
            const auto rounded = [&](double metres) { return std::round(metres * perMetre) / perMetre; };
            TTriangulation T;
            for (const auto& [x, y, z] : Grid(Slope))
                T.Punkty.push_back({rounded(5796218 + 5 * (x * std::cos(turn) - y * std::sin(turn))),
                                    rounded(7483453 + 5 * (x * std::sin(turn) + y * std::cos(turn))), z});
            const Volume made = IterateVolume(T, {});
            T_Object_List model;
            AddConnections(model, SidesOf(T));
            const auto missing = TrianglesFromConnections(T, model);
            ASSERT_TRUE(missing);
            EXPECT_EQ(missing->size(), 0u);
            EXPECT_NEAR(T.CountVolume({}).vol, made.vol, 0.005);
            ForgetWhatWasDrawn(model);
            FindDrawn(model);
            EXPECT_EQ(std::ranges::count(model.All<T_Line>(), kDrawing, &T_Line::LayerNumber), 0);
        }
}
