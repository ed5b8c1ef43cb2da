#include "APPS/Fieldor/areas/Boundary.h"

#include <gtest/gtest.h>

using namespace fieldor;

namespace {

std::vector<Punkt> Ring(std::initializer_list<PointXY> corners) {
    std::vector<Punkt> ring;
    for (const PointXY& c : corners) ring.push_back({QString::number(ring.size() + 1), c.X, c.Y});
    return ring;
}

}  // namespace

TEST(Boundary, PointLists) {
    const struct {
        const char *list, *numbers, *error;
    } cases[] = {
        {"1, 2 ,3 4", "1 2 3 4", ""},
        {"1,2,,5,", "1 2 5", ""},  // 3 was taken out
        {"10 -13", "10 11 12 13", ""},
        {"13,-10,7", "13 12 11 10 7", ""},
        {"P10,-P13", "P10 P11 P12 P13", ""},
        {"010,-012", "010 11 12", ""},
        {"-5,6", "-5 6", ""},
        {"P10,-13", "P10", "Niewłaściwie podany przedział punktów: [P10,-13]"},
        {"", "", ""},
    };
    for (const auto& c : cases) {
        QStringList numbers;
        EXPECT_EQ(ReadPointList(c.list, numbers), QString(c.error)) << c.list;
        EXPECT_EQ(numbers.join(' '), QString(c.numbers)) << c.list;
    }
}

TEST(Boundary, ASlipInARangeDoesNotNameMillionsOfPoints) {
    QStringList most, more;
    EXPECT_EQ(ReadPointList("1,-1999", most), QString());
    EXPECT_EQ(most.size(), 1999);
    EXPECT_EQ(ReadPointList("1,-2000000000", more), QString("Obwodnica ma za dużo punktów (najwięcej 1999)"));
    EXPECT_EQ(more.size(), 2000);
}

TEST(Boundary, SidesThatCross) {
    const struct {
        const char* name;
        std::vector<Punkt> ring;
        bool crosses;
    } cases[] = {
        {"square", Ring({{0, 0}, {0, 10}, {10, 10}, {10, 0}}), false},
        {"bow-tie, all sides oblique", Ring({{0, 0}, {10, 11}, {11, 1}, {1, 9}}), true},
        {"bow-tie across a side that runs north", Ring({{0, 5}, {10, 5}, {7, 0}, {3, 10}}), true},
        {"closed by its first point", Ring({{0, 0}, {0, 10}, {10, 10}, {10, 0}, {0, 0}}), false},
        {"a wedge", Ring({{0, 0}, {30, 0}, {30, 0.1}}), false},
        {"a wedge with a corner near its tip", Ring({{0, 0}, {2, 0}, {40, 0}, {40, 0.3}}), false},
        {"corners side by side", Ring({{0, 0}, {0, 10}, {10, 10}, {9.95, 9.99}, {10, 0}}), false},
        {"a corner on another side", Ring({{0, 0}, {0, 10}, {10, 10}, {0, 5}, {10, 0}}), false},
        {"enclave", Ring({{0, 0}, {0, 9}, {9, 9}, {9, 0}, {0, 0}, {2, 2}, {4, 2}, {4, 4}, {2, 4}, {2, 2}}), false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(PolygonSelfIntersects(c.ring), c.crosses) << c.name;
        EXPECT_EQ(PlotSelfIntersects(c.ring), c.crosses) << c.name;
    }
    const auto wayAcrossANotch = Ring({{0, 0}, {0, 9}, {5, 2}, {9, 9}, {9, 0}, {0, 0}, {8, 6}, {8, 5}, {7, 4}, {8, 6}});
    EXPECT_TRUE(PolygonSelfIntersects(wayAcrossANotch));
    EXPECT_FALSE(PlotSelfIntersects(wayAcrossANotch));
    // There and back to corners of the neighbour: no part of a plot, and nothing to a volume.
    for (const auto& ring : {Ring({{0, 0}, {0, 10}, {10, 10}, {10, -5}, {9.99, 0}}),
                             Ring({{0, 0}, {0, 10}, {10, 10}, {10, -3}, {10, -8}, {9.99, 0}})}) {
        EXPECT_TRUE(PlotSelfIntersects(ring));
        EXPECT_FALSE(PolygonSelfIntersects(ring));
    }
}

TEST(Boundary, AreaAndPerimeter) {
    TSetup setup;
    const auto square = Ring({{0, 0}, {0, 10}, {10, 10}, {10, 0}});
    auto closed = square, turned = square;
    closed.push_back(square[0]);
    std::ranges::reverse(turned);
    for (const auto& ring : {square, closed, turned}) {
        EXPECT_DOUBLE_EQ(BoundaryArea(setup, ring), 100);
        EXPECT_DOUBLE_EQ(BoundaryPerimeter(setup, ring), 40);
    }
    const struct {
        const char* name;
        std::vector<Punkt> ring;
        double area;
    } cases[] = {
        {"enclave", Ring({{0, 0}, {0, 9}, {9, 9}, {9, 0}, {0, 0}, {2, 2}, {4, 2}, {4, 4}, {2, 4}, {2, 2}}), 81 - 4},
        {"the other way", Ring({{0, 0}, {0, 9}, {9, 9}, {9, 0}, {0, 0}, {2, 2}, {2, 4}, {4, 4}, {4, 2}, {2, 2}}), 77},
        {"on the way", Ring({{0, 0}, {0, 9}, {2, 4}, {4, 4}, {4, 2}, {2, 4}, {0, 9}, {9, 9}, {9, 0}}), 81 - 2},
        {"at a corner", Ring({{0, 0}, {2, 4}, {4, 4}, {4, 2}, {0, 0}, {0, 9}, {9, 9}, {9, 0}}), 81 - 8},
        {"enclaves side by side",
         Ring({{0, 0},
               {0, 9},
               {9, 9},
               {9, 0},
               {0, 0},
               {2, 2},
               {2, 4},
               {4, 4},
               {4, 2},
               {2, 2},
               {0, 0},
               {2, 6},
               {2, 4},
               {4, 4},
               {4, 6},
               {2, 6}}),
         81 - 8},
        {"two parts", Ring({{0, 0}, {0, 9}, {9, 9}, {9, 0}, {0, 0}, {-2, 0}, {-2, -2}, {0, -2}}), 81 + 4},
        {"two parts, crosswise", Ring({{0, 0}, {0, 9}, {9, 9}, {9, 0}, {0, 0}, {0, -2}, {-2, -2}, {-2, 0}}), 81 + 4},
        {"there and back", Ring({{0, 0}, {0, 9}, {0, 0}}), 0},
        {"nothing", {}, 0},
    };
    for (const auto& c : cases) EXPECT_DOUBLE_EQ(BoundaryArea(setup, c.ring), c.area) << c.name;
    const std::vector<Punkt> enclave = {{"1", 0, 0}, {"2", 0, 9}, {"3", 9, 9}, {"4", 9, 0}, {"1", 0, 0},
                                        {"5", 2, 2}, {"6", 4, 2}, {"7", 4, 4}, {"8", 2, 4}, {"5", 2, 2}};
    EXPECT_DOUBLE_EQ(BoundaryPerimeter(setup, enclave), 36 + 8);
    // 10 m long and 0.004 m wide: nothing, in coordinates printed to the centimetre.
    EXPECT_EQ(BoundaryArea(setup, Ring({{0, 0}, {0.004, 0}, {0.004, 10}, {0, 10}})), 0);
}

// A block is as large as its plots together, in the plane as on the ground.
TEST(Boundary, PlotsAddUpToTheirBlock) {
    constexpr double kX = 5'800'000, kY = 7'500'000;
    TSetup setup;
    for (const int system : {0, 7}) {
        setup.nr_strefy = system;
        setup.RedukcjaNPM = system != 0;
        setup.Hsrednie = 500;
        const auto at = [&](double x, double y) { return PointXY{kX + x, kY + y}; };
        const double west = BoundaryArea(setup, Ring({at(0, 0), at(120.37, 3.11), at(80.25, 60.4), at(-7.5, 55.05)}));
        const double east = BoundaryArea(setup, Ring({at(-7.5, 55.05), at(80.25, 60.4), at(99.99, 140), at(3, 151.2)}));
        const double block = BoundaryArea(
            setup, Ring({at(0, 0), at(120.37, 3.11), at(80.25, 60.4), at(99.99, 140), at(3, 151.2), at(-7.5, 55.05)}));
        EXPECT_NEAR(west + east, block, 1e-4) << system;
    }
}
