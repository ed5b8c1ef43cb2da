#include "PLATFORM/text/DecimalRound.h"

#include <gtest/gtest.h>

TEST(DecimalRound, AlsoToTensAndHundreds) {
    EXPECT_EQ(platform::DecimalRound(-2, 1250), 1200);
    EXPECT_EQ(platform::DecimalRound(-2, 1350), 1400);
    EXPECT_EQ(platform::DecimalRound(2, 1e300), 1e300);
}
