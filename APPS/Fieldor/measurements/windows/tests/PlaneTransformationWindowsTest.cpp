// The XY transformation and the task that finds its parameters.
#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointlist/windows/DlgListPkt.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "APPS/Fieldor/core/tasks/windows/TaskRuns.h"
#include "APPS/Fieldor/geodesy/ConvertCoords.h"
#include "APPS/Fieldor/measurements/windows/TFTrafoPar.h"
#include "PLATFORM/system/Abort.h"

using namespace fieldor;
using platform::Driver, platform::Prompts;

namespace {

struct PlaneTransformation : TaskFixture {
    // The second system is turned by a quarter.
    PlaneTransformation() {
        session.Setup().kolizja = 0;
        AddPoints({{"1", 500, 0, 100}, {"2", 600, 0}, {"3", 500, 50}, {"4", 600, 100}, {"9", 510, 20, 101, "KB"}});
        AddPoints({{"1w", 1000, 0}, {"2w", 1000, 100}, {"3w", 950, 0}, {"4w", 900, 101}});
    }
    // Opens the parameters of the transformation in front, and returns it.
    TaskWindow& OpenBoth(const QString& method = "Helmerta") {
        TaskWindow& transformation = Open("TFTransfo");
        driver.Choose("EditTYP1", method);
        OpenParameters();
        return transformation;
    }
    void OpenParameters() {
        driver.Press("BtnParam");
        for (QWidget* window : QApplication::topLevelWidgets())
            if (auto* parameters = qobject_cast<TFTrafoPar*>(window)) driver.Use(*parameters);
    }
    // No answer: no point is left to ask about, or the user has already agreed.
    void TransformInPlace(const QString& button, const QStringList& points,
                          std::optional<Prompts::Answer> answer = Prompts::Answer::Yes) {
        session.The<TDlgListPkt>().MakeSelected(points);
        driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
        driver.OnDialog("TDlgOpcjeTrafo", [](Driver& d) {
            d.Choose("OpcjeNr", "Bez zmiany");
            d.Press("OK");
        });
        const bool asksAboutEach = session.Setup().kolizja == 3;
        if (answer && !asksAboutEach) driver.Reply("Zastąpić współrzędne punktów", *answer);
        driver.Press(button);
    }
    void ExpectToStay(const QString& points) {
        const QString told =
            "Te punkty przeniosło już to zadanie i pozostają bez zmian. Jeżeli mają przejść dalej, użyj nowego "
            "zadania ";
        EXPECT_EQ(driver.Told().join(' '), told + points);
    }
    // 9w of 9.
    void MakeNewPoint(const QString& button, const QStringList& from = {"9"}) {
        session.The<TDlgListPkt>().ClearSelection();
        session.The<TDlgListPkt>().MakeSelected(from);
        driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
        driver.OnDialog("TDlgOpcjeTrafo", [](Driver& d) {
            d.Fill("Przyrostek", "w");
            d.Press("OK");
        });
        driver.Press(button);
    }
    void GoBackTo(TaskWindow& window) {
        window.Show();
        driver.Use(window);
    }
    // The same in an empty job, by a transformation that is fitted to 1 and 2. Returns its key.
    std::int64_t FitNewPoint(const QString& button, double far = 0) {
        for (const char* table : {"MASTER", "DETAIL"}) session.Database().Execute(QByteArray("delete from ") + table);
        session.Database().Execute("delete from POINTS where Nr = '9w'");
        AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"9", 510, 20, 101}});
        AddPoints({{"1w", far + 1000, 0}, {"2w", far + 1000, 100}});
        TaskWindow& transformation = OpenBoth();
        AddFitPoints({"1", "2"});
        driver.Press("OkBtn");
        GoBackTo(transformation);
        MakeNewPoint(button);
        const std::int64_t task = transformation.Ms.Id();
        driver.Close();
        return task;
    }
    void AddFitPoints(const std::vector<const char*>& numbers) {
        for (const QString nr : numbers) driver.FillRow("Grid", -1, {{"Nr", nr}, {"Nr1", nr + 'w'}});
    }
    void Exclude(int row) {
        dynamic_cast<TaskWindow&>(driver.Window()).Dt.GoToRow(row);
        driver.Press("SpeedButton1");
    }
};

}  // namespace

TEST_F(PlaneTransformation, FitPointsGiveTheParametersAtOnce) {
    session.Setup().nr_strefy = 7;  // an architect's drawing has its corners on the axes in a national job, too
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1"});
    driver.Press("BitBtn2");
    EXPECT_EQ(driver.Told(), QStringList("Za mało punktów dostosowania"));
    AddFitPoints({"2", "3", "4"});
    Exclude(3);  // a metre off
    driver.Press("BitBtn2");
    EXPECT_EQ(driver.Text("F1") + driver.Text("F2") + driver.Text("F3"), "1.00000.00000.0000");
    EXPECT_EQ(driver.Cell("Grid", 3, "F3"), "1.00");
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("Wyłączony z obliczeń: 4  Mp=1.00")) << ReportText().join('\n').toStdString();
    Exclude(3);
    driver.Press("BitBtn2");
    Exclude(3);
    driver.Press("OkBtn");  // without it again, though nobody has pressed "Oblicz"

    GoBackTo(transformation);
    driver.Fill("F4", "0.5");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
    driver.FillRow("Grid", -1, {{"Nr", "2"}, {"Nr1", "2n"}});
    EXPECT_EQ(Stored("9w"), "980 10 101.5");
    EXPECT_EQ(Stored("2n"), "1000 100 0");  // without a height as before
    Punkt point;
    ASSERT_TRUE(session.Points().FindPkt(u"9w", point));
    EXPECT_EQ(point.kod, "KB");
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("Transformacja punktów metodą Helmerta"))
        << ReportText().join('\n').toStdString();
}

// Two points always fit. In a national job the corner of a drawing at (0, 0) has no coordinates until they are typed.
TEST_F(PlaneTransformation, AFitPointWithoutCoordinatesIsNamed) {
    AddPoints({{"0", 0, 0}, {"0w", 1000, -500}});
    session.Setup().nr_strefy = 7;
    OpenBoth();
    AddFitPoints({"1", "2", "0"});
    driver.Press("BitBtn2");
    EXPECT_EQ(driver.Told(), QStringList("Pominięto punkty dostosowania bez kompletu współrzędnych (1): 0"));
    driver.FillRow("Grid", 2, {{"X", "0"}, {"Y", "0"}});
    driver.Press("BitBtn2");
    EXPECT_EQ(driver.Told(), QStringList());
    EXPECT_EQ(driver.Cell("Grid", 2, "F3"), "0.00");
}

// Whoever presses "OK" at once never sees how far they are apart.
TEST_F(PlaneTransformation, APartnerThatBelongsToAnotherPointIsTold) {
    for (const auto& [partner, error] : {std::pair("3w", ""), {"4w", "Punkty dostosowania nie pasują do siebie"}}) {
        SCOPED_TRACE(partner);
        OpenBoth();
        AddFitPoints({"1", "2"});
        driver.FillRow("Grid", -1, {{"Nr", "3"}, {"Nr1", partner}});
        driver.Press("OkBtn");
        const QStringList told = driver.Told();
        EXPECT_EQ(told.size(), *error ? 1 : 0);
        EXPECT_TRUE(told.join(u' ').contains(error));
    }
}

TEST_F(PlaneTransformation, FitPointsThatHaveMovedTakeTheTransformedOnesAlong) {
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2", "3"});
    driver.FillRow("Grid", 2, {{"F1", "953"}});  // 3w as an old map has it
    driver.Press("BitBtn2");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
    const std::int64_t id = transformation.Ms.Id();
    driver.Close();
    const std::string before = Stored("9w");
    const auto move = [&](double x) {
        AddPoints({{"1w", 1000 + x, 0}, {"2w", 1000 + x, 100}, {"3w", 900, 0}});
        const MessageMode collected(session.Mesg(), TMsgType::mtWsad);
        RunInBatch("TRF", id, "SBCalc");
    };
    move(3);
    EXPECT_EQ(Stored("9w"), before) << "a batch doesn't decide";
    const char* moved = "1w (3.000 m), 2w (3.000 m)";
    EXPECT_TRUE(session.Mesg().Lines.join(' ').contains(moved)) << session.Mesg().Lines.join(' ').toStdString();

    Open(QStringLiteral("TRF"), id);
    driver.Reply(moved, Prompts::Answer::Yes);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("9w"), "983 10 101") << "all three fit";
    driver.Fill("X2", "0");
    driver.Reply("w bazie są jeszcze punkty", Prompts::Answer::No);
    driver.Close();
    move(0);
    EXPECT_EQ(Stored("9w"), "-3.333 10 101") << "typed parameters stay";
}

// The next day they are opened by themselves.
TEST_F(PlaneTransformation, CorrectedFitPointsTellThatTheirTransformationIsDue) {
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2"});
    const std::int64_t points = dynamic_cast<TaskWindow&>(driver.Window()).Ms.Id();
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9n"}});
    driver.Close();
    const char* due = "nie uwzględniają jeszcze ich poprawy";
    const auto told = [&] {
        driver.Press("OkBtn");
        return driver.Told().join(' ');
    };
    Open("TRP", points);
    driver.FillRow("Grid", 1, {{"F2", "110"}});
    const QString corrected = told();
    EXPECT_TRUE(corrected.contains(due));
    EXPECT_TRUE(corrected.contains("popraw je na liście punktów (1): 2w (10.000 m)")) << corrected.toStdString();
    Open("TRP", points);
    EXPECT_EQ(told(), "");
    AddPoints({{"1w", 1003, 0}});
    Open("TRP", points);
    driver.Reply("odświeżyć", Prompts::Answer::Yes);
    EXPECT_TRUE(told().contains(due));
}

// Not even where the two systems lie so near each other that a deviation looks like a correction.
TEST_F(PlaneTransformation, FitPointsThatItMovesWithTheOthersAreNotDue) {
    for (const char* button : {"SBMas", "SBMas1"}) {
        SCOPED_TRACE(button);
        for (const char* table : {"MASTER", "DETAIL"}) session.Database().Execute(QByteArray("delete from ") + table);
        AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"3", 500, 100}});
        AddPoints({{"1w", 500.5, 0}, {"2w", 600.5, 0}, {"3w", 500.56, 100}});
        TaskWindow& transformation = OpenBoth();
        AddFitPoints({"1", "2", "3"});
        driver.Press("OkBtn");
        GoBackTo(transformation);
        session.Mesg().Lines.clear();
        TransformInPlace(button, {"1", "2", "3"});
        driver.Close();
        EXPECT_NE(Stored("2"), "600 0 0");
        EXPECT_EQ(session.Mesg().Lines.filter("nie uwzględniają jeszcze ich poprawy"), QStringList());
        AddPoints({{"2", 600.5, 0.06}});
        const QString advice = session.Mesg().Lines.join(' ');
        EXPECT_TRUE(advice.contains("nie uwzględniają jeszcze ich poprawy. Punkty (1): 2"));
        EXPECT_FALSE(advice.contains("odpowiedz")) << "nothing is asked about a point of the second system";
    }
}

TEST_F(PlaneTransformation, SpreadsTheErrorOfAKnownPointFromWhichItsFitPointsWereMeasured) {
    const struct {
        const char* fitPoint;
        Punkt corrected;
        bool isMovedAgain;
        const char* told;
    } cases[] = {{"m", {"2", 5600, 0.05}, false, "Miały tam (1): 2 (600.00 0.00"},
                 {"m", {"2", 5600, 0.006}, false, ""},
                 {"m", {"2", 600, 0.05}, false, ""},  // in the first system
                 {"m", {"2", 600, 0.05}, true, "Miały tam (1): 2 (600.00 0.05"},
                 {"9", {"2", 600, 0.05}, true, ""},
                 {"9", {"2", 5600, 0.05}, false, ""}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.fitPoint << ' ' << c.corrected.X << ' ' << c.corrected.Y);
        for (const char* table : {"MASTER", "DETAIL", "POINTS"})
            session.Database().Execute(QByteArray("delete from ") + table);
        AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"3", 500, 50}, {"9", 564, 48}});
        Open("TFWcieciel");
        FillHeader(driver, "N1=1 N2=2 F1=80 F2=60 Nr1=m");
        driver.Reply("OK, Następne wcięcie ?", Prompts::Answer::No);
        driver.Press("SBCalc");
        driver.Close();
        TaskWindow& transformation = OpenBoth();
        driver.FillRow("Grid", -1, {{"Nr", c.fitPoint}, {"F1", "5564"}, {"F2", "48"}});
        driver.FillRow("Grid", -1, {{"Nr", "3"}, {"F1", "5500"}, {"F2", "50"}});
        driver.Press("OkBtn");
        GoBackTo(transformation);
        TransformInPlace("SBMas", {"1", "2", "3", "9", "m"});
        session.Mesg().Lines.clear();
        AddPoints({c.corrected});
        if (c.isMovedAgain) TransformInPlace("SBMas", {"2"});
        driver.Close();
        const QString told = session.Mesg().Lines.join(' ');
        EXPECT_TRUE(told.contains("nie uwzględniają jeszcze ich poprawy. Punkty (1): 2"));
        EXPECT_EQ(told.contains("Miały tam"), *c.told != 0) << told.toStdString();
        EXPECT_TRUE(told.contains(c.told)) << told.toStdString();
        if (!*c.told) continue;

        AddPoints({{"1", 500, 0}, {"2", 600, 0.05}});
        ASSERT_TRUE(RunInBatch("WCL", Count("select ID from MASTER where Type = 'WCL'"), "SBCalc"));
        Punkt measured;
        ASSERT_TRUE(session.Points().FindPkt(u"m", measured));
        EXPECT_NEAR(measured.X, 564, 0.1) << "it goes back with its known points";
    }
}

TEST_F(PlaneTransformation, FitPointsThatHaveGoneOnToAThirdSystemAreNotDue) {
    const struct {
        bool hasGoneToSecond;
        Punkt corrected;
        const char* told;
        bool isUsed = true;  // by the transformation that has asked for the parameters
    } cases[] = {{true, {"9", 25510, 20}, ""},
                 {true, {"1", 25500.5, 0}, ""},
                 {false, {"1", 20500.5, 0}, "", false},
                 {true, {"1", 500.5, 0}, "dostosowania 1 (0.500 m) zmieniły się"},
                 {false, {"9", 20510, 20}, "dostosowania 1 (20000.000 m), 2 (20000.000 m) zmieniły się"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.hasGoneToSecond << ' ' << c.corrected.Nr.toStdString() << ' '
                                        << c.corrected.X);
        for (const char* table : {"MASTER", "DETAIL", "POINTS"})
            session.Database().Execute(QByteArray("delete from ") + table);
        AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"9", 510, 20}});
        TaskWindow& transformation = OpenBoth();
        driver.FillRow("Grid", -1, {{"Nr", "1"}, {"F1", "5500"}, {"F2", "0"}});
        driver.FillRow("Grid", -1, {{"Nr", "2"}, {"F1", "5600"}, {"F2", "0"}});
        driver.Press("OkBtn");
        GoBackTo(transformation);
        if (c.hasGoneToSecond) TransformInPlace("SBMas", {"1", "2", "9"});
        driver.Close();
        if (!c.isUsed) session.Database().Execute("delete from MASTER where Type = 'TRF'");
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=20000 Y2=0 F1=0 F2=1");
        TransformInPlace("SBMas", {"1", "2", "9"});
        driver.Close();
        AddPoints({c.corrected});
        const QString advice = (driver.Told() + std::exchange(session.Mesg().Lines, {})).join(' ');
        EXPECT_EQ(advice.contains("nie uwzględniają jeszcze ich poprawy"), *c.told != 0) << advice.toStdString();
        const MessageMode collected(session.Mesg(), TMsgType::mtWsad);
        ASSERT_TRUE(RunInBatch("TRP", Count("select ID from MASTER where Type = 'TRP'"), "SBCalc"));
        const QString told = session.Mesg().Lines.join(' ');
        EXPECT_EQ(told.contains("zmieniły się"), *c.told != 0) << told.toStdString();
        EXPECT_TRUE(told.contains(c.told)) << told.toStdString();
    }
}

TEST_F(PlaneTransformation, APlotThatHasMovedIsDueOnlyWithAnotherArea) {
    for (const auto& [scale, isDue] : {std::pair("1", false), {"1.1", true}}) {
        SCOPED_TRACE(scale);
        AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"3", 500, 50}});
        for (const char* sql : {"delete from MASTER", "delete from DETAIL",
                                "insert into MASTER (ID, Type, N1, F1) values (7, 'PL1', '7/1', 2500)",
                                "insert into DETAIL (Master, Nr, X, Y) values (7, '1', 500, 0), (7, '2', 600, 0), "
                                "(7, '3', 500, 50)"})
            session.Database().Execute(sql);
        Open("TFTransfo");
        FillHeader(driver, QString("X1=0 Y1=0 X2=5000 Y2=0 F1=0 F2=") + scale);
        session.Mesg().Lines.clear();
        TransformInPlace("SBMas", {"1", "2", "3"});
        driver.Close();
        EXPECT_EQ(session.Mesg().Lines.join(' ').contains("nie uwzględniają jeszcze ich poprawy. Punkty (3): 1 2 3"),
                  isDue);
    }
}

TEST_F(PlaneTransformation, OneOfAnOlderVersionFollowsItsFitPointsToo) {
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2", "3"});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
    const std::int64_t id = transformation.Ms.Id();
    driver.Close();
    for (const char* sql :
         {"update MASTER set State = null", "update DETAIL set State = null", "pragma user_version = 5"})
        session.Database().Execute(sql);
    const TSetup setup = session.Setup();
    session.OpenJob(session.Job().Folder());
    session.Setup() = setup;

    AddPoints({{"1w", 1003, 0}, {"2w", 1003, 100}, {"3w", 953, 0}});
    Open(QStringLiteral("TRF"), id);
    driver.Reply("odświeżyć", Prompts::Answer::Yes);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("9w"), "983 10 101");
}

TEST_F(PlaneTransformation, PointsWithoutRowsAreNamedWhenFitPointsHaveMoved) {
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2", "3"});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    const auto isNamed = [&] { return !OutdatedAmong(session, {"9w"})->points.isEmpty(); };
    const auto move = [&](double X) {
        AddPoints({{"1w", X, 0}, {"2w", X, 100}, {"3w", X - 50, 0}});
        driver.Reply("odświeżyć", Prompts::Answer::Yes);
        driver.Press("SBCalc");
        return isNamed();
    };
    const auto leaveIt = [&] {
        driver.Reply("(1): 9→9w. Czy mają pozostać bez zmian ?", Prompts::Answer::Yes);
        MakeNewPoint("SBMas", {"4"});
    };
    EXPECT_FALSE(move(1003));
    MakeNewPoint("SBMas");
    EXPECT_EQ(Stored("9w"), "983 10 101");
    driver.Fill("F4", "0.3");
    leaveIt();
    EXPECT_FALSE(isNamed());
    EXPECT_TRUE(move(1005));
    leaveIt();
    OpenParameters();
    driver.Press("BitBtn2");
    EXPECT_FALSE(isNamed()) << "the same parameters";
    driver.FillRow("Grid", 2, {{"F1", "950"}});
    driver.Press("OkBtn");
    EXPECT_TRUE(isNamed());
}

TEST_F(PlaneTransformation, RowsThatAreChosenAnewNameTheirMovedPointsTogether) {
    Open("TFTransfo");
    for (const char* shift : {"X2=1000", "X2=1001"}) {
        FillHeader(driver, QString("X1=0 Y1=0 Y2=0 F1=0 F2=1 ") + shift);
        MakeNewPoint("SBMas1", {"2", "9"});
        driver.Reply("Skasować wszystkie dane", Prompts::Answer::Yes);
        driver.Press("SBClear");
    }
    EXPECT_EQ(session.Mesg().Lines.filter("Zapisano w nowym miejscu").size(), 1);
}

// A reading of the old survey was corrected after its points had gone to the new system, or a shift.
TEST_F(PlaneTransformation, PointsWithoutRowsAreNamedWhenTheyWouldLieElsewhereNow) {
    const struct {
        const char* what;
        Punkt source;
        const char* header;
        bool isNamed;
        double levelled = 0;  // the new point, since
        double firstHeight = 101;
    } cases[] = {{"first height", {"9", 510, 20, 101, "KB"}, "", true, 0, 0},
                 {"place", {"9", 530, 20, 101, "KB"}, "", true},
                 {"place of a levelled point", {"9", 530, 20, 101, "KB"}, "", true, 101.3},
                 {"height", {"9", 510, 20, 101.2, "KB"}, "", true},
                 {"gone there too", {"9", 1510, 20, 101, "KB"}, "", false},
                 {"another shift", {"9", 510, 20, 101, "KB"}, "X2=1000.3", true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        session.Database().Execute("delete from POINTS where Nr in ('9', '9w')");
        AddPoints({{"9", 510, 20, c.firstHeight, "KB"}});
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
        const auto areNamed = [&] {
            driver.Press("SBCalc");
            return std::exchange(session.Mesg().Lines, {}).join(' ').contains("z tymi samymi numerami (1): 9→9w");
        };
        MakeNewPoint("SBMas");
        EXPECT_FALSE(areNamed());
        if (c.levelled) session.Points().SavePktH("9w", c.levelled);
        AddPoints({c.source});
        EXPECT_EQ(session.Mesg().Lines.join(' ').contains("nie uwzględniają jeszcze ich poprawy"),
                  !*c.header && c.firstHeight);
        FillHeader(driver, c.header);
        if (*c.header) {
            driver.Close();
            EXPECT_TRUE(std::exchange(session.Mesg().Lines, {}).join(' ').endsWith("(1): 9→9w"))
                << "who only leaves, too";
            Open("TRF", Count("select max(ID) from MASTER"));
        }
        EXPECT_EQ(areNamed(), c.isNamed);
        EXPECT_EQ(areNamed(), c.isNamed) << "as long as it lies there";
        EXPECT_EQ(OutdatedAmong(session, {"9w"})->points.size(), c.isNamed) << "so an export names it, too";
        session.Setup().kolizja = c.levelled ? 2 : 1;  // its own result, whatever the rule
        if (c.isNamed) MakeNewPoint("SBMas");
        session.Setup().kolizja = 0;
        if (c.levelled) EXPECT_EQ(Stored("9w"), "1530 20 101.3") << "neither a mean nor the former height";
        EXPECT_FALSE(areNamed());
        session.Database().Execute("delete from POINTS where Nr = '9w'");
        AddPoints({{"9", 700, 20, c.source.H}});
        EXPECT_EQ(session.Mesg().Lines, QStringList()) << "nothing is due";
        driver.Close();
    }
}

TEST_F(PlaneTransformation, PointsOfAFormerSurveyAreNamedOnceTheirSourcesAreCorrected) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=0 Y2=0 F1=0 F2=1 F4=0.5");
    const auto outdated = [&] { return OutdatedAmong(session, {"1w", "9w"})->points.join(' ').toStdString(); };
    MakeNewPoint("SBMas");
    driver.Fill("F4", "0.3");
    driver.Reply("(1): 9→9w. Czy mają pozostać bez zmian ?", Prompts::Answer::Yes);
    MakeNewPoint("SBMas", {"4"});
    EXPECT_EQ(outdated(), "");
    AddPoints({{"9", 510, 20, 101.4, "KB"}});
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(outdated(), "9w");
        driver.Press("SBCalc");
    }
}

TEST_F(PlaneTransformation, AMeasuredPointThatHasMovedInItsPlaceBelongsThere) {
    for (const char* button : {"SBMas", "SBMas1"}) {
        SCOPED_TRACE(button);
        const auto measure = [&](const char* along) {
            Open("TFDomiar");
            FillHeader(driver, "N1=1 N2=2");
            driver.FillRow("Grid", -1, {{"Nr", "5"}, {"F1", along}, {"F2", "10"}});
            driver.Close();
        };
        measure("50.2");
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=5000 Y2=0 F1=0 F2=1 F4=0.5");
        driver.Close();
        measure("50");  // once more, after the transformation was begun
        Open("TRF", Count("select ID from MASTER where Type = 'TRF'"));
        TransformInPlace(button, {"5"});
        driver.Close();
        EXPECT_FALSE(session.Points().LiesElsewhere("5"));
        ASSERT_TRUE(RunInBatch("DOM", Count("select max(ID) from MASTER where Type = 'DOM'"), "SBCalc"));
        EXPECT_FALSE((driver.Told() + session.Mesg().Lines).join(' ').contains("nie zmieniło punktów"));
        if (button == QString("SBMas1")) {  // and its row follows a corrected measurement
            EXPECT_EQ(OutdatedAmong(session, {"5"})->points, QStringList());
            session.Setup().kolizja = 1;
            Open("DOM", Count("select max(ID) from MASTER where Type = 'DOM'"));
            driver.FillRow("Grid", 0, {{"F1", "50.5"}});
            driver.Close();
            session.Setup().kolizja = 0;
            EXPECT_EQ(OutdatedAmong(session, {"5"})->points, QStringList("5"));
            ASSERT_TRUE(RunInBatch("TRF", Count("select ID from MASTER where Type = 'TRF'"), "SBCalc"));
            EXPECT_EQ(Stored("5"), "5550.5 10 0");
            session.Points().SavePktH("5", 99);
            ASSERT_TRUE(RunInBatch("TRF", Count("select ID from MASTER where Type = 'TRF'"), "SBCalc"));
            EXPECT_EQ(Count("select count(F3) from DETAIL"), 0) << "it was levelled there";
            AddPoints({{"5", 5550.7, 10}});  // measured there
            Open("TRF", Count("select ID from MASTER where Type = 'TRF'"));
            driver.Press("SBCalc");
            EXPECT_EQ(session.Mesg().Lines, QStringList());
            EXPECT_TRUE(driver.Told().join(' ').endsWith("które mają w bazie inne wartości: 5"));
            driver.Close();
        }
        session.Database().Execute("delete from MASTER");
        session.Database().Execute("delete from POINTS where Nr = '5'");
    }
}

TEST_F(PlaneTransformation, PointsWithoutRowsAreNamedAfterACorrectedCode) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    const auto outdated = [&] { return OutdatedAmong(session, {"9w"})->points.size(); };
    MakeNewPoint("SBMas");
    EXPECT_EQ(outdated(), 0);
    AddPoints({{"9", 510, 20, 101, "KD"}});
    EXPECT_EQ(outdated(), 1);
    MakeNewPoint("SBMas");
    EXPECT_EQ(session.Points().GetPktField(u"9w", u"Code"), "KD");
    EXPECT_EQ(outdated(), 0);
    session.Database().Execute("update POINTS set Code = 'KS' where Nr = '9w'");
    AddPoints({{"9", 510, 20, 101, "KB"}});
    EXPECT_EQ(outdated(), 0) << "it has one of its own";
}

TEST_F(PlaneTransformation, PointsThatHaveMovedInTheirPlaceAreNamedAfterACorrectedShift) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1 F4=0.5");
    TransformInPlace("SBMas", {"9"});
    const auto areNamed = [&] {
        driver.Press("SBCalc");
        return std::exchange(session.Mesg().Lines, {}).join(' ').endsWith("z tymi samymi numerami (1): 9→9");
    };
    EXPECT_FALSE(areNamed());
    driver.Fill("F4", "0.6");
    EXPECT_TRUE(areNamed());
    EXPECT_EQ(OutdatedAmong(session, {"9"})->points, QStringList("9")) << "so an export names it, too";
    driver.Reply("według innych danych lub parametrów punkty (1): 9.", Prompts::Answer::Yes);
    TransformInPlace("SBMas", {"9"}, {});
    EXPECT_EQ(Stored("9"), "1510 20 101.6");
    EXPECT_FALSE(areNamed());
    driver.Fill("F4", "-0.6");
    driver.Reply("według innych danych lub parametrów punkty (1): 9.", Prompts::Answer::Yes);
    TransformInPlace("SBMas", {"9"}, {});
    EXPECT_EQ(Stored("9"), "1510 20 100.4") << "it had the wrong sign";
    driver.Fill("F4", "0.7");
    for (const auto answer : {Prompts::Answer::No, Prompts::Answer::Yes}) {
        driver.Reply("(1): 9→9. Czy mają pozostać bez zmian ?", answer);
        MakeNewPoint("SBMas", {"1"});
        session.Mesg().Lines.clear();
        EXPECT_EQ(areNamed(), answer == Prompts::Answer::No) << "the next points may be those of another survey";
    }
}

// They lie in a third system, a little beside the second one, or higher there.
TEST_F(PlaneTransformation, PointsThatASecondOneHasLedOnAreDueThereOnceTheFirstOneIsCorrected) {
    const struct {
        const char *first, *corrected, *next, *button, *right;
    } cases[] = {
        {"X2=5000000 F4=0", "X2=5000000.2", "X1=5000000 X2=200 F4=0", "SBMas", "710.2 20 101"},
        {"X2=5000000 F4=0.5", "F4=0.7", "X1=5000000 X2=200 F4=1", "SBMas1", "710 20 102.7"},
        {"X2=5000000 F4=0.5", "X2=5000000.2", "X1=0 X2=3 F4=0", "SBMas", "5000513.2 20 101.5"},
        {"X2=5000000 F4=0.5", "F4=0.7", "X1=0 X2=0 F4=1", "SBMas", "5000510 20 102.7"},
        {"X2=5 F4=0", "X2=5.2", "X1=0 X2=7000000 F4=0", "SBMas1", "7000515.2 20 101"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.first << ", " << c.corrected << ", " << c.next << ' ' << c.button);
        for (const char* table : {"MASTER", "DETAIL"}) session.Database().Execute(QByteArray("delete from ") + table);
        AddPoints({{"8", 500, 20, 101}, {"9", 510, 20, 101}});
        const auto transform = [&](const QString& header, const char* button) {
            Open("TFTransfo");
            FillHeader(driver, "X1=0 Y1=0 Y2=0 F1=0 F2=1 " + header);
            TransformInPlace(button, {"8", "9"});
            driver.Close();
            return Count("select max(ID) from MASTER");
        };
        const int first = transform(c.first, "SBMas");
        Punkt typed;
        session.Points().FindPkt(u"8", typed);
        AddPoints({{"8", typed.X + 1, typed.Y, typed.H + 1}});
        const int next = transform(c.next, c.button);
        const std::string typedThere = Stored("8");
        const auto outdated = [&] { return OutdatedAmong(session, {"8", "9"})->points.join(' ').toStdString(); };
        const auto correct = [&](const QString& header) {
            session.Mesg().Lines.clear();
            Open("TRF", first);
            FillHeader(driver, header);
            driver.Press("SBCalc");
            driver.Close();
            return session.Mesg().Lines.join(' ');
        };
        EXPECT_EQ(correct({}), "");
        for (const char* header : {c.corrected, c.first, c.corrected}) {
            const QString told = correct(header);
            const bool isDue = header == c.corrected;
            EXPECT_EQ(told.startsWith(QString("Zadanie [%1]").arg(next)) && told.endsWith("(1): 9"), isDue);
            EXPECT_EQ(told.isEmpty(), !isDue);
            EXPECT_EQ(outdated(), isDue ? "9" : "");
        }
        Open("TRF", next);
        driver.Press("SBCalc");  // its rows follow at once
        if (c.button == QString("SBMas")) {
            driver.Reply("według innych danych lub parametrów punkty (1): 9.", Prompts::Answer::Yes);
            TransformInPlace("SBMas", {"8", "9"});
        }
        driver.Close();
        EXPECT_EQ(Stored("9"), c.right);
        EXPECT_EQ(Stored("8"), typedThere);
        EXPECT_EQ(outdated(), "");
    }
}

// Also where the second one has moved their sources with them, or all by less than the correction.
TEST_F(PlaneTransformation, NewPointsThatASecondOneHasMovedAreDueThereOnceTheFirstOneIsCorrected) {
    const struct {
        const char* button;
        QStringList moved;
        double shift, raise = 0;
    } cases[] = {{"SBMas", {"9w"}, 300},        {"SBMas", {"9", "9w"}, 300},  {"SBMas1", {"9w"}, 300},
                 {"SBMas1", {"9", "9w"}, 300},  {"SBMas", {"9", "9w"}, 0.25}, {"SBMas1", {"9w"}, 0.25},
                 {"SBMas1", {"9", "9w"}, 0.25}, {"SBMas1", {"9w"}, 0, 0.5}};
    for (const auto& [button, moved, shift, raise] : cases) {
        SCOPED_TRACE(testing::Message() << button << ' ' << moved.join(' ').toStdString() << ' ' << shift);
        for (const char* table : {"MASTER", "DETAIL"}) session.Database().Execute(QByteArray("delete from ") + table);
        session.Database().Execute("delete from POINTS where Nr = '9w'");
        AddPoints({{"9", 510, 20, 101}});
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=1 F2=0");  // a quarter turn
        MakeNewPoint(button);
        driver.Close();
        Open("TFTransfo");
        FillHeader(driver, QString("X1=0 Y1=0 Y2=0 F1=0 F2=1 X2=%1 F4=%2").arg(shift).arg(raise));
        session.The<TDlgListPkt>().ClearSelection();
        TransformInPlace("SBMas1", moved);
        driver.Close();
        const int next = Count("select max(ID) from MASTER");
        const auto outdated = [&] { return OutdatedAmong(session, {"9", "9w"})->points.join(' ').toStdString(); };
        const auto liesAt = [&](double X, double Y, double H) {
            Punkt now;
            return session.Points().FindPkt(u"9w", now) && LiesWhereGiven({"9w", X + shift, Y, H + raise}, now);
        };
        const auto compute = [&](int task, const QString& header = {}) {
            Open("TRF", task);
            FillHeader(driver, header);
            driver.Press("SBCalc");
            driver.Close();
        };
        compute(next - 1);
        EXPECT_TRUE(liesAt(980, 510, 101)) << "nothing was corrected";
        EXPECT_EQ(outdated(), "");
        compute(next - 1, "X2=1000.5");
        EXPECT_EQ(outdated(), "9w");
        compute(next);
        EXPECT_TRUE(liesAt(980.5, 510, 101)) << Stored("9w");
        EXPECT_EQ(outdated(), "");

        AddPoints({{"9", moved.contains("9") ? 510.2 + shift : 510.2, 20, 101.2}});
        EXPECT_EQ(outdated(), "9w") << "its source was corrected";
        for (const int task : {next - 1, next}) compute(task);
        EXPECT_TRUE(liesAt(980.5, 510.2, 101.2)) << Stored("9w");
        EXPECT_EQ(outdated(), "");

        if (shift < 1 || !moved.contains("9")) continue;
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=50 Y2=0 F1=0.6 F2=0.8");
        TransformInPlace("SBMas", moved);
        driver.Close();
        const std::string there = Stored("9w");
        compute(next - 1);
        EXPECT_EQ(Stored("9w"), there) << "a third one has moved all on";
        EXPECT_EQ(outdated(), "");
    }
}

// Where several have moved all points since, or have moved them back.
TEST_F(PlaneTransformation, NewPointsFollowTheirCorrectedSourceThroughAllTransformations) {
    const QString quarterTurn = "X2=1000 F1=1 F2=0", turned = "X2=50 F1=0.6 F2=0.8";
    const struct {
        const char *name, *button;
        QStringList headers;
        Punkt corrected, expected;
    } cases[] = {
        {"only lower", "SBMas1", {"F4=-2", turned}, {"9", 446.08, 322.06}, {"9w", 446.08, 322.06, 99}},
        {"twice", "SBMas1", {quarterTurn, "X2=300", turned}, {"9", 686.08, 502.06}, {"9w", 767.94, 1176.08, 101}},
        {"and back", "SBMas", {quarterTurn, "X2=300", "X2=-300"}, {"9", 510.1, 20}, {"9w", 980, 510.1, 101}},
        {"a little", "SBMas1", {quarterTurn, "X2=0.35", "X2=-0.35"}, {"9", 510.1, 20}, {"9w", 980, 510.1, 101}},
    };
    for (const auto& [name, button, headers, corrected, expected] : cases) {
        SCOPED_TRACE(name);
        for (const char* table : {"MASTER", "DETAIL"}) session.Database().Execute(QByteArray("delete from ") + table);
        session.Database().Execute("delete from POINTS where Nr = '9w'");
        AddPoints({{"9", 510, 20, 101}, {"8", 610, 20, 101}});
        for (const QString& header : headers) {
            Open("TFTransfo");
            FillHeader(driver, "X1=0 Y1=0 X2=0 Y2=0 F1=0 F2=1");
            FillHeader(driver, header);
            session.The<TDlgListPkt>().ClearSelection();
            if (&header == &headers.front())
                MakeNewPoint(button);
            else
                TransformInPlace("SBMas", {"8", "9", "9w"});
            driver.Close();
        }
        AddPoints({{"9", corrected.X, corrected.Y, 101}});
        const int last = Count("select max(ID) from MASTER");
        for (int task = last - int(headers.size()) + 1; task <= last; ++task) {
            Open("TRF", task);
            session.Mesg().Lines.clear();
            driver.Press("SBCalc");
            const bool isFirst = task == last - int(headers.size()) + 1;
            const bool isAdvised = session.Mesg().Lines.join(' ').contains("użyj dla nich ponownie \"Masowo\"");
            if (OutdatedAmong(session, {"9w"})->points.isEmpty()) {
                driver.Close();
                break;
            }
            if (isFirst && isAdvised) {
                MakeNewPoint(button);
            } else if (isAdvised) {
                driver.Reply("według innych danych lub parametrów punkty (1): 9w.", Prompts::Answer::Yes);
                TransformInPlace("SBMas", {"9w"}, {});
            }
            driver.Close();
        }
        Punkt now;
        ASSERT_TRUE(session.Points().FindPkt(u"9w", now));
        EXPECT_TRUE(LiesWhereGiven(expected, now, 0.001)) << Stored("9w");
        EXPECT_EQ(OutdatedAmong(session, {"9w"})->points, QStringList());
    }
}

// By nearly as much as the others have moved all points.
TEST_F(PlaneTransformation, NewPointsFollowTheirCorrectedTransformationThroughTheNextOnes) {
    const struct {
        const char *button, *corrected;
        int next;
        const char* expected;
    } cases[] = {{"SBMas", "999.7", 1, "1510.05 20 101"},
                 {"SBMas1", "999.7", 1, "1510.05 20 101"},
                 {"SBMas1", "1000.3", 2, "1511 20 101"}};
    for (const auto& [button, corrected, next, expected] : cases) {
        SCOPED_TRACE(testing::Message() << button << ' ' << corrected);
        for (const char* table : {"MASTER", "DETAIL"}) session.Database().Execute(QByteArray("delete from ") + table);
        session.Database().Execute("delete from POINTS where Nr = '9w'");
        AddPoints({{"9", 510, 20, 101}});
        for (int i = 0; i <= next; ++i) {
            Open("TFTransfo");
            FillHeader(driver, QString("X1=0 Y1=0 Y2=0 F1=0 F2=1 X2=%1").arg(i == 0 ? "1000" : "0.35"));
            session.The<TDlgListPkt>().ClearSelection();
            if (i == 0)
                MakeNewPoint(button);
            else if (i == 1)
                TransformInPlace("SBMas1", {"9", "9w"});
            else {
                driver.Reply("Należą już do układu wtórnego", Prompts::Answer::Yes);
                TransformInPlace("SBMas1", {"9", "9w"}, {});
            }
            driver.Close();
        }
        const int last = Count("select max(ID) from MASTER");
        for (int task = last - next; task <= last; ++task) {
            Open("TRF", task);
            if (task == last - next) driver.Fill("X2", corrected);
            driver.Press("SBCalc");
            driver.Close();
            EXPECT_EQ(OutdatedAmong(session, {"9w"})->points.isEmpty(), task == last);
        }
        EXPECT_EQ(Stored("9w"), expected);
    }
}

TEST_F(PlaneTransformation, NewPointsStayWhereASecondOneAndRoundingHavePutThem) {
    for (const char* header : {"X2=1000 F1=1 F2=0", "X2=50 F1=0.6123 F2=0.79"}) {
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 Y2=0");
        FillHeader(driver, header);
        if (Stored("9w").empty())
            MakeNewPoint("SBMas1");
        else
            TransformInPlace("SBMas", {"9", "9w"});
        driver.Close();
    }
    for (const QString nr : {"9", "9w"}) {
        Punkt before, now;
        session.Points().FindPkt(nr, before);
        session.Database().Execute("update POINTS set X = round(X, 2), Y = round(Y, 2) where Nr = '" + nr.toUtf8() +
                                   "'");
        session.Points().FindPkt(nr, now);
        NoteRounded(session.Database(), session.Points().GetPktField(nr, u"ID").toLongLong(), before, now, 2);
    }
    Open("TRF", Count("select min(ID) from MASTER"));
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("9w"), "511.93 1002.95 101");
}

// It is fitted anew to points that others have moved with all, and then isn't.
TEST_F(PlaneTransformation, NewPointsStayWhenTheParametersHaveFollowedTheirSources) {
    const QStringList all{"1", "2", "9", "9w", "1w", "2w"};
    for (const auto& [button, moved] :
         {std::pair("SBMas", all), {"SBMas1", all}, {"SBMas", all.mid(0, 4)}, {"SBMas1", all.mid(0, 4)}}) {
        SCOPED_TRACE(testing::Message() << button << ' ' << moved.size());
        const std::int64_t first = FitNewPoint(button);
        for (const auto& [turn, answer] :
             {std::pair("F1=0.6 F2=0.8", Prompts::Answer::Yes), {"F1=0 F2=1", Prompts::Answer::No}}) {
            SCOPED_TRACE(turn);
            Open("TFTransfo");
            FillHeader(driver, QString("X1=0 Y1=0 X2=300 Y2=0 ") + turn);
            session.The<TDlgListPkt>().ClearSelection();
            TransformInPlace("SBMas1", moved);
            driver.Close();
            const std::string there = Stored("9w");
            EXPECT_EQ(OutdatedAmong(session, {"9", "9w"})->points, QStringList()) << "they have moved with all";
            Open("TRF", first);
            driver.Reply("odświeżyć", answer);
            driver.Press("SBCalc");
            driver.Close();
            EXPECT_EQ(Stored("9w"), there);
            EXPECT_EQ(OutdatedAmong(session, {"9", "9w"})->points, QStringList());
        }
        Punkt corrected;
        session.Points().FindPkt(u"1", corrected);
        AddPoints({{"1", corrected.X + 0.5, corrected.Y}});
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=20 Y2=0 F1=0 F2=1");
        session.The<TDlgListPkt>().ClearSelection();
        TransformInPlace("SBMas1", moved);
        driver.Close();
        EXPECT_EQ(OutdatedAmong(session, {"9", "9w"})->points, QStringList("9w")) << "a fit point was corrected";
    }
}

TEST_F(PlaneTransformation, APointThatWasTypedBetweenBothPlacesIsNamedWhenItMovesAgain) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=0.35 Y2=0 F1=0 F2=1");
    TransformInPlace("SBMas1", {"9"});
    for (const auto& [typed, isNamed] : {std::pair(510.0, false), {510.15, true}, {510.4, false}}) {
        AddPoints({{"9", typed, 20, 101}});
        session.Mesg().Lines.clear();
        driver.Press("SBCalc");
        EXPECT_EQ(session.Mesg().Lines.join(' ').contains("bo leżały bliżej miejsca sprzed niej"), isNamed) << typed;
    }
}

// Its source has gone to a third system, and the fit points with it.
TEST_F(PlaneTransformation, ARowFollowsItsFitPointsFromAThirdSystem) {
    const struct {
        QStringList moved;
        Punkt second;  // fit point
        const char* expected;
    } cases[] = {{{"1", "2", "9", "9w", "1w", "2w"}, {"2", 30480, 360}, "30778 596 101"},
                 {{"1", "2", "9"}, {"2", 30480.8, 360.6}, "980.198 9.901 101"}};
    for (const auto& [moved, second, expected] : cases) {
        SCOPED_TRACE(expected);
        const std::int64_t first = FitNewPoint("SBMas1");
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=30000 Y2=0 F1=0.6 F2=0.8");
        session.The<TDlgListPkt>().ClearSelection();
        TransformInPlace("SBMas1", moved);
        driver.Close();
        AddPoints({second});
        Open("TRF", first);
        driver.Reply("odświeżyć", Prompts::Answer::Yes);
        driver.Press("SBCalc");
        driver.Close();
        EXPECT_EQ(Stored("9w"), expected);
        EXPECT_EQ(OutdatedAmong(session, {"9", "9w"})->points, QStringList());
    }
}

// The second one has moved the fit points, too: fitted to them anew, the first one leads to where it has put them.
TEST_F(PlaneTransformation, NewPointsAreMovedOnOnceWhenAFitPointIsCorrectedBehindTheSecondOne) {
    const int kFar = 5000000;  // from there, both the first and the third system are local ones
    for (const auto& [button, from] : {std::pair("SBMas", 0), {"SBMas1", 0}, {"SBMas1", kFar}}) {
        SCOPED_TRACE(testing::Message() << button << ' ' << from);
        const std::int64_t first = FitNewPoint(button, from);
        Open("TFTransfo");
        FillHeader(driver, QString("X1=%1 Y1=0 X2=300 Y2=0 F1=0 F2=1").arg(from));
        session.The<TDlgListPkt>().ClearSelection();
        TransformInPlace("SBMas1", {"9w", "1w", "2w"});
        const std::int64_t second = dynamic_cast<TaskWindow&>(driver.Window()).Ms.Id();
        driver.Close();
        AddPoints({{"2w", 1300, 101}});
        driver.Reply("odświeżyć", Prompts::Answer::Yes);
        for (const std::int64_t task : {first, first, second}) {
            Open("TRF", task);
            driver.Press("SBCalc");
            driver.Close();
            EXPECT_EQ(OutdatedAmong(session, {"9w"})->points.isEmpty(), task == second);
        }
        EXPECT_EQ(Stored("9w"), "1279.8 10.1 101");
    }
}

TEST_F(PlaneTransformation, PointsAreDueInTheSecondOneEachTimeTheFirstOneIsCorrected) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    TransformInPlace("SBMas1", {"9"});
    driver.Fill("X2", "1000.5");
    driver.Press("SBCalc");
    driver.Close();
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=300 Y2=0 F1=0 F2=1");
    TransformInPlace("SBMas1", {"9"});
    driver.Close();
    const int second = Count("select max(ID) from MASTER");
    Open("TRF", second - 1);
    driver.Fill("X2", "1000.8");
    driver.Press("SBCalc");
    driver.Close();
    EXPECT_EQ(OutdatedAmong(session, {"9"})->points, QStringList("9"));
    Open("TRF", second);
    driver.Press("SBCalc");
    driver.Close();
    EXPECT_EQ(Stored("9"), "1810.8 20 101");
}

TEST_F(PlaneTransformation, TypedRowsAreDueInTheSecondOneOnceTheFirstOneIsCorrected) {
    for (const char* shift : {"1000", "300"}) {
        Open("TFTransfo");
        FillHeader(driver, QString("X1=0 Y1=0 Y2=0 F1=0 F2=1 X2=") + shift);
        driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9"}});
        driver.Close();
    }
    const int next = Count("select max(ID) from MASTER");
    Open("TRF", next - 1);
    driver.Fill("X2", "1000.5");
    driver.Press("SBCalc");
    driver.Close();
    const QString told = session.Mesg().Lines.join(' ');
    EXPECT_TRUE(told.startsWith(QString("Zadanie [%1]").arg(next)) && told.endsWith("(1): 9")) << told.toStdString();
    EXPECT_EQ(OutdatedAmong(session, {"9"})->points, QStringList("9"));
    Open("TRF", next);
    driver.Press("SBCalc");
    driver.Close();
    EXPECT_EQ(Stored("9"), "1810.5 20 101");
    EXPECT_EQ(OutdatedAmong(session, {"9"})->points, QStringList());
}

// Its shift may correct the first one or come on top of it: 510.4 or 510.9.
TEST_F(PlaneTransformation, EnterLeavesPointsThatASecondOneWouldMoveByNearlyTheSame) {
    for (const char* shift : {"0.5", "0.4"}) {
        Open("TFTransfo");
        FillHeader(driver, QString("X1=0 Y1=0 Y2=0 F1=0 F2=1 X2=") + shift);
        if (Stored("9") == "510 20 101") TransformInPlace("SBMas", {"9"});
    }
    struct : platform::ScriptedPrompts {
        Answer OnAsk(const QString&, Buttons, Icon icon) override {
            return icon == Icon::Loss ? Answer::No : Answer::Yes;
        }
    } enter;
    TransformInPlace("SBMas", {"9"}, {});
    EXPECT_EQ(Stored("9"), "510.5 20 101");
}

TEST_F(PlaneTransformation, PointsThatASecondOneHasLedOnAreNotMovedOnceMoreByTheFirst) {
    for (const auto& [next, isComputed] : {std::pair("300", true), {"999", true}, {"7000000", false}}) {
        SCOPED_TRACE(next);
        AddPoints({{"9", 510, 20, 101}});
        for (const QString shift : {"1000", next}) {
            Open("TFTransfo");
            FillHeader(driver, "X1=0 Y1=0 Y2=0 F1=0 F2=1 X2=" + shift);
            const bool isAlike = shift == "999";
            if (isAlike) driver.Reply("z dawnych współrzędnych", Prompts::Answer::No);
            if (isAlike) driver.Reply("stamtąd jeszcze raz", Prompts::Answer::Yes);
            TransformInPlace("SBMas", {"9"}, isAlike ? std::nullopt : std::optional(Prompts::Answer::Yes));
            driver.Close();
        }
        const std::string there = Stored("9");
        Open("TRF", Count("select max(ID) - 1 from MASTER"));
        driver.Fill("X2", "1000.5");
        if (isComputed) driver.Press("SBCalc");
        TransformInPlace("SBMas", {"9"}, {});
        ExpectToStay("(1): 9");
        driver.Close();
        EXPECT_EQ(Stored("9"), there);
    }
}

// By control points of its own, 15 cm beside where they were.
TEST_F(PlaneTransformation, PointsThatASecondOneHasTakenBackGoThereAgainByTheFirst) {
    for (const char* shift : {"1000", "-999.85"}) {
        Open("TFTransfo");
        FillHeader(driver, QString("X1=0 Y1=0 Y2=0 F1=0 F2=1 X2=") + shift);
        TransformInPlace("SBMas", {"9"});
        driver.Close();
    }
    Open("TRF", Count("select max(ID) - 1 from MASTER"));
    driver.Fill("X2", "1000.5");
    driver.Press("SBCalc");
    EXPECT_EQ(session.Mesg().Lines.join(' '), "") << "the second one is not due";
    TransformInPlace("SBMas", {"9"});
    EXPECT_EQ(Stored("9"), "1510.65 20 101");
}

// What lies beneath the mean has no row there. The transformation turns it by a right angle.
TEST_F(PlaneTransformation, AMeanInThePlaceOfItsPointMovesWithAllPoints) {
    for (const auto& [window, type, button] :
         {std::tuple("TFSrednia", "SRD", "SBCalc"), {"TFPorownXY", "PXY", "Zapisz uśredniony punkt"}}) {
        SCOPED_TRACE(window);
        AddPoints({{"a", 100, 200}, {"b", 100.2, 200}, {"c", 500, 200}});
        TaskWindow& means = Open(window);
        const std::int64_t id = [&] {
            if (type == QString("PXY")) {
                driver.FillRow("Grid", -1, {{"Nr", "a"}, {"Nr1", "b"}});
            } else {
                for (const char* nr : {"a", "b"}) driver.FillRow("Grid", -1, {{"Nr", nr}});
                driver.Fill("N1", "a");
            }
            driver.Press(button);
            return means.Ms.Id();
        }();
        driver.Close();
        EXPECT_EQ(Stored("a"), "100.1 200 0");
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=1 F2=0");
        TransformInPlace("SBMas", {"a", "b", "c"});
        driver.Close();
        EXPECT_EQ(Stored("a"), "800 100.1 0");
        for (int time = 0; time < 2; ++time) {
            const bool isComparison = type == QString("PXY");
            if (isComparison && time == 0) driver.Reply("odświeżyć ?", Prompts::Answer::Yes);
            Open(type, id).FollowPoints();
            driver.Press("SBCalc");
            if (isComparison) EXPECT_EQ(driver.Cell("Grid", 0, "Dx") + driver.Cell("Grid", 0, "Dy"), "0.000.20");
            driver.Close();
            EXPECT_EQ(Stored("a"), "800 100.1 0");
        }
        for (const char* table : {"MASTER", "DETAIL"}) session.Database().Execute(QByteArray("delete from ") + table);
        session.Database().Execute("delete from POINTS where Nr in ('a', 'b', 'c')");
    }
}

// By less than its points lie apart. The line gives its own point in the new place since.
TEST_F(PlaneTransformation, AMeanStaysWhereAllPointsWereMovedALittle) {
    for (const auto& [shift, moved] : {std::pair("0.02", "550.05 10 0"), {"-0.02", "550.01 10 0"}}) {
        SCOPED_TRACE(shift);
        AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"b", 550.06, 10}});
        TaskWindow& offsets = Open("TFDomiar");
        FillHeader(driver, "N1=1 N2=2");
        driver.FillRow("Grid", -1, {{"Nr", "a"}, {"F1", "50"}, {"F2", "10"}});
        const std::int64_t line = offsets.Ms.Id();
        driver.Close();
        TaskWindow& means = Open("TFSrednia");
        for (const char* nr : {"a", "b"}) driver.FillRow("Grid", -1, {{"Nr", nr}});
        driver.Fill("N1", "a");
        driver.Press("SBCalc");
        const std::int64_t mean = means.Ms.Id();
        driver.Close();
        const auto moveAll = [&](const char* by) {
            Open("TFTransfo");
            FillHeader(driver, QString("X1=0 Y1=0 Y2=0 F1=0 F2=1 X2=") + by);
            TransformInPlace("SBMas", {"1", "2", "a", "b"});
            driver.Close();
        };
        moveAll(shift);
        for (const auto& [type, id] : {std::pair("SRD", mean), {"DOM", line}, {"SRD", mean}, {"SRD", mean}}) {
            if (id == line) driver.Reply("odświeżyć ?", Prompts::Answer::Yes);
            Open(type, id);
            driver.Press("SBCalc");
            driver.Close();
            if (id == mean) EXPECT_EQ(Stored("a"), moved);
        }
        for (const char* farAndBack : {"6000", "-6000"}) {
            moveAll(farAndBack);
            Open("SRD", mean);
            driver.Press("SBCalc");
            driver.Close();
        }
        EXPECT_EQ(Stored("a"), moved);
        for (const char* table : {"MASTER", "DETAIL"}) session.Database().Execute(QByteArray("delete from ") + table);
        session.Database().Execute("delete from POINTS where Nr = 'a'");
    }
}

TEST_F(PlaneTransformation, PointsThatASecondOneHasRaisedStaySoWhenTheFirstOneMovesThemAnew) {
    for (const char* button : {"SBMas", "SBMas1"}) {
        SCOPED_TRACE(button);
        AddPoints({{"9", 510, 20, 101}});
        for (const char* header : {"X2=1000 F4=0.5", "X2=0 F4=2"}) {
            Open("TFTransfo");
            FillHeader(driver, QString("X1=0 Y1=0 Y2=0 F1=0 F2=1 ") + header);
            TransformInPlace(button, {"9"});
            driver.Close();
        }
        const int next = Count("select max(ID) from MASTER");
        Open("TRF", next - 1);
        FillHeader(driver, "X2=1000.2 F4=0.7");
        driver.Reply("według innych danych lub parametrów punkty (1): 9.", Prompts::Answer::Yes);
        const bool hasRows = button == QString("SBMas1");
        if (!hasRows) driver.Reply("Czy mają pozostać bez zmian ?", Prompts::Answer::No);
        TransformInPlace(button, {"9"}, {});
        EXPECT_EQ(Stored("9"), "1510.2 20 103.5");
        if (hasRows) driver.Press("SBCalc");
        driver.Close();
        EXPECT_EQ(OutdatedAmong(session, {"9"})->points, QStringList("9"));
        Open("TRF", next);
        driver.Press("SBCalc");
        driver.Reply("według innych danych lub parametrów punkty (1): 9.", Prompts::Answer::Yes);
        TransformInPlace("SBMas", {"9"}, {});
        driver.Close();
        EXPECT_EQ(Stored("9"), "1510.2 20 103.7");
        EXPECT_EQ(OutdatedAmong(session, {"9"})->points, QStringList());
    }
}

// Begun in the window in which another one has just left them as high as they were.
TEST_F(PlaneTransformation, PointsAreRaisedOnByTheNextOneInItsWindow) {
    AddPoints({{"9", 510, 20, 101}});
    for (const char* header : {"X2=1000 F4=0.5", "X2=0 F4=2"}) {
        Open("TFTransfo");
        FillHeader(driver, QString("X1=0 Y1=0 Y2=0 F1=0 F2=1 ") + header);
        TransformInPlace("SBMas", {"9"});
        driver.Close();
    }
    Open("TRF", Count("select min(ID) from MASTER"));
    FillHeader(driver, "X2=1000.2");
    driver.Reply("według innych danych lub parametrów punkty (1): 9.", Prompts::Answer::Yes);
    TransformInPlace("SBMas", {"9"}, {});
    EXPECT_EQ(Stored("9"), "1510.2 20 103.5");
    driver.Press("SBNowy");
    FillHeader(driver, "X1=0 Y1=0 X2=0 Y2=0 F1=0 F2=1 F4=1");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9"}});
    driver.Close();
    EXPECT_EQ(Stored("9"), "1510.2 20 104.5");
}

TEST_F(PlaneTransformation, NewPointsAreNoSourcesAfterACorrectedSign) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=0 Y2=0 F1=0 F2=1 F4=0.5");
    MakeNewPoint("SBMas");
    driver.Fill("F4", "-0.5");
    driver.Reply("Należą już do układu wtórnego punkty (1): 9w.", Prompts::Answer::No);
    MakeNewPoint("SBMas", {"9", "9w"});
    EXPECT_EQ(Stored("9w") + ", " + Stored("9ww"), "510 20 100.5, ");
}

TEST_F(PlaneTransformation, TypedPointsOfADrawingStayInTheirRows) {
    session.Setup().nr_strefy = 7;
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=5788000 Y2=7499000 F1=0 F2=1");
    const auto type = [&](int row, const char* nr, const char* X, const char* Y = "10") {
        driver.OnDialog("TDlgChkpkt", [&](Driver& d) {
            d.Fill("X", X);
            d.Fill("Y", Y);
            d.Press("OK");
        });
        driver.FillRow("Grid", row, {{"Nr", nr}, {"Nr1", "kw"}});
        EXPECT_EQ(Stored(nr), "");
    };
    type(-1, "k", "578800");  // of the job's system, without its last digit
    EXPECT_TRUE(driver.Told().join(u' ').startsWith("Punkt k: współrzędne X, Y nie leżą w układzie obiektu"));
    type(0, "k", "22");
    EXPECT_EQ(driver.Told(), QStringList());
    type(0, "k", "21");
    EXPECT_EQ(Stored("kw"), "5788021 7499010 0");
    type(0, "m", "0", "0");  // where the axes of the house meet
    EXPECT_EQ(Stored("kw"), "5788000 7499000 0");
    type(0, "l", "20");
    AddPoints({{"l", 5788300, 7499300, 0, "SL"}});  // of the job
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("kw"), "5788020 7499010 0");
    EXPECT_EQ(session.Points().GetPktField(u"kw", u"Code"), "");

    session.Setup().nr_strefy = 0;
    AddPoints({{"o", 0, 0}});
    driver.Press("SBCalc");
    session.Mesg().Lines.clear();
    driver.FillRow("Grid", -1, {{"Nr", "o"}, {"Nr1", "ow"}});
    session.Setup().nr_strefy = 7;
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Cell("Grid", driver.Rows("Grid") - 2, "F1"), "5788000.00");
    EXPECT_EQ(session.Mesg().Lines, QStringList()) << "the corner of the drawing stays";
}

TEST_F(PlaneTransformation, AMeanWithAnOlderPointIsNoFormerOne) {
    AddPoints({{"9w", 1510.004, 20, 101.06}});
    session.Setup().kolizja = 2;
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    MakeNewPoint("SBMas");
    EXPECT_EQ(Stored("9w"), "1510.002 20 101.03");
    driver.Press("SBCalc");
    EXPECT_EQ(session.Mesg().Lines, QStringList());
}

// The control points of the new system were read over those of the old survey, and its other points have followed.
TEST_F(PlaneTransformation, PointsThatHaveGoneToTheOtherSystemAreNotTransformedOnceMore) {
    for (const auto& [button, isTold] : {std::pair("SBMas1", true), {"SBMas", false}}) {
        SCOPED_TRACE(button);
        AddPoints({{"9", 510, 20, 101, "KB"}});
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
        MakeNewPoint(button);
        AddPoints({{"9", 1510.012, 20, 101, "KB"}});
        session.Mesg().Lines.clear();
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("9w"), "1510 20 101");
        EXPECT_EQ(session.Mesg().Lines.filter("użyj \"Z raportem\" albo wpisz ponownie ich numery").size(), isTold);
        EXPECT_EQ(session.Mesg().Lines.size(), isTold);
        driver.Close();
    }
}

TEST_F(PlaneTransformation, RowsFollowParametersThatAMassTransformationHasFoundAnew) {
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2", "3"});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
    AddPoints({{"1w", 1003, 0}, {"2w", 1003, 100}, {"3w", 953, 0}});
    driver.Reply("odświeżyć", Prompts::Answer::Yes);
    driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("Anuluj"); });
    driver.Press("SBMas");
    EXPECT_EQ(Stored("9w"), "983 10 101");
}

// They are what the parameters were found from, not what became of them.
TEST_F(PlaneTransformation, FitPointsMayBeTransformedInTheirPlaceOrReplaceTheOthers) {
    for (const char* method : {"Helmerta", "Afiniczna", "Helmert+Hausbrandt"}) {
        SCOPED_TRACE(method);
        AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"3", 500, 50}, {"4", 600, 100}, {"9", 510, 20}});
        AddPoints({{"1w", 1000, 0}, {"2w", 1000, 100}, {"3w", 950, 0.03}, {"4w", 900, 100}});
        TaskWindow& transformation = OpenBoth(method);
        AddFitPoints({"1", "2", "3", "4"});
        driver.Press("BitBtn2");
        driver.Press("OkBtn");
        GoBackTo(transformation);
        for (const auto& [from, to] : {std::pair{"1", "1"}, {"2", "2"}, {"3", "3w"}, {"9", "9"}})
            driver.FillRow("Grid", -1, {{"Nr", from}, {"Nr1", to}});
        const auto points = [&] { return Stored("1") + ' ' + Stored("3w") + ' ' + Stored("9"); };
        const std::string before = points();
        driver.Press("SBCalc");
        EXPECT_EQ(points(), before);
        driver.Close();
    }
}

// One system was typed from a list, and its file is read into the job later.
TEST_F(PlaneTransformation, FitPointsMayGetTheirCoordinatesInTheOtherSystem) {
    const std::initializer_list<Punkt> first = {{"1", 500, 0}, {"2", 600, 0}},
                                       second = {{"1", 5500500, 7400000}, {"2", 5500600, 7400000}};
    for (const auto& [inJob, typed, X, Y] : {std::tuple(first, second, "F1", "F2"), {second, first, "X", "Y"}}) {
        SCOPED_TRACE(X);
        AddPoints(inJob);
        TaskWindow& transformation = OpenBoth();
        auto& parameters = dynamic_cast<TaskWindow&>(driver.Window());
        for (const Punkt& p : typed)
            driver.FillRow(
                "Grid", -1,
                {{"Nr", p.Nr}, {"Nr1", p.Nr}, {X, QString::number(p.X, 'f', 0)}, {Y, QString::number(p.Y, 'f', 0)}});
        driver.Press("BitBtn2");
        GoBackTo(transformation);
        driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
        for (const Punkt& p : typed) AddPoints({{p.Nr, p.X + 0.004, p.Y + 0.002}});
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("9w"), "5500510 7400020 101");
        GoBackTo(parameters);
        const bool isFirst = X == QString("F1");
        driver.FillRow("Grid", 0, {{isFirst ? "Nr" : "Nr1", "1"}});
        EXPECT_EQ(driver.Told().size(), 1) << "the job has no such coordinates any more";
        EXPECT_EQ(driver.Cell("Grid", 0, "X") + ' ' + driver.Cell("Grid", 0, "F1"), "500.00 5500500.00");
        driver.Close();
    }
}

// However near the systems lie to each other, and wherever the point goes next.
TEST_F(PlaneTransformation, ACorrectedFitPointIsTakenWhenTheUserWantsIt) {
    for (const auto& [shift, inPlace, point] : {std::tuple{0.05, "", "9w"}, {1000.0, "", "9w"}, {1000.0, "1", "9"}}) {
        SCOPED_TRACE(shift);
        AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"3", 500, 100}, {"4", 600, 100}, {"9", 550, 50}});
        for (const char* nr : {"1", "2", "3", "4"}) {
            const Punkt from = *session.Points().FindPlaced(QString(nr));
            AddPoints({{QString(nr) + 'w', from.X + shift, from.Y}});
        }
        TaskWindow& transformation = OpenBoth();
        AddFitPoints({"1", "2", "3", "4"});
        driver.Press("OkBtn");
        GoBackTo(transformation);
        driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", point}});
        for (const double X : {510.0, 500.4}) {  // first with a slip
            AddPoints({{"1", X, 0}});
            driver.Enter("X1");
            driver.Enter("Grid");
            driver.Reply(" 1 (", Prompts::Answer::Yes);
            driver.Press("SBCalc");
            const QStringList told = driver.Told();
            const int named = told.filter("które zachowały numery").size();
            EXPECT_EQ(named, point == QString("9"));
            EXPECT_EQ(told.size(), 2 + named) << "before a row is typed, and once all is computed";
        }
        driver.FillRow("Grid", -1, {{"Nr", "1"}, {"Nr1", inPlace}});
        driver.Press("SBCalc");
        EXPECT_EQ(Stored(point), QString::number(549.9 + shift, 'g', 12).toStdString() + " 50 101");
        driver.Close();
    }
}

// Their numbers are wanted for the control points. A wrong digit of one of these is no change of the first system.
TEST_F(PlaneTransformation, ACorrectedControlPointThatHasReplacedAFitPointIsNoneOfTheFirstSystem) {
    const std::vector one{"1"}, both{"1", "1w"};
    for (const auto& [shift, corrected] : {std::pair{0.5, one}, {0.5, both}, {0.02, one}, {0.02, both}}) {
        SCOPED_TRACE(shift);
        const bool asks = corrected == both;
        const auto system = [&](const char* suffix, double by, double slip) {
            AddPoints({{QString("1") + suffix, 500 + by + slip, 0}, {QString("2") + suffix, 600 + by, 0}});
            AddPoints({{QString("3") + suffix, 500 + by, 100}, {QString("4") + suffix, 600 + by, 100}});
        };
        AddPoints({{"9", 550, 50, 101}});
        system("", 0, 0);
        system("w", shift, 0.2);
        TaskWindow& transformation = OpenBoth();
        AddFitPoints({"1", "2", "3", "4"});
        driver.Press("OkBtn");
        GoBackTo(transformation);
        driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
        const std::string before = Stored("9w");
        system("", shift, 0.2);
        for (const char* nr : corrected) AddPoints({{nr, 500 + shift, 0}});
        if (asks) driver.Reply("dostosowania 1w (0.200 m) zmieniły się", Prompts::Answer::Yes);
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("9w"), asks ? QString::number(550 + shift).toStdString() + " 50 101" : before);
        EXPECT_EQ(driver.Told().filter("odpowiedniki z punktów dostosowania").join(' ').contains("1 (0.200 m)"), !asks);
        driver.Close();
    }
}

// Its new coordinates are those of the nearer system.
TEST_F(PlaneTransformation, AFitPointIsCorrectedInEitherSystemAfterAllHaveMovedInTheirPlace) {
    const char* first = "dostosowania 1 (0.100 m) zmieniły się";
    const std::vector<const char*> two{"1", "2"}, four{"1", "2", "3", "4"};
    for (const auto& [fitted, X, asked] :
         {std::tuple{four, 500.7, ""}, {four, 500.1, first}, {two, 500.7, ""}, {two, 500.1, first}}) {
        SCOPED_TRACE(testing::Message() << fitted.size() << ' ' << X);
        for (const char* table : {"MASTER", "DETAIL"}) session.Database().Execute(QByteArray("delete from ") + table);
        AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"3", 500, 100}, {"4", 600, 100}});
        AddPoints({{"1w", 500.5, 0}, {"2w", 600.5, 0}, {"3w", 500.5, 100}, {"4w", 600.5, 100}});
        TaskWindow& transformation = OpenBoth();
        AddFitPoints(fitted);
        driver.Press("OkBtn");
        GoBackTo(transformation);
        TransformInPlace("SBMas", {"1", "2", "3", "4"});
        AddPoints({{"1", X, 0}});
        driver.Told();
        if (*asked) driver.Reply(asked, Prompts::Answer::No);
        driver.Press("SBCalc");
        EXPECT_EQ(driver.Told().filter("odpowiedniki z punktów dostosowania").join(' ').contains("1 (0.200 m)"),
                  !*asked);
        driver.Close();
    }
}

// The register had no coordinates for it, so that it has kept those of the first system.
TEST_F(PlaneTransformation, AFitPointIsCorrectedInTheFirstSystemWhereControlPointsHaveReplacedTheOthers) {
    AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"3", 500, 100}, {"4", 600, 100}, {"9", 550, 50, 101}});
    AddPoints({{"1w", 1500, 0}, {"2w", 1600, 0}, {"3w", 1500, 100}, {"4w", 1600, 100}});
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2", "3", "4"});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
    AddPoints({{"1", 500.4, 0}, {"2", 1600, 0}, {"3", 1500, 100}, {"4", 1600, 100}});
    driver.Reply("dostosowania 1 (0.400 m) zmieniły się", Prompts::Answer::Yes);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("9w"), "1549.9 50 101");
}

// Those of the first system were typed from a list.
TEST_F(PlaneTransformation, ACorrectedControlPointWithBothCoordinatesUnderOneNumberIsOnlyAskedAbout) {
    TaskWindow& transformation = OpenBoth();
    for (const auto& [nr, X, Y] : {std::tuple{"1", "499.5", "0"}, {"2", "599.5", "0"}, {"4", "599.5", "100"}})
        driver.FillRow("Grid", -1, {{"Nr", nr}, {"Nr1", nr}, {"X", X}, {"Y", Y}});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    AddPoints({{"1", 500.2, 0}});
    driver.Told();
    driver.Reply("dostosowania 1 (0.200 m) zmieniły się", Prompts::Answer::Yes);
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told().filter("odpowiedniki"), QStringList());
}

TEST_F(PlaneTransformation, AFitPointThatTheUserLeavesStaysAsItStandsUntilHeComputesAgain) {
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2", "3"});
    driver.Press("BitBtn2");
    AddPoints({{"1", 503, 0}});
    driver.Reply(" 1 (3.000 m)", Prompts::Answer::No);
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9w"}});
    EXPECT_EQ(Stored("9w") + driver.Told().join(' ').toStdString(), "980 10 101");
    AddPoints({{"1", 500.3, 0}});
    driver.Enter("F4");
    driver.Enter("Grid");
    EXPECT_TRUE(driver.Told().join(' ').contains(" 1 (0.300 m)")) << "it has moved once more";
    driver.Reply(" 1 (0.300 m)", Prompts::Answer::No);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("9w"), "980 10 101");
    driver.Told();
    driver.Press("SBPrint");
    EXPECT_TRUE(driver.Told().join(' ').contains(" 1 (0.300 m)"));
    const auto outdated = OutdatedAmong(session, {"9w", "2w"});
    EXPECT_EQ(outdated->points, QStringList("9w")) << "so an export names it, too";
    EXPECT_TRUE(outdated->leftToUser.join(' ').contains(" 1 (0.300 m)"));
    driver.Reply(" 1 (0.300 m)", Prompts::Answer::Yes);
    driver.Press("SBCalc");
    EXPECT_NE(Stored("9w"), "980 10 101") << "he had pressed Enter too soon";
}

// What was typed again beside its former place lies in the first system, but a source that has come beside its new
// point may lie in either.
TEST_F(PlaneTransformation, ASourceThatHasMovedBetweenTheSystemsIsLeftToTheUser) {
    for (const auto& [made, changed, left, again] :
         {std::tuple{"9", 510, "", "2510 20 100.5"}, {"9w", 1513, "1513 20 101", "3513 20 100.5"}}) {
        SCOPED_TRACE(made);
        AddPoints({{"9", 513, 20, 101}});
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
        driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", made}});
        driver.FillRow("Grid", 0, {{"Nr", "9"}});
        EXPECT_EQ(Stored(made), "1513 20 101") << "typed again as it stands";
        session.Points().SavePktH("9", 100.5);
        if (made == QString("9")) {
            driver.Press("SBCalc");
            EXPECT_EQ(Stored("9"), "1513 20 100.5") << "levelled since";
        }
        AddPoints({{"9", double(changed), 20}});
        driver.Fill("X2", "2000");
        driver.Press("SBCalc");
        if (*left) {
            EXPECT_EQ(Stored(made) + driver.Cell("Grid", 0, "F1").toStdString(), left + std::string("1513.00"));
            EXPECT_TRUE(session.Mesg().Lines.join(' ').endsWith("wpisz ponownie ich numery"));
            EXPECT_TRUE(driver.Told().join(' ').endsWith("które mają w bazie inne wartości: 9"));
            driver.FillRow("Grid", 0, {{"Nr", "9"}});
            driver.Press("SBCalc");
        }
        EXPECT_EQ(Stored(made), again);
        driver.Close();
    }
}

// The first system has moved, and so both transformations put the point at the same place.
TEST_F(PlaneTransformation, APointThatIsChosenAgainLeavesItsFormerRow) {
    for (const char* again : {"SBMas1", "SBMas"}) {
        SCOPED_TRACE(again);
        AddPoints({{"9", 510, 20, 101}});
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
        driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9"}});
        AddPoints({{"9", 513, 20, 101}});
        driver.Fill("X1", "3");
        TransformInPlace(again, {"9"});
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("9"), "1510 20 101");
        driver.Close();
    }
}

TEST_F(PlaneTransformation, APointStaysInTheSecondSystemWhenItsFormerPlaceMakesANewOne) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    TransformInPlace("SBMas1", {"9"});
    driver.Fill("X2", "1002");
    driver.Reply("według innych danych lub parametrów punkty (1): 9.", Prompts::Answer::Yes);
    MakeNewPoint("SBMas1");
    EXPECT_EQ(Stored("9w"), "1512 20 101");
    EXPECT_EQ(Stored("9"), "1510 20 101");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("9"), "1512 20 101");
}

TEST_F(PlaneTransformation, TheListOffersNoPointAgainThatHasMovedInItsPlace) {
    for (const char* button : {"SBMas1", "SBMas"}) {
        SCOPED_TRACE(button);
        AddPoints({{"9", 510, 20, 101}});
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
        TransformInPlace(button, {"9"});
        driver.OnDialog("TDlgListPkt", [](Driver& d) {
            d.Press("OK");
            EXPECT_EQ(d.Told().size(), 1);  // nothing is chosen
            d.Press("Anuluj");
        });
        driver.Press(button);
        EXPECT_EQ(Stored("9"), "1510 20 101");
        driver.Close();
    }
}

TEST_F(PlaneTransformation, PointsMoveInTheirPlaceOnlyAfterAQuestionThatNamesThem) {
    AddPoints({{"9", 510, 20, 101}});
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    session.The<TDlgListPkt>().MakeSelected({"1"});  // for another command
    TransformInPlace("SBMas", {"9"}, Prompts::Answer::No);
    EXPECT_EQ(Stored("9"), "510 20 101");
}

TEST_F(PlaneTransformation, WhoChoosesAllPointsOnceMoreMeansTheNewOnes) {
    for (const char* button : {"SBMas1", "SBMas"}) {
        SCOPED_TRACE(button);
        AddPoints({{"9", 510, 20, 101}, {"10", 520, 20}});
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
        TransformInPlace(button, {"9"});
        driver.Told();
        TransformInPlace(button, {"9", "10"});
        ExpectToStay("(1): 9");
        EXPECT_EQ(Stored("9") + ' ' + Stored("10"), "1510 20 101 1520 20 0");
        driver.Close();
    }
}

TEST_F(PlaneTransformation, AnotherTaskMovesPointsOnWhenTheUserWantsIt) {
    const struct {
        const char *first, *next;
        std::optional<Prompts::Answer> answer;  // none: nothing looks as if they had been moved so already
        const char* stored;
    } cases[] = {{"X2=1000", "X2=1000", Prompts::Answer::No, "1510 20 101"},
                 {"X2=1000", "X2=1000", Prompts::Answer::Yes, "2510 20 101"},
                 {"X2=5", "X2=0.03", {}, "515.03 20 101"},
                 {"X2=0.03", "X2=5", {}, "515.03 20 101"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.stored);
        AddPoints({{"9", 510, 20, 101}});
        Open("TFTransfo");
        FillHeader(driver, c.first + QString(" X1=0 Y1=0 Y2=0 F1=0 F2=1"));
        TransformInPlace("SBMas", {"9"});
        driver.Press("SBNowy");
        FillHeader(driver, c.next + QString(" X1=0 Y1=0 Y2=0 F1=0 F2=1"));
        if (c.answer) driver.Reply("już do układu wtórnego punkty (1): 9.", *c.answer);
        TransformInPlace("SBMas", {"9"}, c.answer ? std::nullopt : std::optional(Prompts::Answer::Yes));
        EXPECT_EQ(Stored("9"), c.stored);
        driver.Close();
        session.Database().Execute("delete from MASTER");
    }
}

// Once more, they would lie thousands of kilometres away.
TEST_F(PlaneTransformation, PointsThatHaveComeIntoAFarSystemStayThere) {
    AddPoints({{"9", 510, 20, 101}});
    for (const bool isFirst : {true, false}) {
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=5788000 Y2=7499000 F1=0 F2=1");
        TransformInPlace("SBMas", {"9"}, isFirst ? std::optional(Prompts::Answer::Yes) : std::nullopt);
        EXPECT_EQ(driver.Told().join(' '), isFirst ? "" : "Pominięto punkty, które leżą już w układzie wtórnym (1): 9");
        EXPECT_EQ(Stored("9"), "5788510 7499020 101");
        driver.Close();
    }
}

TEST_F(PlaneTransformation, PointsThatTheUserWantsToReplaceMoveThoughOldOnesAreKeptOtherwise) {
    for (const char* button : {"SBMas1", "SBMas"}) {
        SCOPED_TRACE(button);
        session.Setup().kolizja = 0;
        AddPoints({{"9", 510, 20, 101}});
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
        session.Setup().kolizja = 1;
        TransformInPlace(button, {"9"});
        EXPECT_EQ(Stored("9"), "1510 20 101");
        EXPECT_EQ(session.Setup().kolizja, 1);
        driver.Close();
    }
}

TEST_F(PlaneTransformation, AMeanWithThePointOfAnotherNumberIsThatPoint) {
    AddPoints({{"9", 510, 20, 101}, {"9a", 1510.1, 20, 101}});
    session.Points().Questions.Collision = [](const Punkt&, const Punkt&) {
        return CollisionAnswer{{"9a", 1510.05, 20, 101}, false, true};
    };
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    session.Setup().kolizja = 3;
    TransformInPlace("SBMas", {"9"});
    EXPECT_EQ(Stored("9") + ", " + Stored("9a"), "510 20 101, 1510.05 20 101");
}

TEST_F(PlaneTransformation, ARuleForAllPointsIsAskedForOnce) {
    int asked = 0;
    for (const auto& [button, rule] : {std::pair("SBMas1", 0), {"SBMas", 0}, {"SBMas1", 2}, {"SBMas", 2}}) {
        SCOPED_TRACE(button + std::to_string(rule));
        session.Points().Questions.Collision = [&](const Punkt& old, const Punkt& now) {
            ++asked;
            session.Setup().kolizja = rule;
            return rule == 0 ? CollisionAnswer{now} : CollisionAnswer{Averaged(session.Setup(), old, now), false, true};
        };
        session.Setup().kolizja = 0;
        AddPoints({{"9", 510, 20, 101}, {"10", 520, 20}});
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
        session.Setup().kolizja = 3;
        TransformInPlace(button, {"9", "10"});
        EXPECT_EQ(Stored("9") + ' ' + Stored("10"), "1510 20 101 1520 20 0");
        EXPECT_EQ(std::exchange(asked, 0), 1);
        driver.Close();
    }
}

TEST_F(PlaneTransformation, PointsThatHaveMovedBeforeTheUserBreaksOffAreKnown) {
    AddPoints({{"10", 520, 20, 101}});
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    session.Setup().kolizja = 3;
    session.Points().Questions.Collision = [](const Punkt&, const Punkt& now) {
        return now.Nr == u"9" ? CollisionAnswer{now} : throw platform::Abort();
    };
    TransformInPlace("SBMas", {"9", "10"});
    session.Setup().kolizja = 0;
    TransformInPlace("SBMas", {"9", "10"});
    EXPECT_EQ(Stored("9") + ' ' + Stored("10"), "1510 20 101 1520 20 101");
}

// Their numbers are free for the next day's points then.
TEST_F(PlaneTransformation, TransformedPointsAreKnownAfterTheyHaveGotNewNumbers) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    for (const auto& [button, inTasks, nr] :
         {std::tuple{"SBMas", true, "9"}, {"SBMas", false, "8"}, {"SBMas1", false, "7"}}) {
        const QString next = QString("10") + nr;
        AddPoints({{nr, 510, 20, 101}});
        session.The<TDlgListPkt>().ClearSelection();
        TransformInPlace(button, {nr});
        AddPoints({{next, 1510, 20, 100}, {nr, 520, 20, 100}});
        RenumberMadePoints(session.Database(), {{nr, next}}, inTasks);
        TransformInPlace(button, {nr});
        driver.Told();
        TransformInPlace(button, {nr, next}, {});
        ExpectToStay(QString("(2): %1 %2").arg(nr, next));
    }
}

TEST_F(PlaneTransformation, TransformedPointsAreKnownWithoutTheirRows) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    TransformInPlace("SBMas1", {"9"});
    driver.Reply("Skasować wszystkie dane", Prompts::Answer::Yes);
    driver.Press("SBClear");
    driver.Told();
    TransformInPlace("SBMas1", {"9"}, {});
    ExpectToStay("(1): 9");
}

// Back, there once more, and on into a third system.
TEST_F(PlaneTransformation, OnlyTheSameTransformationAsksAboutThePointsThatItHasMoved) {
    Open("TFTransfo");
    for (const char* next : {"X1=0 X2=1000", "X1=1000 X2=0", "X1=0 X2=1000", "X1=1000 X2=5000", "X1=0 X2=0 F4=0.17"}) {
        FillHeader(driver, next + QString(" Y1=0 Y2=0 F1=0 F2=1"));
        TransformInPlace("SBMas", {"9"});
        driver.Press("SBNowy");
    }
    EXPECT_EQ(Stored("9"), "5510 20 101.17");
    FillHeader(driver, "X1=0 X2=0.02 F4=0.16 Y1=0 Y2=0 F1=0 F2=1");  // corrected since
    driver.Reply("według innych danych lub parametrów punkty (1): 9.", Prompts::Answer::Yes);
    TransformInPlace("SBMas", {"1", "9"});
    EXPECT_EQ(Stored("1") + ' ' + Stored("9"), "500.02 0 100.16 5510.02 20 101.16");

    driver.Press("SBNowy");
    FillHeader(driver, "X1=0 X2=1000 F4=0.16 Y1=0 Y2=0 F1=0 F2=1");
    for (const double H : {101.0, 101.2}) {  // measured again in the first system, after earthworks
        AddPoints({{"10", 520, 20, H}});
        TransformInPlace("SBMas", {"10"});
    }
    EXPECT_EQ(Stored("10"), "1520 20 101.36");
}

// A building grid keeps its points when their sources go from one national system to the next.
TEST_F(PlaneTransformation, ANewPointStaysWhenItsSourceGoesOnToAThirdSystem) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9n"}});
    for (const char* next : {"X1=0 X2=5000000", "X1=5000000 X2=200"}) {
        driver.Press("SBNowy");
        FillHeader(driver, next + QString(" Y1=0 Y2=0 F1=0 F2=1"));
        TransformInPlace("SBMas", {"9"});
    }
    Open("TRF", 1);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("9") + ", " + Stored("9n"), "710 20 101, 1510 20 101");
    EXPECT_TRUE(session.Mesg().Lines.join(u' ').contains("Nie przeliczono punktów, które zmieniły położenie"));
    driver.FillRow("Grid", 0, {{"Nr", "9"}});  // it was in a wrong one before
    EXPECT_EQ(Stored("9n"), "1710 20 101");
}

TEST_F(PlaneTransformation, ANewPointFollowsASourceWhoseFormerTransformationIsCorrected) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=5000000 Y2=0 F1=0 F2=1");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9"}});
    driver.Press("SBNowy");
    FillHeader(driver, "X1=5000000 Y1=0 X2=0 Y2=1000 F1=0 F2=1");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9n"}});
    EXPECT_EQ(Stored("9n"), "510 1020 101");
    Open("TRF", 1);
    FillHeader(driver, "X2=5000002");
    driver.Press("SBCalc");
    EXPECT_TRUE(RunInBatch("TRF", 2, "SBCalc"));
    EXPECT_EQ(Stored("9") + ", " + Stored("9n"), "5000512 20 101, 512 1020 101");
}

// Corrected, they lie beside the control points, as if others had taken them there.
TEST_F(PlaneTransformation, NewPointsFollowSourcesThatWereConvertedIntoAWrongZone) {
    const auto convert = [&](const char* meridian) {
        driver.OnDialog("TDlgUklady", [=](Driver& d) {
            d.Choose("U1", "Układ 92");
            d.Choose("U2", "Układ 2000");
            d.Choose("Osiowy2000", meridian);
            d.Press("OK");
        });
        driver.Press("BtnParam");
    };
    TaskWindow& conversion = Open("TFTransUk");
    convert("18");
    std::map<QString, Coords> right;
    for (const auto& [nr, X, Y] : {std::tuple("5", 480000, 640000), {"6", 480100, 640000}, {"7", 480050, 640040}}) {
        AddPoints({{nr, double(X), double(Y)}});
        driver.FillRow("Grid", -1, {{"Nr", nr}, {"Nr1", nr + QString('s')}});
        right[nr] =
            *ConvertCoords(CoordSystem::Uklad92, CoordSystem::Uklad2000, {double(X), double(Y)}, {.Meridian2000 = 21});
    }
    const auto measure = [&](double off) {
        for (const char* nr : {"5", "6"}) AddPoints({{nr + QString("sw"), right[nr].X + off, right[nr].Y}});
    };
    measure(0.2);
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"5s", "6s"});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "7s"}, {"Nr1", "7n"}});

    GoBackTo(conversion);
    convert("21");
    driver.Press("SBCalc");
    EXPECT_TRUE(session.Mesg().Lines.join(u' ').contains("nie uwzględniają jeszcze ich poprawy"));
    driver.Told();
    ASSERT_TRUE(RunInBatch("TRF", Count("select max(ID) from MASTER where Type = 'TRF'"), "SBCalc"));
    EXPECT_TRUE(driver.Told().join(u' ').contains("użyj w transformacji \"Oblicz\" i odpowiedz \"Tak\""));
    measure(0.5);
    GoBackTo(transformation);
    driver.Reply("odświeżyć", Prompts::Answer::Yes);
    driver.Press("SBCalc");
    Punkt made;
    ASSERT_TRUE(session.Points().FindPkt(u"7n", made));
    EXPECT_NEAR(made.X, right["7"].X + 0.5, 0.001);
}

TEST_F(PlaneTransformation, ACorrectedNumberMovesNoPointTwice) {
    AddPoints({{"10", 515, 20}});
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9"}});
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"Nr1", "10"}});
    driver.FillRow("Grid", 1, {{"Nr", "9"}});
    EXPECT_EQ(Stored("10"), "515 20 0") << "no row moves it now";
    driver.FillRow("Grid", 0, {{"Nr", "10"}});
    EXPECT_EQ(Stored("10"), "1515 20 0");
    driver.FillRow("Grid", -1, {{"Nr", "1"}, {"Nr1", "n"}});
    driver.FillRow("Grid", 2, {{"Nr", "10"}});
    EXPECT_EQ(Stored("n"), "1515 20 0");
}

TEST_F(PlaneTransformation, APointKeepsItsCodeWhenARowThatHasMovedItAgainIsDeleted) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    TransformInPlace("SBMas", {"9"});
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9"}});
    driver.Press("Kasujwiersz1");
    EXPECT_EQ(session.Points().GetPktField(u"9", u"Code"), "KB");
}

// "1-1004" has 1001w too.
TEST_F(PlaneTransformation, ControlPointsOfTheOtherSystemStayThere) {
    TaskWindow& transformation = OpenBoth();
    AddPoints({{"3w", 950.3, 0}});  // a wrong digit
    AddFitPoints({"1", "2", "3"});
    driver.FillRow("Grid", 2, {{"F1", "950"}});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.Reply("już do układu wtórnego punkty (2): 1w 3w.", Prompts::Answer::No);
    TransformInPlace("SBMas", {"1", "1w", "3w", "9"});
    EXPECT_EQ(Stored("1") + ", " + Stored("1w") + ", " + Stored("9"), "1000 0 100, 1000 0 0, 980 10 101");
}

TEST_F(PlaneTransformation, PointsThatHaveMovedByWrongParametersBeginAgain) {
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1020 Y2=0 F1=0 F2=1");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9a"}});
    TransformInPlace("SBMas", {"9"});
    FillHeader(driver, "X2=1000");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9b"}});
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("9a") + ", " + Stored("9b"), "1510 20 101, 1510 20 101");
    driver.Reply("według innych danych lub parametrów punkty (1): 9.", Prompts::Answer::Yes);
    session.Setup().kolizja = 3;
    session.Points().Questions.Collision = [](const Punkt&, const Punkt& now) {
        ADD_FAILURE() << "asked once more";
        return CollisionAnswer{now};
    };
    TransformInPlace("SBMas", {"9"}, {});
    EXPECT_EQ(Stored("9"), "1510 20 101");
    EXPECT_EQ(session.Setup().kolizja, 3);
}

TEST_F(PlaneTransformation, ATypedPointIsNotRaisedTwice) {
    for (const char* button : {"SBMas", "SBMas1"}) {
        SCOPED_TRACE(button);
        AddPoints({{"9", 510, 20, 101}, {"10", 520, 20}});
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=0 Y2=0 F1=0 F2=1 F4=0.5");
        TransformInPlace(button, {"9", "10"});
        driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9a"}});
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("9a"), "510 20 101.5");
        driver.Fill("F4", "-0.5");  // it had the wrong sign
        driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9b"}});
        driver.Reply("według innych danych lub parametrów punkty (1): 9.", Prompts::Answer::Yes);
        TransformInPlace(button, {"9", "10"}, {});
        driver.Press("SBCalc");
        for (const char* nr : {"9", "9a", "9b"}) EXPECT_EQ(Stored(nr), "510 20 100.5") << nr;
        driver.Close();
    }
}

// It takes point 9 from where it lay at first to where the shift has put it. Control point 12 is its centre.
TEST_F(PlaneTransformation, ARotationAfterAShiftIsNoCorrection) {
    AddPoints({{"9", 510, 20}, {"10", 520, 20}, {"11", 530, 20}, {"12", 507.5, 22.5}});
    session.Points().SetPktType(u"12", 3);
    for (const char* header : {"X1=0 Y1=0 X2=5 Y2=0 F1=0 F2=1", "X1=512.5 Y1=22.5 X2=512.5 Y2=22.5 F1=1 F2=0"}) {
        Open("TFTransfo");
        driver.Press("SBNowy");
        FillHeader(driver, header);
        TransformInPlace("SBMas", {"9", "10", "11", "12"});
        driver.Close();
    }
    EXPECT_EQ(Stored("9") + ", " + Stored("10") + ", " + Stored("12"), "515 25 101, 515 35 0, 512.5 22.5 0");
    EXPECT_EQ(session.Mesg().Lines.filter("Punkty osnowy pozostały"), QStringList());
}

// A corner of the grid stays where it is, and the others move by millimetres.
TEST_F(PlaneTransformation, AGridFollowsACorrectedFitPointAsAWhole) {
    AddPoints({{"10", 520, 20, 101}});
    Open("TFTransfo");
    FillHeader(driver, "X1=510 Y1=20 X2=1510 Y2=20 F1=0 F2=1");
    TransformInPlace("SBMas", {"9", "10"});
    FillHeader(driver, "F2=1.0004");
    driver.Reply("według innych danych lub parametrów punkty (1): 10.", Prompts::Answer::Yes);
    TransformInPlace("SBMas", {"9", "10"});
    EXPECT_EQ(Stored("9") + ", " + Stored("10"), "1510 20 101, 1520.004 20 101");
}

// Under the rule that asks about existing numbers, too.
TEST_F(PlaneTransformation, APointThatIsReadAgainFromItsFileIsTransformedAgain) {
    AddPoints({{"9", 510, 20, 101}});
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9"}});
    AddPoints({{"9", 510, 20, 102}});
    session.Setup().kolizja = 3;
    session.Points().Questions.Collision = [](const Punkt&, const Punkt& now) { return CollisionAnswer{now}; };
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("9"), "1510 20 102");
}

TEST_F(PlaneTransformation, APointInItsPlaceIsNoMeanOfBothSystems) {
    session.Setup().kolizja = 2;
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9"}});
    EXPECT_EQ(Stored("9"), "1510 20 101");
    TransformInPlace("SBMas", {"1"});
    EXPECT_EQ(Stored("1"), "1500 0 100");
}

// The own measurement is fitted to the control points, and one of them turns out to be wrong.
TEST_F(PlaneTransformation, AFitPointIsExcludedAfterAllHaveMovedInTheirPlace) {
    for (const bool isMass : {false, true}) {
        SCOPED_TRACE(isMass);
        AddPoints({{"1", 500, 0}, {"2", 600, 0}, {"3", 500, 100}, {"4", 600, 100}, {"9", 510, 20}, {"10", 510, 20}});
        AddPoints({{"1w", 500.2, 0}, {"2w", 600.2, 0}, {"3w", 500.2, 100}, {"4w", 600.7, 100}});
        TaskWindow& transformation = OpenBoth();
        QWidget& parameters = driver.Window();
        AddFitPoints({"1", "2", "3", "4"});
        driver.Press("BitBtn2");
        GoBackTo(transformation);
        if (isMass) {
            TransformInPlace("SBMas", {"1", "2", "3", "4", "9"});
        } else {
            for (const char* nr : {"1", "2", "3", "4", "9"}) driver.FillRow("Grid", -1, {{"Nr", nr}, {"Nr1", nr}});
        }
        AddPoints({{"1", 500.2, 0}});  // as the control point has it
        driver.Use(parameters);
        Exclude(3);
        driver.Press("BitBtn2");
        driver.Close();
        GoBackTo(transformation);
        driver.FillRow("Grid", -1, {{"Nr", "10"}, {"Nr1", "10w"}});
        for (int i = 0; i < 2; ++i) {
            driver.Press("SBCalc");
            EXPECT_EQ(Stored("10w"), "510.2 20 0");
            if (!isMass) EXPECT_EQ(Stored("4") + ' ' + Stored("9"), "600.2 100 0 510.2 20 101");
        }
        driver.Close();
    }
}

TEST_F(PlaneTransformation, APointThatWasTransformedInItsPlaceIsNoNewFitPoint) {
    for (const bool isMass : {false, true}) {
        SCOPED_TRACE(isMass);
        AddPoints({{"4", 600, 100}});
        TaskWindow& transformation = OpenBoth();
        auto& parameters = dynamic_cast<TaskWindow&>(driver.Window());
        AddFitPoints({"1", "2", "3"});
        driver.Press("BitBtn2");
        GoBackTo(transformation);
        if (isMass)
            TransformInPlace("SBMas", {"4"});
        else
            driver.FillRow("Grid", -1, {{"Nr", "4"}, {"Nr1", "4"}});
        GoBackTo(parameters);
        AddFitPoints({"4"});
        EXPECT_EQ(driver.Told().size(), 1);
        EXPECT_EQ(driver.Cell("Grid", 3, "X") + driver.Cell("Grid", 3, "F1"), "900.00")
            << "its own are for the user to type";
        driver.Close();
    }
}

// The next day, in a new task, with all of them or some: new points would stay where they are.
TEST_F(PlaneTransformation, FitPointsThatWereTransformedInTheirPlaceGiveAWarning) {
    for (const auto& fitPoints : {std::initializer_list{"1", "2", "3", "4"}, {"1", "2", "3", "4"}, {"1", "2", "4"}}) {
        const bool isNextDay = Count("select count(*) from MASTER where Type = 'TRF'") > 0;
        TaskWindow& transformation = OpenBoth();
        AddFitPoints(fitPoints);
        driver.Press("BitBtn2");
        EXPECT_EQ(driver.Told().join(' ').contains("leżą już w układzie wtórnym"), isNextDay);
        driver.Close();
        GoBackTo(transformation);
        if (!isNextDay) TransformInPlace("SBMas", {"1", "2", "3", "4"});
        driver.Close();
    }
}

// A task keeps them as they were before all points moved on, half a metre from their partners.
TEST_F(PlaneTransformation, FitPointsOfBeforeTwoTransformationsGiveNoWarning) {
    AddPoints({{"1w", 500.4, 0}, {"2w", 600.4, 0}, {"3w", 500.4, 50}});
    OpenBoth();
    AddFitPoints({"1", "2", "3"});
    driver.Press("OkBtn");
    for (const char* shift : {"5", "0.03", "-0.03"}) {
        SCOPED_TRACE(shift);
        Open("TFTransfo");
        FillHeader(driver, QString("X1=0 Y1=0 X2=%1 Y2=0 F1=0 F2=1").arg(shift));
        TransformInPlace("SBMas", {"1", "2", "3", "1w", "2w", "3w"});
        driver.Close();
        ASSERT_TRUE(RunInBatch("TRP", Count("select ID from MASTER where Type = 'TRP'"), "SBCalc"));
        EXPECT_EQ((driver.Told() + session.Mesg().Lines).filter("leżą już w układzie wtórnym"), QStringList());
    }
}

TEST_F(PlaneTransformation, ParametersAreThoseOfThePointsAsTheyAre) {
    TaskWindow& transformation = OpenBoth();
    auto& parameters = dynamic_cast<TaskWindow&>(driver.Window());
    AddFitPoints({"1", "2", "3"});
    driver.Press("BitBtn2");
    driver.FillRow("Grid", 1, {{"F1", "1001"}});
    EXPECT_EQ(driver.Text("F1"), "") << "the parameters are those of other points";
    driver.Press("OkBtn");
    const double X = *transformation.Ms[u"X2"].Number();
    EXPECT_NEAR(X, 2951 / 3.0, 1e-6);

    const std::int64_t copy = CopyTask(session.Database(), transformation.Ms.Id());
    for (const bool isOnlyLook : {true, false}) {
        Open("TRF", copy);
        driver.Press("BtnParam");
        for (QWidget* window : QApplication::topLevelWidgets())
            if (auto* opened = qobject_cast<TFTrafoPar*>(window); opened && opened != &parameters && opened->IsOpen())
                driver.Use(*opened);
        if (isOnlyLook) driver.Press("BitBtn3");
    }
    EXPECT_EQ(Count("select count(*) from MASTER where Type = 'TRP'"), 2);
    driver.FillRow("Grid", 1, {{"F1", "1301"}});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    driver.Press("SBCalc");
    EXPECT_EQ(*transformation.Ms[u"X2"].Number(), X) << "the original has its own fit points";
}

TEST_F(PlaneTransformation, WhoCancelsLeavesNoTaskThatHasHardlyBegun) {
    for (const bool hasBegun : {false, true}) {
        OpenBoth();
        AddFitPoints({"1"});
        if (hasBegun) AddFitPoints({"2"});
        driver.Press("BitBtn3");
        EXPECT_EQ(Count("select count(*) from MASTER where Type = 'TRP'"), hasBegun);
    }
}

TEST_F(PlaneTransformation, ParametersGoToTheTaskThatAskedForThem) {
    TaskWindow& transformation = OpenBoth();
    QWidget& parameters = driver.Window();
    AddFitPoints({"1", "2", "3"});
    GoBackTo(transformation);
    const std::int64_t id = transformation.Ms.Id();
    driver.Press("SBNowy");
    FillHeader(driver, "X1=0 Y1=0 X2=77 Y2=0 F1=0 F2=1");
    driver.Use(parameters);
    driver.Press("BitBtn2");
    EXPECT_EQ(transformation.Ms[u"X2"].Number(), 77);
    ASSERT_TRUE(transformation.Ms.GoTo(id));
    EXPECT_NEAR(*transformation.Ms[u"X2"].Number(), 2950 / 3.0, 1e-6);
}

TEST_F(PlaneTransformation, EachMethodNeedsItsOwnParameters) {
    TaskWindow& transformation = OpenBoth("Afiniczna");
    AddFitPoints({"1", "2"});
    driver.Press("BitBtn2");
    EXPECT_EQ(driver.Told(), QStringList("Zadanie nierozwiązywalne"));  // all on one line
    GoBackTo(transformation);
    FillHeader(driver, "X3=5 Y3=6 H1=1 H2=0 H3=1");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Za mało danych"));
    driver.Fill("H4", "0");
    driver.FillRow("Grid", -1, {{"Nr", "9"}, {"Nr1", "9a"}});
    EXPECT_EQ(Stored("9a"), "515 26 101");
    driver.Choose("EditTYP1", "Helmerta");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Za mało danych"));
}

TEST_F(PlaneTransformation, HausbrandtTakesThePointsOfTheTask) {
    TaskWindow& transformation = OpenBoth("Helmert+Hausbrandt");
    AddFitPoints({"1", "2", "3", "4"});
    driver.Press("BitBtn2");
    GoBackTo(transformation);
    driver.FillRow("Grid", -1, {{"Nr", "4"}, {"Nr1", "4h"}});
    Punkt plain, corrected;
    ASSERT_TRUE(session.Points().FindPkt(u"4h", corrected));
    driver.Choose("EditTYP1", "Helmerta");
    driver.Press("SBCalc");
    ASSERT_TRUE(session.Points().FindPkt(u"4h", plain));
    // A fit point comes nearer to its place in the other system.
    EXPECT_LT(std::hypot(corrected.X - 900, corrected.Y - 101), 0.5 * std::hypot(plain.X - 900, plain.Y - 101));

    driver.Choose("EditTYP1", "Helmert+Hausbrandt");
    session.Database().Execute("delete from MASTER where Type = 'TRP'");
    driver.Press("SBCalc");
    EXPECT_EQ(session.Mesg().Lines.size(), 1);
    EXPECT_TRUE(session.Mesg().Lines.join(' ').startsWith("Nie mogę odnaleźć punktów dostosowania"));
    Punkt uncorrected;
    ASSERT_TRUE(session.Points().FindPkt(u"4h", uncorrected));
    EXPECT_EQ(uncorrected.X, plain.X);
}

TEST_F(PlaneTransformation, ANewPointInThePlaceOfASourceIsNotTransformedAgain) {
    const auto places = [&] { return Stored("32") + ' ' + Stored("33") + ' ' + Stored("34"); };
    for (const bool isList : {false, true}) {
        SCOPED_TRACE(isList);
        AddPoints({{"31", 100, 0}, {"32", 200, 0}, {"33", 300, 0}});
        Open("TFTransfo");
        FillHeader(driver, "X1=0 Y1=0 X2=1000 Y2=0 F1=0 F2=1");
        if (isList) {
            session.The<TDlgListPkt>().MakeSelected({"31", "32", "33"});
            driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
            driver.OnDialog("TDlgOpcjeTrafo", [](Driver& d) {
                d.Fill("AutoNr", "32");
                d.Press("OK");
            });
            driver.Press("SBMas1");
        } else {
            for (const auto& [from, to] : {std::pair{"33", "34"}, {"32", "33"}, {"31", "32"}})
                driver.FillRow("Grid", -1, {{"Nr", from}, {"Nr1", to}});
        }
        EXPECT_EQ(places(), "1100 0 0 1200 0 0 1300 0 0");
        driver.Press("SBCalc");
        driver.Fill("X2", "2000");
        driver.Press("SBCalc");
        EXPECT_EQ(places(), "2100 0 0 2200 0 0 2300 0 0");
    }
}

// A row of points at equal distances.
TEST_F(PlaneTransformation, ANewPointMayBeTheSourceOfTheNext) {
    AddPoints({{"11", 100, 0}});
    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=10 Y2=0 F1=0 F2=1");
    driver.FillRow("Grid", -1, {{"Nr", "11"}, {"Nr1", "12"}});
    driver.FillRow("Grid", -1, {{"Nr", "12"}, {"Nr1", "13"}});
    EXPECT_EQ(Stored("13"), "120 0 0");
    session.Database().Execute("update POINTS set X = 200 where Nr = '11'");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("13"), "220 0 0");
    session.Database().Execute("update POINTS set X = 300 where Nr = '11'");
    driver.FillRow("Grid", 0, {{"Nr", "11"}});  // 12 has moved alone
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("13"), "320 0 0");
}

TEST_F(PlaneTransformation, LocalSystemsLeadThereAndBack) {
    Open("TFTransfo");
    AddPoints({{"20", 37840.337, 24984.3065}});
    driver.Press("Gdańsk -> 65");
    driver.FillRow("Grid", -1, {{"Nr", "20"}, {"Nr1", "21"}});
    EXPECT_EQ(Stored("21"), "6091037.499 3602582.433 0");
    driver.Press("SBNowy");
    driver.Press("65 -> Gdańsk");
    driver.FillRow("Grid", -1, {{"Nr", "21"}, {"Nr1", "22"}});
    EXPECT_EQ(Stored("22"), Stored("20"));
}

TEST_F(PlaneTransformation, FitPointsThatWereDeletedAreNamed) {
    TaskWindow& transformation = OpenBoth();
    AddFitPoints({"1", "2", "3"});
    driver.Press("OkBtn");
    GoBackTo(transformation);
    session.Database().Execute("delete from POINTS where Nr = '1w'");
    const auto named = [&] {
        const QStringList told = std::exchange(session.Mesg().Lines, {}).filter("Tych punktów nie ma w bazie");
        return told.join(' ').section("(1): ", 1);
    };
    OpenParameters();
    driver.Press("SBCalc");
    EXPECT_EQ(named(), "1w");
    GoBackTo(transformation);
    MakeNewPoint("SBMas1");
    EXPECT_EQ(named(), "1w");
    for (const char* command : {"SBCalc", "SBPrint"}) {
        driver.Press(command);
        EXPECT_EQ(named(), "1w");
    }
}

TEST_F(PlaneTransformation, FitPointsGoThroughAFile) {
    Open("TFTrafoPar");
    AddFitPoints({"1", "2", "3"});
    Exclude(1);
    AddPoints({{"1", 500.01, 0, 100}});  // corrected meanwhile
    driver.Reply("odświeżyć", Prompts::Answer::Yes);
    const QString path = fDir.filePath("punkty.txt");
    driver.ReplyFiles("Zapisz jako", QStringList(path));
    driver.Press("Zapis do pliku");
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    QByteArray text = file.readAll();
    EXPECT_TRUE(text.startsWith("[Calibration]\r\nType=0\r\nIlePKT=2\r\nNRP1=1\r\nNRW1=1w\r\nPktXP1=500.01\r\n"))
        << text.toStdString();
    file.resize(0);
    file.write(text.replace("NRP1=1\r", "NRR1=7\r").replace("PktXP2=500.00", "PktXP2=5,25"));
    file.close();

    driver.ReplyFiles("Otwórz", QStringList(path));
    driver.Reply("Skasować dane z formularza?", Prompts::Answer::Yes);
    driver.Press("Odczyt z pliku");
    EXPECT_EQ(driver.Rows("Grid"), 2);
    EXPECT_EQ(driver.Cell("Grid", 0, "Nr") + driver.Cell("Grid", 1, "X"), "75.25");

    file.setFileName(path);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    text = file.readAll().replace("PktYW2=0.00", "PktYW2=o");
    file.resize(0);
    file.write(text);
    file.close();
    driver.ReplyFiles("Otwórz", QStringList(path));
    driver.Reply("Skasować dane z formularza?", Prompts::Answer::Yes);
    driver.Press("Odczyt z pliku");
    EXPECT_EQ(driver.Told().size(), 1);
    EXPECT_EQ(driver.Rows("Grid"), 2);  // as before
}

TEST_F(PlaneTransformation, PointsOfAnotherJobAreMatchedByTheirNumbers) {
    const QDir jobs(fDir.path());
    jobs.mkdir("sasiad");
    CreateJobTables(jobs.filePath("sasiad"));
    Job(jobs.filePath("sasiad"))
        .Database()
        .Execute(
            "insert into POINTS (NrNum, Nr, X, Y, H) values (1, '1', 7, 8, 0), (2, '2', 0, 0, 9), (77, '77', 1, 1, 0)");
    TaskWindow& window = Open("TFTrafoPar");
    QDir::setCurrent(jobs.path());
    const auto back = qScopeGuard([] { QDir::setCurrent("/"); });
    const auto take = [this] {
        driver.OnDialog("TDlgObiekty", [](Driver& d) {
            d.Choose("Lista", "sasiad");
            d.Press("OKBtn");
        });
        driver.OnDialog("TDlgListPkt", [](Driver& d) {
            d.Press(">>");
            d.Press("OK");
        });
        driver.Press("&Dopasuj punkty z innego obiektu");
    };
    take();
    ASSERT_EQ(window.Dt.Count(), 1);  // the others have no place in one of the jobs
    EXPECT_EQ(driver.Cell("Grid", 0, "X") + ' ' + driver.Cell("Grid", 0, "F1"), "500.00 7.00");

    Job(jobs.filePath("sasiad")).Database().Execute("update POINTS set Y = 8.1, H = 5 where Nr = '1'");
    driver.Press("SBPrint");
    EXPECT_EQ(driver.Told().value(0),
              "Punkty wczytane z innego obiektu leżą w nim teraz gdzie indziej. Wczytaj je ponownie (1): 1");
    window.Dt.GoToRow(0);
    window.Dt[u"Type"].Set(-1);  // the user has left it out
    window.Dt.Post();
    take();
    ASSERT_EQ(window.Dt.Count(), 1);
    EXPECT_EQ(driver.Cell("Grid", 0, "F2") + ' ' + window.Dt[u"Type"].Text(), "8.10 -1");
}

TEST_F(PlaneTransformation, AnAffineFitStaysOne) {
    auto& window = dynamic_cast<TFTrafoPar&>(Open("TFTrafoPar"));
    window.rodzaj = true;
    int copied = 0;
    window.CopyParam = [&](TFTrafoPar&) { ++copied; };
    window.OkBtnClick();
    EXPECT_EQ(copied, 0) << "there are no parameters yet";
    AddFitPoints({"1", "2", "3"});
    driver.Press("SBCalc");
    const auto id = window.Ms.Id();
    driver.Close();
    ASSERT_TRUE(RunInBatch("TRP", id, "SBCalc") && RunInBatch("TRP", id, "SBPrint"));
    EXPECT_TRUE(ReportText().join(' ').contains("a1=0.0000  a2=-1.0000 a3=0.0000 a4=1.0000"))
        << ReportText().join('\n').toStdString();
}

TEST_F(PlaneTransformation, WhatAFileKnowsOfAPairHoldsOverTheJob) {
    QFile file(fDir.filePath("para.txt"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(
        "[Calibration]\r\nIlePKT=3\r\nNRP1=1\r\nPktXP1=77\r\nPktYP1=88\r\nPktXW1=99\r\nakt1=1\r\n"
        "NRP2=2\r\n" /* put in by hand */ "NRP3=3\r\nakt3=1\r\n");
    file.close();
    Open("TFTrafoPar");
    driver.ReplyFiles("Otwórz", QStringList(file.fileName()));
    driver.Press("Odczyt z pliku");
    const auto row = [&] {
        return driver.Cell("Grid", 0, "X") + driver.Cell("Grid", 0, "F1") + driver.Cell("Grid", 0, "F2");
    };
    EXPECT_EQ(row(), "77.0099.00");

    for (const char* wrong :
         {"NRP2=123456789012345678901\r\n", "" /* cut */, "akt1=1\r\nNRP2=2\r\nPktXP2=5" /* of 500 */}) {
        SCOPED_TRACE(wrong);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(QByteArray("[Calibration]\r\nIlePKT=2\r\nNRP1=1\r\n") + wrong);
        file.close();
        driver.ReplyFiles("Otwórz", QStringList(file.fileName()));
        driver.Reply("Skasować dane z formularza?", platform::Prompts::Answer::Yes);
        driver.Press("Odczyt z pliku");
        EXPECT_EQ(driver.Told().size(), 1);
        EXPECT_EQ(driver.Rows("Grid"), 3);
        EXPECT_EQ(row(), "77.0099.00") << "a file that can't be read takes no row away";
    }
}
