/*
 * Checks the conversion between a point and its chainage and offset along a measured line, there
 * and back, and the reading of sums typed as text.
 */
#include "APPS/Fieldor/measurements/MeasuringLine.h"

#include <gtest/gtest.h>

using namespace fieldor;

TEST(MeasuringLine, PointsAndOffsetsBelongTogether) {
    const PointXY a{0, 0}, b{100, 0}, c{30, 40};
    // Where 100 m were measured as 50, both values double: 15 and -2 become 30 and -4. On the
    // slanting line, along is (0.6, 0.8) and right is (-0.8, 0.6), so 50 and 10 lead to (30, 40) +
    // (-8, 6) = (22, 46).
    const struct {
        const char* name;
        MeasuringLine line;
        RectangularOffset measured;
        PointXY point;
    } cases[] = {
        {"to the right", {a, b, 100, a}, {30, 5}, {30, 5}},
        {"to the left", {a, b, 100, a}, {30, -5}, {30, -5}},
        {"behind the start", {a, b, 100, a}, {-10, 0}, {-10, 0}},
        {"measured too long", {a, b, 50, a}, {15, -2}, {30, -4}},
        {"the start has a chainage", {a, b, 100, a, 10}, {10, 0}, {0, 0}},
        {"from another point", {a, b, 100, {20, 7}, 0}, {5, 1}, {25, 8}},
        {"aslant", {a, c, 50, a}, {50, 10}, {22, 46}},
    };
    for (const auto& c : cases) {
        const PointXY point = PointOf(c.line, c.measured);
        EXPECT_NEAR(point.X, c.point.X, 1e-12) << c.name;
        EXPECT_NEAR(point.Y, c.point.Y, 1e-12) << c.name;
        const RectangularOffset back = OffsetOf(c.line, point);
        EXPECT_NEAR(back.chainage, c.measured.chainage, 1e-12) << c.name;
        EXPECT_NEAR(back.offset, c.measured.offset, 1e-12) << c.name;
    }
}

TEST(MeasuringLine, SignedTermsAreSummed) {
    // Comma and point both mark decimals. A sign without a number, two signs in a row or a blank
    // between digits gives no sum at all rather than a partial one.
    const struct {
        const char* typed;
        std::optional<double> sum;
    } cases[] = {{"12.5", 12.5}, {"12,5+3", 15.5}, {"12-2", 10}, {"-2", -2},
                 {"-5+2", -3},   {"1+2 - 4", -1},  {"5+", {}},   {"a", {}},
                 {"", {}},       {"5--2", {}},     {" -2 ", -2}, {"20,5 5", {}}};  // two cells of a spreadsheet
    for (const auto& c : cases) EXPECT_EQ(SumOfTerms(QString::fromUtf8(c.typed)), c.sum) << c.typed;
}
