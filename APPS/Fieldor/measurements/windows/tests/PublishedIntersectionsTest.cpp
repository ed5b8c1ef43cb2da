// Worked examples that others have published. Their northings are X, and their feet are taken as metres.
//
//   Ghilani   Elementary Surveying, as quoted by the tests of github.com/wyskoj/autogeoKT (operation/cogo)
//   Mahun     Solution: COGO Intersect and Transformations, problem 1; jerrymahun.com, open access
//   exercise  "Obliczenie współrzędnych x, y punktu 38 na podstawie wcięcia kątowego wprzód", zanotowane.pl/1050/7085
//   Rosetta   Find the intersection of two lines, rosettacode.org
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;

namespace {
struct PublishedIntersections : TaskFixture {};
}  // namespace

TEST_F(PublishedIntersections, GiveThePrintedPoints) {
    session.Setup().jk = int(AngleUnit::Dms);  // degrees, minutes and seconds
    AddPoints({{"C1", 299.40, 2851.28}, {"C2", 2870.15, 3898.72}});
    AddPoints({{"A", 1971.28, 1425.07}, {"An", 2000, 1425.07}, {"B", 5209.64, 7484.80}, {"Bn", 6000, 7484.80}});
    AddPoints({{"1", 1000, 2000}, {"2", 480.951, 1811.082}});
    AddPoints({{"39", 1715.23, -6199.15}, {"41", 858.74, -4936.63}});
    AddPoints({{"R1", 4, 0}, {"R2", 6, 10}, {"R3", 0, 3}, {"R4", 10, 7}});
    const struct {
        const char *source, *window, *header;
        double X, Y, within;
        bool toRight = false;
    } cases[] = {
        {"Ghilani, two circles", "TFWcieciel", "N1=C1 N2=C2 F1=2000 F2=1500", 1481.09, 4464.85, 0.01},
        {"Ghilani, their other point", "TFWcieciel", "N1=C2 N2=C1 F1=1500 F2=2000", 2272.28, 2523.02, 0.01},
        {"exercise", "TFWcieciek", "N1=39 N2=41 F1=55.4259 F2=36.4859", 2051.570, -5348.071, 0.001},
        {"Mahun, FP", "TFWcieciek", "N1=1 N2=2 F1=59.0535 F2=71.3408", 463.846, 2435.613, 0.001},
        {"Mahun, LR", "TFWcieciek", "N1=2 N2=1 F1=65.2634 F2=53.2615", 836.445, 1450.051, 0.001},
        // No example of a side intersection: the same triangles, from their third angle and the printed side.
        {"Mahun, FP again", "TFWciecieb", "N1=2 N2=1 F1=49.2017 F2=690.811", 463.846, 2435.613, 0.003, true},
        {"Mahun, LR again", "TFWciecieb", "N1=1 N2=2 F1=61.0711 F2=573.754", 836.445, 1450.051, 0.003},
        {"Rosetta", "TFPrzecpr", "N1=R1 N2=R2 N3=R3 N4=R4", 5, 5, 1e-9},
        {"Ghilani 11.2, azimuths as turns from the north", "TFPrzecpr", "N1=A N2=An F2=76.0424 N3=B N4=Bn F4=141.3016",
         3759.83, 8637.85, 0.01},
    };
    int nr = 100;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.source);
        Open(c.window);
        FillHeader(driver, c.header);
        if (c.toRight) driver.Choose("TYP1", "prawego");
        driver.Fill("Nr1", QString::number(++nr));
        driver.Reply("OK, Następne", platform::Prompts::Answer::No);
        driver.Press("SBCalc");
        Punkt found;
        ASSERT_TRUE(session.Points().FindPkt(QString::number(nr), found));
        EXPECT_NEAR(found.X, c.X, c.within);
        EXPECT_NEAR(found.Y, c.Y, c.within);
        driver.Close();
    }
}
