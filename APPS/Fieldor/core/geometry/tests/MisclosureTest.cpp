#include "APPS/Fieldor/core/geometry/Misclosure.h"

#include <gmock/gmock.h>

#include <numeric>

using namespace fieldor;
using testing::DoubleNear;
using testing::ElementsAre;

TEST(Misclosure, StepsSpreadEvenly) {
    const auto about = [](double v) { return DoubleNear(v, 1e-12); };
    EXPECT_THAT(DistributeMisclosure(4, 0.0010, 0.0001),
                ElementsAre(about(0.0002), about(0.0003), about(0.0003), about(0.0002)));
    EXPECT_THAT(DistributeMisclosure(3, -0.003, 0.001), ElementsAre(about(-0.001), about(-0.001), about(-0.001)));
    EXPECT_THAT(DistributeMisclosure(2, 0.00009, 0.0001), ElementsAre(0, 0));
}

TEST(Misclosure, NothingIsLost) {
    for (int n = 1; n < 12; ++n)
        for (const double step : {0.0001, 0.0007, 0.001, 0.01})
            for (double misclosure = -0.0203; misclosure < 0.02; misclosure += 0.00037) {
                if (std::abs(misclosure) < 0.0001) continue;
                const auto corrections = DistributeMisclosure(n, misclosure, step);
                ASSERT_NEAR(std::accumulate(corrections.begin(), corrections.end(), 0.0), misclosure, 1e-12)
                    << n << " " << step;
            }
    const auto corrections = DistributeMisclosure(3, 7500014, 0.001);  // a coordinate in place of a height
    EXPECT_NEAR(std::accumulate(corrections.begin(), corrections.end(), 0.0), 7500014, 1e-6);
}

TEST(Misclosure, ShareOfASection) {
    EXPECT_DOUBLE_EQ(SplitCorrectionH(4, 0.010, 3), 0.002);
    EXPECT_DOUBLE_EQ(SplitCorrectionH(50, 0.010, 3), 0.001);  // a whole millimetre for as many as it takes
    EXPECT_DOUBLE_EQ(SplitCorrectionH(1, 0.0123, 3), 0.0123);
}
