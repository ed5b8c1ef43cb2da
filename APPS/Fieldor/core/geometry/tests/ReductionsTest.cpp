#include "APPS/Fieldor/core/geometry/Reductions.h"

#include <gtest/gtest.h>
#include <proj.h>

using namespace fieldor;

namespace {

// What PROJ says of the same projection at the same place: map length / terrain length, and the same of areas.
struct Scales {
    double length, area;
};
Scales ScalesByProj(const char* definition, double X, double Y) {
    PJ* projection = proj_create(PJ_DEFAULT_CTX, definition);
    const PJ_FACTORS f = proj_factors(projection, proj_trans(projection, PJ_INV, proj_coord(Y, X, 0, 0)));
    proj_destroy(projection);
    return {f.meridional_scale, f.areal_scale};
}

constexpr char k2000[] = "+proj=tmerc +lat_0=0 +lon_0=21 +k=0.999923 +x_0=7500000 +y_0=0 +ellps=GRS80";
constexpr char k1992[] = "+proj=tmerc +lat_0=0 +lon_0=19 +k=0.9993 +x_0=500000 +y_0=-5300000 +ellps=GRS80";

}  // namespace

TEST(Reductions, ScalesAgreeWithTheProjectionItself) {
    TSetup setup;
    for (const double X : {5450000.0, 5800000.0, 6050000.0})
        for (const double Y : {7400000.0, 7500000.0, 7580000.0}) {
            setup.nr_strefy = kSystem2000;
            const Scales scales = ScalesByProj(k2000, X, Y);
            EXPECT_NEAR(GroundToGridDist(setup, 1000, X, Y), 1000 * scales.length, 1e-5) << X << " " << Y;
            EXPECT_NEAR(GroundToGridArea(setup, 1e6, X, Y), 1e6 * scales.area, 0.2) << X << " " << Y;
        }
    setup.nr_strefy = kSystem1992;
    for (const double Y : {200000.0, 500000.0, 800000.0}) {
        const Scales scales = ScalesByProj(k1992, 500000, Y);
        EXPECT_NEAR(GroundToGridDist(setup, 1000, 500000, Y), 1000 * scales.length, 0.01) << Y;
        EXPECT_NEAR(GroundToGridArea(setup, 1e6, 500000, Y), 1e6 * scales.area, 20) << Y;
    }
}

TEST(Reductions, TheWayBackGivesTheSameLength) {
    struct {
        const char* name;
        int system;
        double X, Y;
    } const cases[] = {
        {"none", 0, 100, 100},       {"1965 zone 1", 1, 5500000, 4600000}, {"1965 zone 5", 5, 5500000, 250000},
        {"1992", 6, 500000, 400000}, {"2000", 7, 5500000, 6570000},        {"outside every zone", 7, 100, 100}};
    TSetup setup;
    setup.RedukcjaNPM = true;
    setup.Hsrednie = 250;
    for (const auto& c : cases) {
        setup.nr_strefy = c.system;
        const double grid = GroundToGridDist(setup, 200, c.X, c.Y);
        EXPECT_LT(grid, 200) << c.name;
        EXPECT_NEAR(GridToGroundDist(setup, grid, c.X, c.Y), 200, 2e-5) << c.name;
        EXPECT_NEAR(GroundDistXY(setup, c.X, c.Y - grid / 2, c.X, c.Y + grid / 2), 200, 2e-5) << c.name;
        EXPECT_NEAR(GridToGroundArea(setup, GroundToGridArea(setup, 1e4, c.X, c.Y), c.X, c.Y), 1e4, 0.002) << c.name;
    }
}

TEST(Reductions, CurvatureAndRefraction) {
    TSetup setup;
    EXPECT_EQ(CurvRefrCorr(setup, {}, 1000), 0);
    setup.Refrakcja = true;
    EXPECT_NEAR(CurvRefrCorr(setup, {}, 1000), 0.0683, 1e-4);  // the 6.8 cm per squared kilometre of every textbook
}

TEST(Reductions, TheBaseLineOfATask) {
    const TSetup setup;
    LineFields fields{100.0, 100.0, 100.0, 200.0, 5};
    const auto line = LineFromFields(setup, fields);  // eastwards: its right is south
    ASSERT_TRUE(line);
    EXPECT_NEAR(line->X, 95, 1e-9);
    EXPECT_NEAR(line->Y, 100, 1e-9);
    fields.Y2 = 100;
    EXPECT_EQ(LineFromFields(setup, fields).error(), u"Punkty prostej pokrywają się");
    fields.Y2.reset();
    EXPECT_EQ(LineFromFields(setup, fields).error(), u"Brak współrzędnych prostej");
}
