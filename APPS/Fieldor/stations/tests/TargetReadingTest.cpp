#include "APPS/Fieldor/stations/TargetReading.h"

#include <gtest/gtest.h>

using namespace fieldor;

namespace {

constexpr double kNo = -1;  // nothing
enum Unit { kDms, kGon };
enum Zero { kZenith, kHorizon };

void ExpectValue(std::optional<double> found, double expected) { EXPECT_NEAR(found.value_or(kNo), expected, 1e-9); }

}  // namespace

// A point 40 m north and 30 m higher, 50 m along the slope, and its likes.
TEST(TargetReading, DistancesDirectionsAndHeights) {
    const double up = std::atan2(30, 40) * 200 / std::numbers::pi, aside = std::asin(0.6) * 200 / std::numbers::pi;
    const struct {
        const char* name;
        Unit unit;
        Zero zero;
        TargetReading reading;
        double distance, direction, dh;  // direction in gon
    } cases[] = {
        {"slope and zenith distance", kGon, kZenith, {false, false, 10, 50, 100 - up}, 40, 10, 30},
        {"face two", kGon, kZenith, {false, false, 210, 50, 300 + up}, 40, 10, 30},
        {"face two, west of north", kGon, kZenith, {false, false, 150, 50, 300 + up}, 40, 350, 30},
        {"elevation", kGon, kHorizon, {false, false, 10, 50, up}, 40, 10, 30},
        {"elevation, face two", kGon, kHorizon, {false, false, 210, 50, 200 - up}, 40, 10, 30},
        {"downwards", kGon, kHorizon, {false, false, 10, 50, 400 - up}, 40, 10, -30},
        {"straight down is still face one", kGon, kZenith, {true, false, 10, 40, 200}, 40, 10, kNo},
        {"a level distance, and a circle that reads 0", kGon, kZenith, {true, false, 10, 40, 0}, 40, 10, kNo},
        {"straight up", kGon, kZenith, {false, false, 10, 40, 0}, 0, 10, 40},
        {"degrees", kDms, kZenith, {true, false, 45.3, 40, 45}, 40, 50.5555555556, 40},
        {"degrees, face two", kDms, kZenith, {true, false, 225.3, 40, 315}, 40, 50.5555555556, 40},
        {"degrees above 100 are not face two", kDms, kHorizon, {true, false, 90, 40, 45}, 40, 100, 40},
        {"horizontal", kGon, kZenith, {true, false, 10, 40, 50}, 40, 10, 40},
        {"slope and height difference", kGon, kZenith, {false, true, 10, 50, 30}, 40, 10, 30},
        {"horizontal and height difference", kGon, kZenith, {true, true, 310, 50, 301}, 50, 310, 301},
        {"higher than the slope is long", kGon, kZenith, {false, true, 10, 30, 50}, kNo, 10, kNo},
        {"no vertical reading", kGon, kZenith, {false, false, 10, 50, {}}, 50, 10, kNo},
        {"direction only", kGon, kZenith, {false, false, 10, {}, 90}, kNo, 10, kNo},
        {"distance only", kGon, kZenith, {false, false, {}, 50, 100}, 50, kNo, 0},
        {"beside the prism", kGon, kZenith, {true, false, 10, 4, {}, {}, 3}, 5, 10 + aside, kNo},
        {"behind the prism", kGon, kZenith, {true, false, 10, 4, {}, {}, 0, 0.5}, 4.5, 10, kNo},
        {"behind a prism that was not measured", kGon, kZenith, {true, false, 10, 0, 90, {}, 0, 0.5}, kNo, 10, kNo},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        TSetup setup;
        setup.jk = c.unit;
        setup.m0v = c.zero;
        ExpectValue(GetHorizontalDistance(setup, c.reading), c.distance);
        const auto direction = GetObservedDirection(setup, c.reading);
        ExpectValue(direction ? std::optional(direction->Gon()) : std::nullopt, c.direction);
        ExpectValue(GetObservedHeightDifference(setup, c.reading), c.dh);
    }
}

TEST(TargetReading, LevelSightsAreCorrectedForTheEarthToo) {
    TSetup setup;
    setup.Refrakcja = true;
    const TargetReading level{.direction = 0, .distance = 1000, .vertical = 100};
    EXPECT_NEAR(*GetObservedHeightDifference(setup, level), 0.87 * 1e6 / 2 / 6367650, 1e-6);
}

TEST(TargetReading, ErrorsOfAPicket) {
    TSetup setup;
    setup.WyrTypBledow = 0;
    setup.md = 0.03;
    setup.mk = 4e-4;
    const PicketErrors level = ComputePicketErrors(setup, 100, 0);
    EXPECT_NEAR(level.mp, 0.05, 1e-12);
    EXPECT_NEAR(level.mh, std::hypot(std::hypot(0.005, 0.005), 100 * 3.1415926535e-5), 1e-12);
    const PicketErrors steep = ComputePicketErrors(setup, 0, 50);  // only the distance counts
    EXPECT_NEAR(steep.mp, 0.03, 1e-12);
    EXPECT_NEAR(steep.mh, std::hypot(0.03, 0.005, 0.005), 1e-12);
}
