#include "APPS/Fieldor/core/geometry/Angles.h"

#include <gtest/gtest.h>

using namespace fieldor;

namespace {
constexpr double kPi = std::numbers::pi;
Angle Deg(double v) { return Angle::FromDegrees(v); }
}  // namespace

TEST(Angles, ReadingAndWritingOfEveryUnit) {
    struct {
        AngleUnit unit;
        double value, degrees;
    } const cases[] = {
        {AngleUnit::Dms, 90.3015, 90 + 30 / 60.0 + 15 / 3600.0},
        {AngleUnit::Dms, 0.29, 29 / 60.0},  // 0.29 * 100 is below 29
        {AngleUnit::Dms, -12.0030, -30 / 3600.0 - 12},
        {AngleUnit::Dms, 359.5959, 360 - 1 / 3600.0},
        {AngleUnit::Gon, 100, 90},
        {AngleUnit::Degrees, 57.5, 57.5},
        {AngleUnit::Radians, kPi, 180},
    };
    for (const auto& c : cases) {
        EXPECT_NEAR(AngleToRad(c.unit, c.value).Degrees(), c.degrees, 1e-10) << c.value;
        EXPECT_NEAR(RadToAngle(c.unit, Deg(c.degrees)), c.value, 1e-10) << c.value;
    }
}

TEST(Angles, EveryWholeSecondComesBackWhole) {
    for (int s = 0; s < 360 * 3600; s += 7) {
        const double packed = RadToAngle(AngleUnit::Dms, Deg(s / 3600.0));
        ASSERT_NEAR(packed, s / 3600 + s / 60 % 60 / 100.0 + s % 60 / 10000.0, 1e-10) << s;
        ASSERT_NEAR(AngleToRad(AngleUnit::Dms, packed).Degrees() * 3600, s, 1e-5) << s;
        ASSERT_TRUE(IsReading(AngleUnit::Dms, QString::number(-packed, 'f', 4).toDouble())) << s;
    }
}

TEST(Angles, PackedAnglesNeverShowSixtySeconds) {
    EXPECT_DOUBLE_EQ(RoundDms(4, 12.29596), 12.30);
    EXPECT_DOUBLE_EQ(RoundDms(2, 12.5945), 13.0);
    EXPECT_DOUBLE_EQ(RoundDms(0, 12.3500), 13);
    EXPECT_DOUBLE_EQ(RoundDms(6, -12.295996), -12.295996);
}

TEST(Angles, NobodyReadsSixtyMinutes) {
    for (int minutes = 0; minutes < 60; ++minutes)
        EXPECT_FALSE(IsReading(AngleUnit::Dms, 98 + minutes / 100.0 + 0.0060)) << minutes;
    EXPECT_FALSE(IsReading(AngleUnit::Dms, -98.6512));
    EXPECT_TRUE(IsReading(AngleUnit::Gon, 98.6512));
}

TEST(Angles, VerticalCircle) {
    TSetup setup;
    setup.jk = int(AngleUnit::Gon);
    setup.dm0v = 0.002;
    EXPECT_NEAR(VertAngleToElev(setup, 100).Radians(), 0.001, 1e-12);
    EXPECT_NEAR(VertAngleToElev(setup, 300).Radians(), -0.001, 1e-12);  // the other face: the mean is free of the error
    setup.m0v = 1;
    EXPECT_NEAR(VertAngleToElev(setup, 10).Radians(), kPi / 20 - 0.001, 1e-12);
    EXPECT_NEAR(VertAngleToElev(setup, 190).Radians(), kPi / 20 + 0.001, 1e-12);
    EXPECT_NEAR(VertAngleToElev(setup, 390).Radians(), -kPi / 20 - 0.001, 1e-12);
    for (const int zero : {0, 1})
        for (const double elevation : {-0.4, 0.0, 0.4}) {
            setup.m0v = zero;
            const double reading = ElevToVertAngle(setup, Angle::FromRadians(elevation));
            EXPECT_NEAR(VertAngleToElev(setup, reading).Radians(), elevation, 1e-12);
        }
}

TEST(Angles, MeanOfDirections) {
    struct {
        double a1, a2, mean, difference;
    } const cases[] = {{10, 20, 15, 10}, {350, 20, 5, 30}, {20, 350, 5, -30}, {-20, 10, 355, 30}, {355, 359, 357, 4}};
    for (const auto& c : cases) {
        const AzimuthMean mean = MeanAzimuth(Deg(c.a1), Deg(c.a2));
        EXPECT_NEAR(mean.mean.Degrees(), c.mean, 1e-9) << c.a1;
        EXPECT_NEAR(mean.difference.Degrees(), c.difference, 1e-9) << c.a1;
    }
}
