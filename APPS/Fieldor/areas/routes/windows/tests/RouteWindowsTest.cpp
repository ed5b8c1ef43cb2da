// Points set out on pieces of a route, and projected back.
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "PLATFORM/system/Abort.h"

using namespace fieldor;

namespace {

struct Routes : TaskFixture {
    Routes() {
        session.Setup().kolizja = kOverwrite;
        session.Setup().nr_strefy = kNoSystem;
        AddPoints({{"1", 1000, 1000}, {"2", 1100, 1000}});
    }
    void AddRow(const QString& nr, const QString& chainage, const QString& offset) {
        driver.FillRow("Grid", -1, {{"Nr", nr}, {"F1", chainage}, {"F2", offset}});
    }
    std::string Row(int row) {
        return (driver.Cell("Grid", row, "F1") + u' ' + driver.Cell("Grid", row, "F2")).toStdString();
    }
    std::string Report() {
        driver.Press("SBPrint");
        return ReportText().join(u'\n').toStdString();
    }
};

// Accepts every proposal but the offset.
struct EnterEnter : platform::ScriptedPrompts {
    std::optional<QString> OnInput(const QString&, const QString& prompt, const QString& proposed) override {
        return prompt == u"Podaj wartość domiaru" ? QStringLiteral("5") : proposed;
    }
};

}  // namespace

TEST_F(Routes, PointsAreSetOutAndProjectBack) {
    const struct {
        const char *setOut, *project, *header;
        int turn;
    } cases[] = {
        {"TFOkrag", "TFOkragRzut", "N1=1 N2=2 F2=500", 0},
        {"TFOkrag", "TFOkragRzut", "N1=1 N2=2 F2=500", 1},
        {"TFKloto", "TFKlotoRzut", "N1=1 N2=2 F1=80 F2=120 F4=500", 0},
        {"TFKloto", "TFKlotoRzut", "N1=1 N2=2 F1=80 F2=120 F4=500", 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.setOut) + " turn " + std::to_string(c.turn));
        TaskWindow& setOut = Open(c.setOut);
        FillHeader(driver, c.header);
        setOut.Ms[u"Typ1"].Set(c.turn);
        AddRow("10", "500", "");
        AddRow("11", "560", "7");
        AddRow("12", "570", "-7");
        EXPECT_EQ(driver.Told(), QStringList());
        EXPECT_NE(Report().find("Domiary są dodatnie"), std::string::npos);
        TaskWindow& project = Open(c.project);
        FillHeader(driver, c.header);
        project.Ms[u"Typ1"].Set(c.turn);
        for (const char* nr : {"10", "11", "12"}) driver.FillRow("Grid", -1, {{"Nr", nr}});
        EXPECT_EQ(Row(0), "500.00 0.00");
        EXPECT_EQ(Row(1), "560.00 7.00");
        EXPECT_EQ(Row(2), "570.00 -7.00");
    }
}

TEST_F(Routes, PointsBeyondAClothoidHaveNoOffset) {
    AddPoints({{"20", 1000, 1003}, {"21", 990, 1003}, {"22", 999.99, 1003}});
    Open("TFKlotoRzut");
    FillHeader(driver, "N1=1 N2=2 F1=80 F2=120 F4=500");
    for (const char* nr : {"20", "21", "22"}) driver.FillRow("Grid", -1, {{"Nr", nr}});
    EXPECT_EQ(Row(0) + '|' + Row(1) + '|' + Row(2), "500.00 3.00|500.00 |500.00 3.00");
    EXPECT_NE(Report().find("Bieżące rosną od początku klotoidy ku łukowi"), std::string::npos);
}

TEST_F(Routes, AClothoidThatTurnsAwayFromItsKnownEndIsTold) {
    Open("TFKloto");
    FillHeader(driver, "N1=1 N2=2 F1=80 F2=120");
    driver.Choose("Typ1", "W lewo od stycznej");
    AddRow("KKP", "80", "");
    for (const char* window : {"TFKloto", "TFKlotoRzut"})
        for (const char* turn : {"W lewo od stycznej", "W prawo od stycznej"}) {
            Open(window);
            FillHeader(driver, "N1=1 N2=2 F1=80 F2=120");
            driver.Choose("Typ1", turn);
            driver.Enter("Grid");
            EXPECT_EQ(driver.Told().filter("kończy się w punkcie KKP. Sprawdź zwrot").size(),
                      QString(turn).contains("prawo"))
                << window << ' ' << turn;
        }
}

TEST_F(Routes, WhoCorrectsTheTurnOfAClothoidIsNotAskedAboutItsOwnEnd) {
    Open("TFKloto");
    FillHeader(driver, "N1=1 N2=2 F1=80 F2=120");
    AddRow("10", "80", "");
    driver.Enter("F2");
    driver.Choose("Typ1", "W lewo od stycznej");
    driver.Enter("Grid");
    EXPECT_EQ(driver.Told(), QStringList());
}

TEST_F(Routes, AnArcCountsOffsetsFromItsCentre) {
    Open("TFOkrag");
    FillHeader(driver, "N1=1 N2=2 F1=157.0796");
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F2", "5"}});
    EXPECT_EQ(Stored("10"), "1000 1105 0");
    driver.Choose("Typ1", "Przeciwnie");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("10"), "1000 895 0");
    const std::string report = Report();
    EXPECT_NE(report.find("Promień łuku:  100.00\nZwrot: przeciwnie do ruchu wskazówek zegara\n"), std::string::npos)
        << report;
    EXPECT_NE(report.find("Domiary są dodatnie na zewnątrz łuku"), std::string::npos);
    driver.Press("SBSzkic");
    EXPECT_TRUE(sketch.Calls.contains("Okrag 1000 1000 100"));
}

TEST_F(Routes, AStraightFollowsItsMeasuredLength) {
    Open("TFTrasa");
    FillHeader(driver, "N1=1 N2=2 F1=20 F2=300");
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F2", "3"}});
    driver.FillRow("Grid", -1, {{"F2", "0"}});
    EXPECT_EQ(Stored("10") + ", " + Stored("11"), "1020 1003 0, 1040 1000 0");
    driver.Fill("F3", "200");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("10") + ", " + Stored("11"), "1010 1003 0, 1020 1000 0");
    AddRow("12", "500", "");
    EXPECT_EQ(driver.Told(), QStringList());
    AddRow("13", "520", "");
    EXPECT_EQ(driver.Told().value(0), "Przekroczono długość odcinka");
    EXPECT_EQ(Stored("12") + ", " + Stored("13"), "1100 1000 0, 1110 1000 0");
}

TEST_F(Routes, ANumberThatIsTheChainageFollowsIt) {
    const struct {
        const char *first, *chainage, *second, *third;  // the last one at a chainage that is typed
    } cases[] = {{"0+480", "480", "0+500", "0+533"},
                 {"0+480P", "480", "0+500P", "0+533P"},
                 {"0+480.25", "480.25", "0+500.25", "0+533.50"},
                 {"0+491-KKP", "491.87", "0+511", "0+533"},
                 {"P17", "480", "P18", "P19"},
                 {"2+015", "480", "2+016", "2+017"}};
    for (const auto& c : cases) {
        Open("TFTrasa");
        FillHeader(driver, "N1=1 N2=2 F1=20 F2=460");
        AddRow(c.first, c.chainage, "");
        driver.FillRow("Grid", -1, {{"F2", "0"}});
        driver.FillRow("Grid", -1, {{"F1", "533.5"}});
        EXPECT_EQ(driver.Cell("Grid", 1, "Nr") + u' ' + driver.Cell("Grid", 2, "Nr"),
                  QString(c.second) + u' ' + c.third);
        driver.Close();
    }
    Open("TFTrasa");
    FillHeader(driver, "N1=1 N2=2 F1=20 F2=460");
    driver.FillRow("Grid", -1, {{"Nr", "20"}, {"F1", ""}});
    driver.FillRow("Grid", -1, {{"F2", "0"}});
    EXPECT_EQ(driver.Cell("Grid", 1, "F1"), "480.00") << "after a row without a chainage";
    driver.Close();
    Open("TFTrasa");  // goes on from the last number of another task
    FillHeader(driver, "N1=1 N2=2 F1=20 F2=540");
    AddRow("0+560", "560", "");
    driver.Press("SBNowy");
    FillHeader(driver, "N1=1 N2=2 F1=20 F2=600");
    driver.FillRow("Grid", -1, {{"F2", "0"}});
    EXPECT_EQ(Stored("0+620"), "1020 1000 0");
}

TEST_F(Routes, ACorrectedChainageTakesItsNumberAlong) {
    Open("TFTrasa");
    FillHeader(driver, "N1=1 N2=2 F2=460");
    AddRow("0+480", "480", "");
    AddRow("0+500,OS", "500", "");
    AddRow("0+520", "520", "");
    driver.ReplyInput("Podaj wartość domiaru", "5");
    driver.ReplyInput("Podaj przyrostek numeru punktu", "P");
    driver.Press("SBMas1");
    driver.FillRow("Grid", 1, {{"F1", "505"}});
    EXPECT_EQ(driver.Cell("Grid", 1, "Nr"), "0+505,OS");
    EXPECT_EQ(Stored("0+505") + ", " + Stored("0+505P"), "1045 1000 0, 1045 1005 0");
    EXPECT_EQ(Stored("0+500"), "1040 1000 0") << "it may be staked out";
    EXPECT_EQ(session.Mesg().Lines.filter("punkty o dawnych numerach").join(u' ').section(u' ', -2), "0+500 0+500P");
    driver.FillRow("Grid", 0, {{"Nr", "0+490-PKP"}, {"F1", "490.2"}});
    driver.FillRow("Grid", 0, {{"F1", "491.5"}});  // the curve has been corrected
    EXPECT_EQ(driver.Cell("Grid", 0, "Nr"), "0+491-PKP");
    driver.FillRow("Grid", 0, {{"Nr", "K1"}, {"F1", "490"}});
    EXPECT_EQ(Stored("K1") + Stored("0+490"), "1030 1000 0") << "another number was typed";
    driver.FillRow("Grid", 2, {{"F1", "520.4"}});
    EXPECT_EQ(Stored("0+520"), "1060.4 1000 0") << "still in the same metre";
    EXPECT_EQ(driver.Told(), QStringList());
    driver.FillRow("Grid", 2, {{"F1", "450"}});
    EXPECT_TRUE(driver.Told().value(0).startsWith("Bieżąca leży przed początkiem"));
}

TEST_F(Routes, EnterAcceptsProposedPointsOnceTheyHaveNumbers) {
    TaskWindow& window = Open("TFTrasa");
    FillHeader(driver, "N1=1 N2=2 F1=20");
    const auto acceptRow = [&] {
        for (int cell = 0; cell < 3; ++cell) driver.Key(Qt::Key_Return);
    };
    driver.Enter("Grid");
    acceptRow();
    EXPECT_EQ(window.Dt.Count(), 0);
    driver.FillRow("Grid", -1, {{"Nr", "10"}});
    driver.Enter("Grid");
    acceptRow();
    EXPECT_EQ(Stored("10") + ", " + Stored("11"), "1020 1000 0, 1040 1000 0");
}

TEST_F(Routes, NoChainageOnTheWrongSideOfTheStartIsProposed) {
    Open("TFTrasa");
    FillHeader(driver, "N1=1 N2=2 F1=20");
    AddRow("10", "20", "");
    driver.Enter("F2");
    driver.Fill("F2", "50");  // the next row waits already
    driver.FillRow("Grid", -1, {{"Nr", "11"}});
    EXPECT_EQ(driver.Told(), QStringList());
    EXPECT_EQ(Stored("11"), "");
    driver.Press("SBCalc");
    EXPECT_TRUE(driver.Told().value(0).endsWith("Sprawdź kilometraż i znak kroku (1): 10"));
}

TEST_F(Routes, AChainageOnTheWrongSideOfTheStartIsTold) {
    const struct {
        const char *window, *header, *chainage;
        bool isTold;
    } cases[] = {{"TFTrasa", "F2=460", "450", true},
                 {"TFTrasa", "F2=460", "480", false},
                 {"TFTrasa", "F1=-20 F2=460", "450", false},
                 {"TFTrasa", "F1=-20 F2=460", "480", true},
                 {"TFOkrag", "F1=20 F2=460", "450", true},
                 {"TFKloto", "F1=80 F2=120 F4=460", "450", true},
                 {"TFTrasa", "F1=20 F2=460.004", "460", false},
                 {"TFTrasa", "F2=460", "560.004", false},
                 {"TFTrasa", "F1=-20 F2=460", "350", true}};
    for (const auto& c : cases) {
        Open(c.window);
        FillHeader(driver, QString("N1=1 N2=2 ") + c.header);
        AddRow("10", c.chainage, "");
        EXPECT_EQ(driver.Told().size(), int(c.isTold)) << c.window << ' ' << c.header << ' ' << c.chainage;
        driver.Close();
    }
}

TEST_F(Routes, RowsBeforeACorrectedStartAreNamed) {
    const struct {
        const char *window, *header, *start, *first, *second, *corrected, *before;
    } cases[] = {{"TFKloto", "N1=1 N2=2 F1=80 F2=120 F4=500", "F4", "500", "550", "520", "(1): 10"},
                 {"TFTrasa", "N1=1 N2=2 F1=-10 F2=500", "F2", "490", "480", "485", "(1): 10"},
                 {"TFOkrag", "N1=1 N2=2 F2=460", "F2", "480", "500", "510", "(2): 10 11"},
                 {"TFLukPion", "H1=100 F1=2000 F2=0.02 F3=-0.01 F5=200", "F5", "210", "240", "220", "(1): 10"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.window) + ' ' + c.header);
        Open(c.window);
        FillHeader(driver, c.header);
        driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", c.first}});
        driver.FillRow("Grid", -1, {{"Nr", "11"}, {"F1", c.second}});
        EXPECT_EQ(driver.Told(), QStringList());
        const QString start = driver.Text(c.start);
        driver.Fill(c.start, c.corrected);
        driver.Press("SBCalc");
        EXPECT_TRUE(driver.Told().value(0).endsWith(QString("Sprawdź kilometraż i znak kroku ") + c.before));
        driver.Fill(c.start, start);
        driver.Press("SBCalc");
        EXPECT_EQ(driver.Told(), QStringList()) << "it was a slip";
        driver.Close();
    }
}

// Enter in the last cell accepts the row.
TEST_F(Routes, AnOffsetStaysInARowWhoseCollisionWasBrokenOff) {
    AddPoints({{"4", 900, 1000}});
    Open("TFTrasa");
    FillHeader(driver, "N1=1 N2=2");
    session.Setup().kolizja = kAsk;
    session.Points().Questions.Collision = [](const Punkt&, const Punkt&) -> CollisionAnswer {
        throw platform::Abort();
    };
    AddRow("4", "20", "3");
    EXPECT_EQ(Stored("4"), "900 1000 0");
    driver.FillRow("Grid", 0, {{"Nr", "10"}});
    EXPECT_EQ(Stored("10"), "1020 1003 0");
}

TEST_F(Routes, PointsBesideTheAxisKeepWhatIsKnownOfThem) {
    AddPoints({{"10L", 1, 1, 99}});
    Open("TFTrasa");
    FillHeader(driver, "N1=1 N2=2");
    driver.Press("SBMas1");
    EXPECT_EQ(driver.Told(), QStringList("Najpierw wprowadź dane osi trasy do formularza"));
    AddRow("10,OS", "50", "");
    const auto add = [&] {
        driver.ReplyInput("Podaj wartość domiaru", "-2,5");
        driver.ReplyInput("Podaj przyrostek numeru punktu", "L");
        driver.Press("SBMas1");
    };
    add();
    EXPECT_EQ(Stored("10L"), "1050 997.5 99");
    AddRow("12345678901234567890", "60", "");
    add();  // cut off, that number would be the one on the axis
    EXPECT_EQ(driver.Told(), QStringList("Za długi numer punktu: 12345678901234567890L"));
    EXPECT_EQ(Stored("12345678901234567890"), "1060 1000 0");
}

// The edge of a road and its ditch, say.
TEST_F(Routes, ASecondLineBesideTheAxisDoesNotReplaceTheFirst) {
    Open("TFTrasa");
    FillHeader(driver, "N1=1 N2=2");
    AddRow("10", "50", "");
    const auto add = [&](const QString& offset, const QString& suffix,
                         std::optional<platform::Prompts::Answer> moves = {}) {
        driver.ReplyInput("Podaj wartość domiaru", offset);
        driver.ReplyInput("Podaj przyrostek numeru punktu", suffix);
        if (moves) driver.Reply("\"P\" leżą na domiarze 3.50. Przenieść je na domiar 6.00?", *moves);
        driver.Press("SBMas1");
        return Stored("10P");
    };
    EXPECT_EQ(add("3.5", "P"), "1050 1003.5 0");
    EXPECT_EQ(add("6", "P", platform::Prompts::Answer::No), "1050 1003.5 0");
    EXPECT_EQ(add("6", "P", platform::Prompts::Answer::Yes), "1050 1006 0");
    add("5", "K");
    AddRow("11", "60", "");
    EnterEnter user;
    driver.Press("SBMas1");
    platform::Prompts::Use(&driver);
    EXPECT_EQ(Stored("10P") + ", " + Stored("11K"), "1050 1006 0, 1060 1005 0") << "as the row before";
}

TEST_F(Routes, PointsBesideTheAxisAreNamedForTheSideWhereTheyLie) {
    const struct {
        const char *window, *header;
        int turn;
        const char *chainage, *stored;
    } cases[] = {{"TFTrasa", "N1=1 N2=2", 0, "50", "10P"},
                 {"TFOkrag", "N1=1 N2=2", 0, "0", "10L"},  // away from the centre, which is on the right
                 {"TFOkrag", "N1=1 N2=2", 1, "0", "10P"},
                 {"TFKloto", "N1=1 N2=2 F1=80 F2=120", 0, "50", "10P"},
                 {"TFKloto", "N1=1 N2=2 F1=80 F2=120 F3=-10 F4=600", 0, "550", "10L"}};  // seen from its far end
    for (const auto& c : cases) {
        TaskWindow& window = Open(c.window);
        FillHeader(driver, c.header);
        if (c.turn == 1) window.Ms[u"Typ1"].Set(c.turn);
        session.Database().Execute("delete from POINTS where Nr like '10%'");
        AddRow("10", c.chainage, "");
        driver.Told();
        EnterEnter user;
        driver.Press("SBMas1");
        platform::Prompts::Use(&driver);
        EXPECT_NE(Stored(c.stored), "") << c.window << ' ' << c.header << ' ' << c.turn;
        driver.Close();
    }
}

TEST_F(Routes, ImpossibleElementsAreRefused) {
    AddPoints({{"3", 1000, 1000}});
    const struct {
        const char *window, *header, *word;
    } cases[] = {
        {"TFOkrag", "N1=1", "Za mało danych"},
        {"TFTrasa", "N1=1 N2=3", "Punkty osnowy pokrywają się"},
        {"TFKloto", "N1=1 N2=2 F1=0 F2=100", "Za mało danych"},
        {"TFKloto", "N1=1 N2=2 F1=50 F2=-100", "Za mało danych"},
        {"TFKlotoRzut", "N1=1 N2=2 F2=100", "Za mało danych"},
        {"TFOkragRzut", "N1=1 N2=3", "Punkty osnowy pokrywają się"},
    };
    for (const auto& c : cases) {
        Open(c.window);
        FillHeader(driver, c.header);
        driver.Press("SBCalc");
        EXPECT_EQ(driver.Told(), QStringList(c.word)) << c.window << ": " << c.header;
    }
}
