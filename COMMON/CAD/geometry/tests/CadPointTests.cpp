#include "COMMON/CAD/geometry/CadPoint.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

using namespace cad;

TEST(CadPoint, SameWithinATenthOfAMillimetre) {
    EXPECT_TRUE(SameCadPoint3D({0, 0, 0}, {0.00009, -0.00009, 0.00009}));
    EXPECT_FALSE(SameCadPoint3D({0, 0, 0}, {0.0001, 0, 0}));
    EXPECT_FALSE(SameCadPoint3D({0, 0, 0}, {0, 0, 0.0001}));
    EXPECT_FALSE(TCadPoint3D{}.EqualsWithin({}, 0));
    EXPECT_TRUE((TCadPoint3D{0, 0, 0}.EqualsExact({-0.0, 0, 0})));
}

TEST(CadPoint, TurnsAndScalesAboutABasePoint) {
    TCadPoint3D p{5500002, 7500001, 3};
    const TCadPoint3D base{5500001, 7500001, 100};
    p.RotateAbout(base, std::numbers::pi / 2);
    EXPECT_TRUE(p.EqualsWithin({5500001, 7500002, 3}, 1e-8));
    EXPECT_EQ(p.Z, 3);
    EXPECT_TRUE(p.ScaleAbout(base, 0).EqualsExact(base));
    EXPECT_DOUBLE_EQ((TCadPoint3D{0, 0}.AzimuthTo({0, 1})), std::numbers::pi / 2);
    EXPECT_DOUBLE_EQ((TCadPoint3D{0, 0}.AzimuthTo({-1, 0})), std::numbers::pi);
}
