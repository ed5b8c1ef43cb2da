#include "PLATFORM/text/DecimalRound.h"

#include <gtest/gtest.h>

using platform::DecimalRound;

TEST(DecimalRound, TiesGoToTheEvenDigitWithinTheErrorOfTheBinaryForm) {
    struct {
        double value;
        int decimals;
        double rounded;
    } const cases[] = {
        {2.125, 2, 2.12},
        {2.135, 2, 2.14},
        {-2.135, 2, -2.14},
        {0.5, 0, 0},
        {1.5, 0, 2},
        {-2.5, 0, -2},
        {2.1251, 2, 2.13},
        {1250, -2, 1200},
        {1350, -2, 1400},
        {5432123.455, 2, 5432123.46},
        {7500000.1, 1, 7500000.1},
        {1e300, 2, 1e300},
    };
    for (const auto& c : cases) EXPECT_EQ(DecimalRound(c.decimals, c.value), c.rounded) << c.value;
}

// Every tie of a whole range of coordinates, against integers that know no binary error.
TEST(DecimalRound, NoTieOfACoordinateIsMissed) {
    for (int thousandths = 5; thousandths < 2'000'000; thousandths += 10) {
        const double coordinate = (5'400'000'000LL + thousandths) / 1000.0;
        const long long hundredths = (5'400'000'000LL + thousandths) / 10;
        const long long even = hundredths + hundredths % 2;
        ASSERT_EQ(DecimalRound(2, coordinate), even / 100.0) << thousandths;
    }
}
