/*
 * Runs Compare over pairs of points with some values absent, and checks both which results exist
 * and what they are.
 */
#include "APPS/Fieldor/measurements/Comparison.h"

#include <gtest/gtest.h>

using namespace fieldor;

TEST(Comparison, KnowsOnlyWhatBothPointsHave) {
    using Value = std::optional<double>;
    const Value none;
    // Differences are second minus first, taken after rounding: X values 100.004 and 100.006
    // become 100.00 and 100.01, so Dx is 0.01, not 0.002. The mean height makes do with one side,
    // while the mean X needs both.
    const struct {
        const char* name;
        ComparedPoint first, second;
        Value Dx, Dy, Dh, Dp, Xsr, Hsr;
    } cases[] = {
        {"both whole", {10, 20, 5}, {13, 24, 6}, 3, 4, 1, 5, 11.5, 5.5},
        {"as they are shown", {100.004, 0, 1.0004}, {100.006, 0, 1.0006}, 0.01, 0, 0.001, 0.01, 100.005, 1.0005},
        {"one height", {10, 20, none}, {13, 24, 6}, 3, 4, none, 5, 11.5, 6},
        {"an empty side", {10, 20, 5}, {}, none, none, none, none, none, 5},
        {"heights alone", {none, none, 5}, {none, none, 7}, none, none, 2, none, none, 6},
    };
    for (const auto& c : cases) {
        const Comparison r = Compare(TSetup(), c.first, c.second);
        const std::pair<Value, Value> values[] = {{r.Dx, c.Dx}, {r.Dy, c.Dy},   {r.Dh, c.Dh},
                                                  {r.Dp, c.Dp}, {r.Xsr, c.Xsr}, {r.Hsr, c.Hsr}};
        for (const auto& [is, should] : values) {
            EXPECT_EQ(is.has_value(), should.has_value()) << c.name;
            // An empty value reads as 0 here, so only the check above tells it from a real zero.
            EXPECT_NEAR(is.value_or(0), should.value_or(0), 1e-9) << c.name;
        }
    }
}
