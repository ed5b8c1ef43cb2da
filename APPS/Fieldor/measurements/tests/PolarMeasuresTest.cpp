/*
 * Checks the values needed to set out a point, and that measuring them leads back to it.
 * MeasuresTo turns a point into direction, distance and elevation as seen from an oriented
 * station, and MeasuredPoint takes direction and distance back to coordinates. The elevation stays
 * empty where a height is unknown.
 */
#include "APPS/Fieldor/measurements/PolarMeasures.h"

#include <gtest/gtest.h>

using namespace fieldor;

TEST(PolarMeasures, APointMeasuredAsItWasSetOutStandsThere) {
    const TSetup setup;
    const Punkt station{"S", 0, 0, 100}, north{"N", 100, 0}, west{"W", 0, -50};
    // The direction is the reading on the reference plus the azimuth of the point less that of the
    // reference, kept within a full circle: 350 + 100 - 0 = 450 becomes 50, and 10 + 250 - 300 =
    // -40 becomes 360.
    const struct {
        const char* name;
        Punkt reference;
        double reading;  // gon, as the directions
        Punkt point;
        double direction, distance;
    } cases[] = {
        {"to the right", north, 0, {"1", 0, 50}, 100, 50},
        {"past the zero of the circle", north, 350, {"1", 0, 50}, 50, 50},
        {"to the left", west, 10, {"1", -30, -30}, 360, std::hypot(30, 30)},
        {"the reference itself", west, 399, west, 399, 50},
    };
    for (const auto& c : cases) {
        const OrientedStation from{station, c.reference, Angle::FromGon(c.reading)};
        const PolarMeasures measures = MeasuresTo(setup, from, c.point, 0);
        EXPECT_NEAR(measures.direction.Gon(), c.direction, 1e-9) << c.name;
        EXPECT_NEAR(measures.distance, c.distance, 1e-9) << c.name;
        const PointXY staked = MeasuredPoint(setup, from, measures.direction, measures.distance);
        EXPECT_NEAR(staked.X, c.point.X, 1e-9) << c.name;
        EXPECT_NEAR(staked.Y, c.point.Y, 1e-9) << c.name;
    }
}

TEST(PolarMeasures, OnlyKnownHeightsGiveAnElevation) {
    const TSetup setup;
    const OrientedStation from{{"S", 0, 0, 100}, {"N", 100, 0}, {}, 1.5};
    const auto elevation = [&](const OrientedStation& station, const Punkt& point, double targetHeight) {
        return MeasuresTo(setup, station, point, targetHeight).elevation;
    };
    // Instrument and target both stand 1.5 above their points and cancel out: 10 m up over 10 m is
    // 50 gon. With a target height of 0 the sight drops by 1.5 m.
    EXPECT_NEAR(elevation(from, {"1", 0, 10, 110}, 1.5)->Gon(), 50, 1e-9);
    EXPECT_NEAR(elevation(from, {"1", 0, 10, 100}, 1.5)->Gon(), 0, 1e-9);
    EXPECT_LT(elevation(from, {"1", 0, 10, 100}, 0)->Gon(), 0);
    EXPECT_FALSE(elevation(from, {"1", 0, 10}, 1.5));
    EXPECT_FALSE(elevation({{"S", 0, 0}, from.reference, {}}, {"1", 0, 10, 110}, 1.5));
}
