#include "APPS/Morvel/strokes/Hatches.h"

#include <gtest/gtest.h>

#include <QStringList>
#include <cmath>

#include "APPS/Morvel/strokes/TextBox.h"
#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/geometry/Polylines.h"

namespace morvel {
namespace {

using Line = cad::TCadPoint3DArray;

std::string Shown(const Strokes& strokes) {
    const auto n = [](double value) { return QString::number(std::round(value * 100) / 100 + 0.0); };
    QStringList shown;
    for (const auto& [a, b] : strokes) shown << n(a.X) + ',' + n(a.Y) + '>' + n(b.X) + ',' + n(b.Y);
    return shown.join(' ').toStdString();
}

int Crossings(const Strokes& strokes) {
    int count = 0;
    for (std::size_t i = 0; i < strokes.size(); ++i)
        for (std::size_t k = 0; k < i; ++k) count += strokes[i].IntersectWith(strokes[k]);
    return count;
}

TEST(SlopeHatch, HasItsPattern) {
    const Line crest{{0, 0}, {16, 0}}, toe{{0, 6}, {16, 6}};
    const struct {
        const char* name;
        Line crest, toe;
        double spacing;
        int mode;
        const char* strokes;
    } cases[] = {
        {"automatic", {{0, 0}, {20, 0}}, {{0, 10}, {20, 10}}, 0, 1, "0,0>0,10 8.5,0>8.5,5 17,0>17,10"},
        {"toe reversed", {{0, 0}, {20, 0}}, {{20, 10}, {0, 10}}, 0, 1, "0,0>0,10 8.5,0>8.5,5 17,0>17,10"},
        {"toe on the right", {{0, 0}, {20, 0}}, {{0, -10}, {20, -10}}, 0, 1, "0,0>0,-10 8.5,0>8.5,-5 17,0>17,-10"},
        {"bisector", {{0, 0}, {8, 0}, {8, 4}}, {{0, -2}, {10, -2}, {10, 4}}, 4, 1, "0,0>0,-2 4,0>4,-1 8,0>10,-2"},
        {"overburden", crest, toe, 1, 2, "2,0>2,6 3,0>3,2 4,0>4,6 10,0>10,6 11,0>11,2 12,0>12,6"},
        {"deposit", crest, toe, 1, 3, "2,0>3,6 4,0>3,6 10,0>11,6 12,0>11,6"},
        {"dump", crest, toe, 1, 4, "2,0>3,3 3,3>3,6 4,0>3,3 10,0>11,3 11,3>11,6 12,0>11,3"},
        {"one vertex", {{0, 0}}, toe, 0, 1, ""},
        {"no width", crest, crest, 0, 1, ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Shown(ComputeSlopeHatchLines(c.crest, c.toe, c.spacing, c.mode)), c.strokes) << c.name;
}

TEST(SlopeHatch, RunsRoundAMoundWithItsHeights) {
    const Line crest = cad::ArcToPolyline({{7500000, 5500000, 104}, 20}, 0.1);
    const Line toe = cad::ArcToPolyline({{7500000, 5500000, 100}, 24}, 0.1);
    const Strokes strokes = ComputeSlopeHatchLines(crest, toe, 0, kSlopeStrokes);
    ASSERT_NEAR(strokes.size(), 37, 1);
    EXPECT_EQ(Crossings(strokes), 0);
    for (std::size_t i = 0; i < strokes.size(); ++i) {
        EXPECT_NEAR(strokes[i].P1.DistanceHorizontal(strokes[i].P2), i % 2 ? 2 : 4, 0.15);
        EXPECT_NEAR(strokes[i].P2.Z, i % 2 ? 102 : 100, 1e-6);
    }
}

TEST(WallHatch, StandsInGroups) {
    const auto hatch = [](double length, bool triple) {
        return ComputeRetainingWallHatch(Line{{0, 0}, {length, 0}, {length, 1}, {0, 1}}, Line{{0, 0.5}, {length, 0.5}},
                                         triple, 1);
    };
    EXPECT_EQ(Shown(hatch(10, false)), "4.5,0>5.5,1 5.5,0>6.5,1");
    EXPECT_EQ(Shown(hatch(30, true)),
              "10.5,0>11.5,1 11.5,0>12.5,1 9.5,0>10.5,1 21.5,0>22.5,1 22.5,0>23.5,1 20.5,0>21.5,1");
    const Line first{{0, 0}, {10, 0}}, second{{10, 2}, {0, 2}};
    EXPECT_EQ(Shown(RetainingWallStrokesAt(first, second, {5, 1}, false, 1)), "3.5,0>5.5,2 4.5,0>6.5,2");
    EXPECT_EQ(Shown(RetainingWallStrokesAt(first, second, {15, 1}, true, 1)), "");
}

TEST(Stairs, FollowSidesOrAWalkingLine) {
    const Line outline{{0, 0}, {4, 0}, {4, 3}, {0, 3}};
    const char* alongFirst = "0,0>0,3 1,0>1,3 2,0>2,3 3,0>3,3";
    const struct {
        int mode;
        Line walk;
        const char* steps;
    } cases[] = {{0, {}, alongFirst},
                 {2, {}, "0,0>4,0 0,1>4,1 0,2>4,2"},
                 {-1, {{0, 0}, {4, 0}}, alongFirst},
                 {-1, {{2, 0}, {2, 3}}, "0,1>4,1 0,2>4,2"},
                 {-1, {{2, 1}, {2, 1.8}}, "0,1.4>4,1.4"},
                 {-1, {{9, 9}, {9, 20}}, alongFirst}};
    for (auto c : cases) EXPECT_EQ(Shown(ComputeStairsGeometry(outline, c.mode, 1, c.walk)), c.steps);

    // Two flights and a landing, walked along their own middle and along a line drawn from edge to edge.
    const Line flights{{0, 0}, {7, 0}, {7, 7}, {5, 7}, {5, 2}, {0, 2}};
    for (Line walk : {Line{}, Line{{0, 1}, {6, 1}, {6, 7}}}) {
        const Strokes steps = ComputeStairsGeometry(flights, walk.empty() ? 0 : -1, 0.5, walk);
        EXPECT_GE(steps.size(), 18u);
        for (const auto& [a, b] : steps) EXPECT_NEAR(a.DistanceHorizontal(b), 2, 0.01);
    }
}

TEST(FoulingMarks, StandWhereTracksAreThatFarApart) {
    const Line track{{-10, 0}, {30, 0}};
    const auto at = [](double degrees) {
        const double x = std::cos(degrees * M_PI / 180), y = std::sin(degrees * M_PI / 180);
        return Line{{-10 * x, -10 * y}, {30 * x, 30 * y}};
    };
    EXPECT_EQ(Shown(ComputeFoulingMarks(track, at(30), 4)), "7.73,0>6.69,3.86");
    EXPECT_EQ(Shown(ComputeFoulingMarks(track, at(-30), 4)), "7.73,0>6.69,-3.86");
    EXPECT_EQ(Shown(ComputeFoulingMarks(track, at(30), 40)), "");
    EXPECT_EQ(Shown(ComputeFoulingMarks(track, at(61), 4)), "");
    EXPECT_EQ(Shown(ComputeFoulingMarks(track, Line{{0, 4}, {30, 4}}, 4)), "");
}

TEST(Ditch, ChevronsPointDownstream) {
    // The water runs west, whichever way the banks were drawn.
    const Line right{{0, 2}, {7, 2}};
    for (const Line& left : {Line{{0, 0}, {7, 0}}, Line{{7, 0}, {0, 0}}}) {
        EXPECT_EQ(Shown(ComputeDitch(left, right, 1).chevrons),
                  "2.2,2>1.2,1 2.2,0>1.2,1 4.2,2>3.2,1 4.2,0>3.2,1 6.2,2>5.2,1 6.2,0>5.2,1");
        EXPECT_EQ(Shown(ComputeDitch(left, right, -2.5).chevrons), "3.5,2>2.5,1 3.5,0>2.5,1 6,2>5,1 6,0>5,1");
        const Ditch bare = ComputeDitch(left, right, kNoDitchFill);
        EXPECT_EQ(Shown(bare.chevrons), "");
        EXPECT_EQ(Shown({{bare.centreLine.front(), bare.centreLine.back()}}), "0,1>7,1");
    }
    EXPECT_EQ(Shown(ComputeDitch(Line{{0, 1.95}, {7, 1.95}}, right, 1).chevrons), "");
}

TEST(Ditch, GoesAllRoundWhereverItsClosedBanksBegin) {
    const Line outer{{0, 0}, {20, 0}, {20, 20}, {0, 20}, {0, 0}};
    for (const Line& inner : {Line{{18, 18}, {2, 18}, {2, 2}, {18, 2}, {18, 18}},
                              Line{{10, 18}, {18, 18}, {18, 2}, {2, 2}, {2, 18}, {10, 18}}}) {
        EXPECT_NEAR(cad::PolylineLength(ComputeDitch(outer, inner, 4).centreLine), 72, 2);
        EXPECT_NEAR(cad::PolylineLength(ComputeDitch(inner, outer, 4).centreLine), 72, 2);
    }
}

TEST(Leader, UnderlinesTowardsThePick) {
    const auto anchor = [](const char* text, int mode, double rotation, cad::TCadPoint3D picked) {
        return Shown({LeaderAnchorOnTextBox(text, mode, 2, 2.5, rotation, {}, picked)});
    };
    EXPECT_EQ(anchor("ABCD", 0, 0, {1, -1}), "-3,-1.75>3,-1.75");
    EXPECT_EQ(anchor("ABCD", 0, 0, {0, 0}), "3,1.75>-3,1.75");
    EXPECT_EQ(anchor("%%uAB", 1, 0, {1, 1}), "-1.5,-1.75>1.5,-1.75");
    EXPECT_EQ(anchor("ABCD", 2, M_PI / 2, {0, -1}), "1.75,3>1.75,-3");
}

}  // namespace
}  // namespace morvel
