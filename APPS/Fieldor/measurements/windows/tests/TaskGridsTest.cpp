// Windows whose grid shows all tasks of their kind.
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Driver;

namespace {

struct TaskGrids : TaskFixture {
    TaskGrids() {
        AddPoints({{"1", 0, 0, 100, {}, 1},
                   {"2", 30, 40, 101},
                   {"3", 10, 0},
                   {"4", 0, 10, 102},
                   {"5", 0, 12.34},
                   {"6", 0, 12.375},
                   {"7", 0, 12.38},
                   {"8", 0, 12.32}});
    }
};

}  // namespace

TEST_F(TaskGrids, AnglesRunClockwiseAndAddUp) {
    Open("TFKaty");
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", "3"}, {"N3", "4"}});
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", "4"}, {"N3", "3"}});
    EXPECT_EQ(driver.Cell("Grid", 0, "F1"), "100.0000");
    EXPECT_EQ(driver.Cell("Grid", 1, "F1"), "300.0000");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Text("SumaOdl"), "400.0000");
    driver.FillRow("Grid", 1, {{"N3", "5"}});
    EXPECT_EQ(driver.Cell("Grid", 1, "F1"), "0.0000");
    EXPECT_EQ(driver.Text("SumaOdl"), "");
    EXPECT_EQ(Count("select count(*) from MASTER where Type = 'KAT'"), 2);

    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.mid(0, 3), QStringList({"Line 0 0 10 0", "Line 0 0 0 10", "Luk 0 0 10 0 0 10 100.0000"}));
    EXPECT_EQ(sketch.Calls.size(), 12);
}

TEST_F(TaskGrids, ASumGoesWhenAnotherWindowAddsARow) {
    const TaskWindow& first = Open("TFOdlAz");
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", "2"}});
    driver.Press("SBCalc");
    const auto sum = [&] { return first.findChild<QLineEdit*>("SumaOdl")->text(); };
    EXPECT_EQ(sum(), "50.00");
    Open("TFOdlAz");
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", "3"}});
    EXPECT_EQ(sum(), "");
}

TEST_F(TaskGrids, ANumberWithoutAPointIsRefused) {
    Open("TFKaty");
    driver.OnDialog("TDlgChkpkt", [](platform::Driver& d) { d.Press("&Anuluj"); });
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", "3"}, {"N3", "99"}});
    EXPECT_EQ(driver.Cell("Grid", 0, "N3"), "");
    EXPECT_EQ(driver.Cell("Grid", 0, "F1"), "");
}

TEST_F(TaskGrids, DistancesFollowEachOther) {
    Open("TFOdlAz");
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", "2"}});
    EXPECT_EQ(driver.Cell("Grid", 1, "N1"), "2");
    driver.FillRow("Grid", 1, {{"N2", "4"}});
    driver.FillRow("Grid", 2, {{"N2", "3"}});
    const struct {
        const char* column;
        QStringList rows;
    } cases[] = {{"N1", {"1", "2", "4", "3"}},
                 {"F1", {"50.00", "42.43", "14.14", ""}},
                 {"F2", {"59.0334", "250.0000", "350.0000", ""}},
                 {"F4", {"1.00", "1.00", "", ""}},  // point 3 has no height
                 {"F3", {"2.00", "2.36", "", ""}}};
    driver.Press("Spadki");
    for (const auto& c : cases)
        for (int row = 0; row < 4; ++row) EXPECT_EQ(driver.Cell("Grid", row, c.column), c.rows[row]) << c.column << row;
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Text("SumaOdl"), "106.57");
    driver.Check("SkosneCB");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Cell("Grid", 0, "F1"), "50.01");
    driver.Close();
    EXPECT_EQ(Count("select count(*) from MASTER where Type = 'ODL'"), 3);
}

TEST_F(TaskGrids, AReportHasTheColumnsInSightAndLeavesTheSwitches) {
    Open("TFOdlAz");
    driver.Press("Spadki");
    driver.Check("SkosneCB");
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", "2"}});
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().join(u' ').contains("Spadek (%)")) << ReportText().join(u' ').toStdString();
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", "2"}});
    EXPECT_EQ(driver.Cell("Grid", 1, "F1"), "50.01");
}

TEST_F(TaskGrids, ASwitchBesideTheRowsCountsForAll) {
    Open("TFOdlAz");
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", "2"}});
    driver.FillRow("Grid", 1, {{"N1", "2"}, {"N2", "1"}});
    const struct {
        const char* pressed;
        const char* distance;
    } cases[] = {{"SkosneCB", "50.01"}, {"Zaokraglenie1", "50.00"}, {"Zaokraglenie1", "50.01"}, {"SkosneCB", "50.00"}};
    for (const auto& c : cases) {
        driver.Press(c.pressed);
        for (int row = 0; row < 2; ++row) EXPECT_EQ(driver.Cell("Grid", row, "F1"), c.distance) << c.pressed << row;
        driver.Press("SBPrint");
        EXPECT_EQ(ReportText().join(u' ').count(c.distance), 2) << ReportText().join(u' ').toStdString();
    }
    driver.Press("SkosneCB");
    driver.Close();
    Open("TFOdlAz");
    driver.FillRow("Grid", 2, {{"N1", "1"}, {"N2", "2"}});
    EXPECT_EQ(driver.Cell("Grid", 2, "F1"), "50.01") << "like those above it";
    for (int press = 0; press < 2; ++press) driver.Press("Zaokraglenie1");
    EXPECT_EQ(driver.Cell("Grid", 0, "F1"), "50.01") << "the rows keep their other switches";
}

// "No" leaves the points as they were, on paper too. "Oblicz" takes those of today.
TEST_F(TaskGrids, AReportHasTheDistancesInSight) {
    session.Setup().kolizja = kOverwrite;
    Open("TFOdlAz");
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", "3"}});
    driver.Close();
    AddPoints({{"3", 11, 0}});
    driver.Reply("zmieniły się, odświeżyć", platform::Prompts::Answer::No);
    Open("TFOdlAz").ShowStored();
    const auto expectBoth = [&](const char* distance) {
        driver.Press("SBPrint");
        EXPECT_EQ(driver.Cell("Grid", 0, "F1"), distance);
        EXPECT_TRUE(ReportText().join(u' ').contains(distance)) << ReportText().join(u' ').toStdString();
    };
    driver.Reply("zmieniły się, odświeżyć", platform::Prompts::Answer::No);
    expectBoth("10.00");
    driver.Press("SBCalc");
    expectBoth("11.00");
    session.Mesg().Lines.clear();
    session.Database().Execute("delete from POINTS where Nr = '3'");
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", "2"}});
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Cell("Grid", 0, "N2") + driver.Cell("Grid", 0, "F1"), "311.00") << "it stays where it was";
}

TEST_F(TaskGrids, AReportWithNewerDataThanTheWindowSaysSo) {
    session.Setup().kolizja = kOverwrite;
    const struct {
        const char *window, *header;
        Driver::Cells row;
    } cases[] = {{"TFOdlAz", "", {{"N1", "1"}, {"N2", "3"}}},
                 {"TFRzutowanie", "N1=1 N2=4", {{"Nr", "3"}}},
                 {"TFPorownXY", "", {{"Nr", "1"}, {"Nr1", "3"}}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.window);
        AddPoints({{"3", 10, 0}});
        Open(c.window);
        FillHeader(driver, c.header);
        driver.FillRow("Grid", -1, c.row);
        const auto expectWarnings = [&](int warnings) {
            driver.Press("SBPrint");
            EXPECT_EQ(driver.Told().size(), warnings);
        };
        expectWarnings(0);
        AddPoints({{"3", 11, 0}});
        driver.Reply("odświeżyć", platform::Prompts::Answer::Yes);
        expectWarnings(0);
        driver.Close();
    }
}

TEST_F(TaskGrids, AnglesOfAnotherUnitAreShownInThatOfToday) {
    const struct {
        const char* window;
        Driver::Cells row;
        const char *column, *degrees;
    } cases[] = {{"TFKaty", {{"N1", "1"}, {"N2", "3"}, {"N3", "4"}}, "F1", "90.0000"},
                 {"TFOdlAz", {{"N1", "1"}, {"N2", "4"}}, "F2", "90.0000"}};
    for (const auto& c : cases) {
        session.Setup().jk = int(AngleUnit::Gon);
        Open(c.window);
        driver.FillRow("Grid", -1, c.row);
        driver.Close();
        session.Setup().jk = int(AngleUnit::Dms);
        Open(c.window);
        driver.FillRow("Grid", -1, c.row);
        for (int row : {0, 1}) EXPECT_EQ(driver.Cell("Grid", row, c.column), c.degrees) << c.window << row;
        driver.Close();
    }
}

TEST_F(TaskGrids, DistancesAreRoundedToFiveCentimetres) {
    Open("TFOdlAz");
    for (const char* nr : {"5", "8", "6", "7"}) driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", nr}});
    driver.Press("Zaokrąglenie do 5cm");
    driver.Press("SBCalc");
    const char* rounded[] = {"12.35", "12.30", "12.35", "12.40"};
    for (int row = 0; row < 4; ++row) EXPECT_EQ(driver.Cell("Grid", row, "F1"), rounded[row]);
}

// The choice is made with the column that the user has just hidden.
TEST_F(TaskGrids, TheAzimuthStaysHidden) {
    Open("TFOdlAz");
    driver.Press("Azymut");
    driver.Close();
    TaskWindow& next = Open("TFOdlAz");
    EXPECT_FALSE((*next.Grid)[u"F2"].visible);
    driver.Press("Azymut");
    driver.Close();
}

TEST_F(TaskGrids, ABatchAsksNothingAboutPointsThatAreGone) {
    Open("TFKaty");
    driver.FillRow("Grid", -1, {{"N1", "1"}, {"N2", "3"}, {"N3", "4"}});
    driver.Close();
    session.Database().Sql("delete from POINTS where Nr = '3'").Run();
    EXPECT_TRUE(RunInBatch("KAT", 1, "SBCalc"));
    EXPECT_EQ(Count("select count(*) from MASTER where N2 = '3' and F1 = 100"), 1);
}
