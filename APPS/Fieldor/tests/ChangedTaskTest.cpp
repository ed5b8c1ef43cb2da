// A changed task is computed before anybody else gets its results.
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/points/FormerResults.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/levelling/windows/tests/LineFixture.h"
#include "PLATFORM/ui/Commands.h"

using namespace fieldor;
using platform::Prompts;

namespace {

constexpr char kLeaves[] = "Zmieniono dane zadania, a w bazie są jeszcze punkty obliczone z dawnych";
constexpr char kMoved[] = "zmieniły się, odświeżyć ?";

struct ChangedTask : LineFixture {
    ChangedTask() {
        AddPoints({{"S", -100, 0}, {"P1", 0, 0}, {"T", 500, 500}, {"R", 400, 500}});
        session.Setup().kolizja = kOverwrite;
    }
    // To 2 (100, 0) and 3 (100, 100).
    std::int64_t Traverse() {
        TaskWindow& window = Open("TFPoligon");
        driver.Choose("Typ2", "Wiszący");
        driver.Wait();
        FillHeader(driver, "N1=S");
        driver.Check("BezH");
        FillRows("Nr=P1 F1=200 F2=100 | Nr=2 F1=300 F2=100 | Nr=3");
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("2") + ", " + Stored("3"), "100 0 0, 100 100 0");
        return window.Ms.Id();
    }
    // From T, with R as its reference.
    std::int64_t Station() {
        TaskWindow& window = Open("TFTachim");
        FillHeader(driver, "N1=T N2=R F1=1.5 F2=0");
        driver.FillRow("Grid", -1, {{"Nr", "a"}, {"F1", "100"}, {"F2", "50"}, {"F3", "100"}});
        return window.Ms.Id();
    }
};

}  // namespace

TEST_F(ChangedTask, ACorrectedReadingIsOnPaperAndInTheJob) {
    const std::int64_t id = Traverse();
    driver.FillRow("Grid", 0, {{"F2", "110"}});
    driver.Press("SBPrint");  // asks nothing
    EXPECT_EQ(Stored("2") + ", " + Stored("3"), "110 0 0, 110 100 0");
    EXPECT_TRUE(ReportText().join(' ').contains("110.00")) << ReportText().join('\n').toStdString();
    driver.FillRow("Grid", 0, {{"F2", "115"}});
    driver.Press("SBSzkic");
    EXPECT_EQ(Stored("2"), "115 0 0");
    EXPECT_TRUE(driver.Close()) << "without a question";

    Open("PLG", id);
    driver.FillRow("Grid", 0, {{"F2", "120"}});
    driver.Reply(kLeaves, Prompts::Answer::No);
    driver.Close();
    EXPECT_EQ(Stored("2"), "115 0 0");
    Open("PLG", id);
    EXPECT_TRUE(driver.Close()) << "he was asked once";
    EXPECT_TRUE(RunInBatch("PLG", id, "SBPrint"));
    EXPECT_EQ(Stored("2"), "120 0 0") << "paper and job agree";

    Open("PLG", id);
    driver.FillRow("Grid", 0, {{"F2", "130"}});
    driver.Reply(kLeaves, Prompts::Answer::Yes);
    driver.Close();
    EXPECT_EQ(Stored("2"), "130 0 0");
}

TEST_F(ChangedTask, ACorrectedKnownPointTakesTheTaskAlong) {
    const std::int64_t id = Station();
    const std::string first = Stored("a");
    AddPoints({{"T", 500, 510}, {"R", 400, 510}});
    driver.Reply(kMoved, Prompts::Answer::Yes);
    driver.Press("SBPrint");
    const std::string second = Stored("a");
    EXPECT_NE(second, first);
    driver.Close();

    AddPoints({{"T", 500, 500}, {"R", 400, 500}});
    driver.Reply(kMoved, Prompts::Answer::No);
    Open("TAH", id);
    EXPECT_EQ(Stored("a"), second);
    driver.Close();
    driver.Reply(kMoved, Prompts::Answer::No);
    Open("TAH", id);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("a"), first);
    driver.Close();

    AddPoints({{"T", 500, 510}, {"R", 400, 510}});
    EXPECT_TRUE(RunInBatch("TAH", id, "SBPrint"));
    EXPECT_EQ(Stored("a"), first) << "nobody has agreed";
    EXPECT_EQ(RunInBatch("TAH", id, "SBCalc"), true);
}

// The window stands open behind the list of points, and the reading was not left yet.
TEST_F(ChangedTask, AnExportHasWhatWasTypedLast) {
    Traverse();
    driver.FillRow("Grid", 0, {{"F2", "110"}});
    driver.Reply(kLeaves, Prompts::Answer::Yes);
    driver.OnDialog("TDlgListPkt", [](platform::Driver& d) { d.Press("IncAllBtn"), d.Press("OK"); });
    std::vector<Punkt> exported;
    platform::RunCommand([&] { exported = session.The<TDlgListPkt>().ChoosePlaced(); });
    const auto point = std::ranges::find(exported, "2", &Punkt::Nr);
    ASSERT_NE(point, exported.end());
    EXPECT_NEAR(point->X, 110, 1e-6);
    driver.FillRow("Grid", 0, {{"F2", "120"}});
    driver.Reply(kLeaves, Prompts::Answer::No);
    driver.Close();
    driver.Reply("z których wychodzą: 1. Przeliczyć je ?", Prompts::Answer::Yes);
    driver.OnDialog("TDlgListPkt", [](platform::Driver& d) { d.Press("OK"); });
    platform::RunCommand([&] { exported = session.The<TDlgListPkt>().ChoosePlaced(); });
    EXPECT_EQ(Stored("2"), "120 0 0");
}

TEST_F(ChangedTask, OneQuestionNamesTheTasksWhoseResultsAreDue) {
    const std::int64_t station = Station();
    driver.Close();
    const std::int64_t line = Traverse();
    driver.FillRow("Grid", 0, {{"F2", "110"}});
    driver.Reply(kLeaves, Prompts::Answer::No);
    driver.Close();
    // What starts from T, too, but gives no points, or was told where it lies, or what it is to move.
    Open("TFOdlAz");
    driver.FillRow("Grid", -1, {{"N1", "T"}, {"N2", "R"}});
    driver.Close();
    Open("TFNiwelTech");
    FillHeader(driver, "N1=T H1=100.5");
    FillRows("F1=1500 | F2=1200 Nr1=w");
    driver.Press("SBCalc");
    driver.Close();
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    driver.FillRow("Grid", -1, {{"Nr", "T"}, {"Nr1", "t"}});
    driver.Close();
    EXPECT_EQ(Stored("w") + ", " + Stored("t"), "0 0 100.8, 1500 500 0");

    AddPoints({{"T", 510, 500}, {"R", 410, 500}});
    session.The<TDlgListPkt>().MakeSelected({"a", "2"});
    const auto exportPoints = [this] {
        driver.OnDialog("TDlgListPkt", [](platform::Driver& d) { d.Press("OK"); });
        platform::RunCommand([&] { session.The<TDlgListPkt>().ChoosePlaced(); });
    };
    driver.Reply(QString("wychodzą: %1, %2. Przeliczyć je ?").arg(station).arg(line), Prompts::Answer::No);
    exportPoints();
    EXPECT_EQ(Stored("a") + ", " + Stored("2"), "500 450 0, 100 0 0");
    driver.Reply("Przeliczyć je ?", Prompts::Answer::Yes);
    exportPoints();
    EXPECT_EQ(Stored("a") + ", " + Stored("2"), "510 450 0, 110 0 0");
    exportPoints();
}

// He has gone on into a new row, where nobody asks.
TEST_F(ChangedTask, AnExportHasACorrectedHeaderOfTheOpenWindow) {
    Station();
    EXPECT_EQ(Stored("a"), "500 450 0");
    driver.Fill("F2", "100");
    driver.Enter("Grid");
    driver.Reply("wychodzą: 1. Przeliczyć je ?", Prompts::Answer::Yes);
    driver.OnDialog("TDlgListPkt", [](platform::Driver& d) { d.Press("IncAllBtn"), d.Press("OK"); });
    platform::RunCommand([&] { session.The<TDlgListPkt>().ChoosePlaced(); });
    EXPECT_EQ(Stored("a"), "450 500 0");
    EXPECT_TRUE(driver.Close()) << "without a question";
}

// The traverse has started from a wrong point. The offsets are due as soon as it has moved theirs.
TEST_F(ChangedTask, AnExportHasAlsoWhatFollowsTheTasksThatWereDue) {
    const std::int64_t line = Traverse();
    driver.Close();
    Open("TFDomiar");
    FillHeader(driver, "N1=2 N2=3");
    driver.FillRow("Grid", -1, {{"Nr", "w"}, {"F1", "50"}});
    driver.Close();
    AddPoints({{"S", -90, 0}, {"P1", 10, 0}});
    driver.Reply(QString("wychodzą: %1. Przeliczyć je ?").arg(line), Prompts::Answer::Yes);
    driver.OnDialog("TDlgListPkt", [](platform::Driver& d) { d.Press("IncAllBtn"), d.Press("OK"); });
    platform::RunCommand([&] { session.The<TDlgListPkt>().ChoosePlaced(); });
    EXPECT_EQ(Stored("w"), "110 50 0");
    EXPECT_FALSE(driver.Told().join(' ').contains("Nie przeliczono"));
}

TEST_F(ChangedTask, LookingChangesNothing) {
    const std::int64_t line = Traverse();
    driver.Close();
    const std::int64_t station = Station();
    driver.Close();
    session.Setup().jk = int(AngleUnit::Dms);  // degrees
    for (const auto& [code, id] : {std::pair("PLG", line), {"TAH", station}}) {
        SCOPED_TRACE(code);
        const auto contents = [&] {
            return Count("select sum(length(State)) from MASTER") + Count("select sum(length(State)) from DETAIL");
        };
        const int before = contents();
        Open(code, id);
        driver.Find("Grid").setFocus();
        for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Right, Qt::Key_Up}) driver.Key(key);
        EXPECT_TRUE(driver.Close());
        EXPECT_EQ(contents(), before);
    }
    Open("PLG", line);
    driver.FillRow("Grid", 0, {{"F2", "110"}});
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("3"), "110 100 0") << "the angles are still gons";
}

// They were typed in degrees, and the option was still gons.
TEST_F(ChangedTask, AReportFollowsTheUnitThatTheUserCorrects) {
    const std::int64_t line = Traverse();
    driver.Close();
    const std::int64_t station = Station();
    driver.Close();
    session.Setup().jk = int(AngleUnit::Degrees);
    for (const auto& [code, id] : {std::pair("PLG", line), {"TAH", station}}) {
        Open(code, id);
        driver.Press("SBKaty");
        driver.Press("SBPrint");
        driver.Close();
    }
    EXPECT_EQ(Stored("2") + ", " + Stored("a"), "93.969 34.202 0, 508.551 451.508 0");
}

TEST_F(ChangedTask, AReportHasNoDoubtAboutAResultThatHasLostItsNumber) {
    AddPoints({{"1", 0, 0}, {"2", 0, 75}});
    Open("TFWcieciel");
    FillHeader(driver, "N1=1 N2=2 F1=60 F2=61.847 Nr1=w");
    driver.Reply("Następne", Prompts::Answer::No);
    driver.Press("SBCalc");
    FillHeader(driver, "Nr1=");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().filter("UWAGA"), QStringList());
    FillHeader(driver, "F1=60.1");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().filter("UWAGA"), QStringList());
}

TEST_F(ChangedTask, APointInSightIsNotForgotten) {
    for (const auto& [answer, stored] : {std::pair(Prompts::Answer::No, ""), {Prompts::Answer::Yes, "48 36 0"}}) {
        AddPoints({{"1", 0, 0}, {"2", 0, 75}});
        Open("TFWcieciel");
        FillHeader(driver, "N1=1 N2=2 F1=60 F2=61.847 Nr1=w");
        driver.Reply("Punkt w jest w zadaniu, ale nie ma go w bazie. Zapisać go ?", answer);
        driver.Close();
        EXPECT_EQ(Stored("w").empty(), !*stored);
    }
}

// Their rows have no record of the points that they have made.
TEST_F(ChangedTask, TasksOfAnOlderVersionFollowCorrectionsToo) {
    const struct {
        const char *window, *type, *header, *row, *correction;
    } cases[] = {{"TFTachim", "TAH", "N1=T N2=R F1=1.5 F2=0", "Nr=# F1=100 F2=50 F3=100", "F2=60"},
                 {"TFDomiar", "DOM", "N1=T N2=R", "Nr=# F1=20 F2=5", "F2=6"},
                 {"TFNiwelTech", "NWT", "N1=A", "F1=1500 | F2=1200 Nr1=#", "F2=1300"},
                 {"TFWcieciel", "WCL", "N1=T N2=R F1=80 F2=70 Nr1=#", "", "F1=81"}};
    const auto correct = [&](const QString& correction, bool isInRow) {
        if (isInRow)
            driver.FillRow("Grid", driver.Find<platform::DataGrid>("Grid").Watched->Count() - 1,
                           {{correction.section('=', 0, 0), correction.section('=', 1)}});
        else
            FillHeader(driver, correction);
    };
    session.Setup().kolizja = kAverage;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.type);
        const auto compute = [&](const QString& nr, bool isCorrected) {
            TaskWindow& window = Open(c.window);
            FillHeader(driver, QString(c.header).replace("#", nr));
            if (*c.row) FillRows(QString(c.row).replace("#", nr));
            if (isCorrected) correct(c.correction, *c.row != 0);
            if (!*c.row) driver.Reply("Następne", Prompts::Answer::No);
            driver.Press("SBCalc");
            return window.Ms.Id();
        };
        compute("right", true);
        driver.Close();
        const std::int64_t id = compute("w", false);
        driver.Close();
        for (const char* sql : {"update MASTER set State = null", "update DETAIL set State = null"})
            session.Database().Execute(sql);
        KnowFormerResults(session.Database());  // as it is opened
        Open(c.type, id);
        correct(c.correction, *c.row != 0);
        if (!*c.row) driver.Reply("Następne", Prompts::Answer::No);
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("w"), Stored("right"));
        driver.Close();
        session.Database().Execute("delete from POINTS where Nr in ('w', 'right')");
    }
}
