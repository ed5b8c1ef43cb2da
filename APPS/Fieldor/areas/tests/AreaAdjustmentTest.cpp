#include "APPS/Fieldor/areas/AreaAdjustment.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

using namespace fieldor;

TEST(AreaAdjustment, SpreadsTheDifference) {
    using Areas = std::vector<double>;
    const struct {
        const char* name;
        Areas areas;
        double total;
        int decimals;
        Areas adjusted;
    } cases[] = {
        {"the largest takes the only unit", {500, 300, 199}, 1000, 0, {501, 300, 199}},
        {"the two largest take one each", {500, 300, 198}, 1000, 0, {501, 301, 198}},
        {"in the order of the plots", {199, 300, 500}, 998, 0, {199, 300, 499}},
        {"hectares", {0.5, 0.3}, 0.8016, 4, {0.501, 0.3006}},
        {"computed areas count as they are shown", {500.4, 299.6}, 800, 0, {500, 300}},
        {"a total with more decimals", {500, 300}, 801.25, 0, {501.25, 300}},
        {"no areas", {0, 0}, 5, 0, {0, 0}},
    };
    for (const auto& c : cases) {
        const Areas adjusted = AdjustAreas(c.areas, c.total, {.decimals = c.decimals});
        for (size_t i = 0; i < c.areas.size(); ++i) EXPECT_DOUBLE_EQ(adjusted[i], c.adjusted[i]) << c.name;
    }
}

TEST(AreaAdjustment, AdjustedAreasAddUpAndStayNear) {
    std::mt19937 random(7);
    for (int run = 0; run < 200; ++run) {
        std::vector<double> areas(1 + random() % 40);
        for (double& a : areas) a = double(1 + random() % 100'000) / 100;
        const double sum = std::accumulate(areas.begin(), areas.end(), 0.0);
        const double total = std::round(sum * (0.99 + double(random() % 21) / 1000) * 100) / 100;
        const auto adjusted = AdjustAreas(areas, total, {.decimals = 2});
        EXPECT_NEAR(std::accumulate(adjusted.begin(), adjusted.end(), 0.0), total, 1e-6);
        for (size_t i = 0; i < areas.size(); ++i) {
            EXPECT_GE(adjusted[i], 0);
            EXPECT_NEAR(adjusted[i], areas[i], std::abs(total - sum) / sum * areas[i] + 0.01 * double(areas.size()));
        }
    }
}

// Two squares side by side make a rectangle of 10 by 20 m: its corners have diagonals of √500, the ends of the shared
// side of 20 m. A road of 5 m along both has one side there, without their common corner.
TEST(AreaAdjustment, OnlyTheOuterBoundaryCounts) {
    const Punkt a{"a", 0, 0}, b{"b", 0, 10}, c{"c", 0, 20}, d{"d", 10, 20}, e{"e", 10, 10}, f{"f", 10, 0};
    const Punkt g{"g", 15, 0}, h{"h", 15, 20};
    const double corner = 10 * 10 + 10 * 10, middle = 20 * 20, ofRoad = 5 * 5 + 20 * 20, atRoad = 15 * 15;
    const struct {
        const char* name;
        std::vector<std::vector<Punkt>> plots;
        double squares;
    } cases[] = {{"nothing", {}, 0},
                 {"two plots", {{a, b, e, f}, {b, c, d, e, b}}, 4 * corner + 2 * middle},
                 {"and a road along both",
                  {{a, b, e, f}, {b, c, d, e, b}, {f, d, h, g}},
                  2 * corner + middle + 2 * ofRoad + 2 * atRoad}};
    for (const auto& [name, plots, squares] : cases)
        EXPECT_DOUBLE_EQ(AllowedAreaDeviation(plots, 0.1), 0.1 * std::sqrt(squares / 8)) << name;
}
