#include "COMMON/CAD/geometry/CenterLine.h"
#include "COMMON/CAD/geometry/PointListTools.h"

#include <gtest/gtest.h>

using namespace cad;

TEST(CenterLine, RunsMidwayWithTheMeanHeight) {
    const TCadPoint3DArray bank{{0, 0, 10}, {10, 0, 10}, {20, 0, 12}}, other{{20, 6, 14}, {0, 6, 20}};  // drawn back
    EXPECT_TRUE(TPointListTools::Equals(PolylinesCenterLine(bank, other),
                                        TCadPoint3DArray{{0, 3, 15}, {10, 3, 13.5}, {20, 3, 13}}, false));
    EXPECT_TRUE(PolylinesCenterLine(bank, {}).empty());
    PolylinesCenterLine(bank,
                        TCadPoint3DArray{{0, 3}, {std::numeric_limits<double>::infinity(), 6}});  // a senseless one

    const TCadPoint3DArray rising{{0, 0, 10}, {10, 4, 10}}, falling{{0, 4, 20}, {10, 0, 20}};
    const auto crossing =
        TPointListTools::GetHorizontalClosestProjectedPoint(PolylinesCenterLine(rising, falling), {5, 2}, false);
    EXPECT_TRUE(crossing->Point.EqualsWithin({5, 2, 15}, 1e-9));
}

TEST(CenterLine, CanKeepClearOfBends) {
    const TCadPoint3DArray peaked{{0, 0}, {10, 0}, {10.5, 5}, {11, 0}, {20, 0}}, straight{{0, 10}, {20, 10}};
    EXPECT_GE(TPointListTools::PointIndex(PolylinesCenterLine(peaked, straight), 10, 5), 0);
    EXPECT_EQ(TPointListTools::PointIndex(PolylinesCenterLine(peaked, straight, {.KeepClear = true}), 10, 5), -1);
}
