#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;

struct DziennikKatow : TaskFixture {};

TEST_F(DziennikKatow, AnglesInOneFaceAndInBoth) {
    const struct {
        const char *left, *right, *left2, *right2, *angle, *fk, *firstFace;
    } cases[] = {
        {"10", "110.002", "210", "310.004", "100.0030", "0.0020", "100.0020"},
        {"350", "50", "", "", "100.0000", "", "100.0000"},
        {"350", "50", "150", "", "100.0000", "", "100.0000"},
        {"10", "10.001", "210.003", "210", "399.9990", "-0.0040", "0.0010"},  // on either side of 0
        {"10", "", "", "", "", "", ""},
        {"", "75", "", "", "75.0000", "", "75.0000"},  // the circle was set to 0 on the left point
    };
    AddPoints({{"1", 0, 0}, {"2", 10, 0}, {"3", 0, 10}});
    Open("TFDziennikKatow");
    for (const auto& c : cases)
        driver.FillRow("Grid", -1,
                       {{"Nr", "1"},
                        {"Nr1", "2"},
                        {"NR2", c.fk == cases[0].fk ? "3" : "?"},
                        {"F1", c.left},
                        {"F2", c.right},
                        {"F3", c.left2},
                        {"F4", c.right2}});
    for (const bool one : {false, true}) {
        driver.Check("CBKolo", one);
        for (int row = 0; row < int(std::size(cases)); ++row) {
            SCOPED_TRACE(row);
            const auto& c = cases[row];
            EXPECT_EQ(driver.Cell("Grid", row, "Kat"), one ? c.firstFace : c.angle);
            EXPECT_EQ(driver.Cell("Grid", row, "Fk"), one ? "" : c.fk);
        }
    }
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("Dziennik kątów"));
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls, QStringList({"Pkt 0 0 0 1 1", "Pkt 10 0 0 1 2", "Pkt 0 10 0 1 3", "Line 0 0 10 0",
                                         "Line 0 0 0 10", "Luk 0 0 10 0 0 10 100.0020"}));
}
