#include "APPS/Fieldor/levelling/PreciseBook.h"

#include <gtest/gtest.h>

using namespace fieldor;

TEST(PreciseBook, TheMeanOfTheSeriesThatAreThere) {
    const struct {
        const char* name;
        std::vector<PreciseRow> rows;
        std::vector<std::optional<double>> heights;
        int fault = -1;
    } cases[] = {
        {"both series", {{"1", 952, 641, {}, 953, 641, {}}}, {0.3115}},
        {"one", {{"1", 952, 641, {}}}, {0.311}},
        {"half of the second", {{"1", 952, 641, {}, 953}}, {0.311}},
        {"beside the line",
         {{"1", 952, 641, {}, 954, 643}, {"x", {}, {}, 900}, {"y", {}, {}, 900, {}, {}, 904}},
         {0.311, 0.052, 0.051}},
        {"beside the second station",
         {{"1", 1000, 900, {}}, {"2", 500, 400, {}}, {"x", {}, {}, 450}},
         {0.1, 0.2, 0.15}},
        {"an empty row", {{"1", 1000, 900, {}}, {"2"}, {"3", 500, 400, {}}}, {0.1, {}, 0.2}},
        {"no forward sight", {{"1", 1000, 900, {}}, {"2", 500}}, {}, 1},
        {"no back sight", {{"1", {}, 900, {}}}, {}, 0},
        {"no station", {{"x", {}, {}, 900}}, {}, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const auto sights = SightsOf(c.rows, 1000);
        ASSERT_EQ(sights ? -1 : sights.error().row, c.fault);
        if (!sights) continue;
        const auto heights = LineHeights(0, *sights);
        for (size_t i = 0; i < heights.size(); ++i) {
            ASSERT_EQ(heights[i].has_value(), c.heights[i].has_value()) << i;
            EXPECT_NEAR(heights[i].value_or(0), c.heights[i].value_or(0), 1e-12) << i;
        }
    }
}

TEST(PreciseBook, ResolutionsAndAllowedMisclosures) {
    const int units[] = {100000, 200000, 20000, 10000, 1000};
    for (int i = 0; i < 5; ++i) EXPECT_EQ(UnitsPerMetre(i), units[i]);
    for (std::optional<double> unknown : {std::optional<double>(), std::optional(5.0), std::optional(-1.0)})
        EXPECT_FALSE(UnitsPerMetre(unknown));
    EXPECT_NEAR(AllowedMisclosure(9, 0), 0.00268, 0.00001);
    EXPECT_NEAR(AllowedMisclosure(9, 3), 0.0190, 0.0001);
}
