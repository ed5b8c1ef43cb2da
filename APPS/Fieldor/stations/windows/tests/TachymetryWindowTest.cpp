#include <QApplication>
#include <QClipboard>
#include <QtMath>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "PLATFORM/system/Abort.h"

using namespace fieldor;
using platform::Prompts;

namespace {

constexpr char kSlope[] = "Odległość skośna + Kąt V", kLevel[] = "Odległość pozioma + Kąt V",
               kDifference[] = "Przewyższenie + Odl. Poz.";

struct Tachim : TaskFixture {
    Tachim() {
        session.Setup().kolizja = kOverwrite;
        AddPoints({{"1", 1000, 1000, 100}, {"2", 1100, 1000, 105}, {"3", 1000, 1100}, {"4", 900, 1000, 95}});
    }
    // Oriented to the north.
    TaskWindow& Station(const char* header = "N1=1 F1=1.5 N2=2 F2=0") {
        TaskWindow& window = Open("TFTachim");
        FillHeader(driver, header);
        driver.Enter("Grid");
        return window;
    }
};

}  // namespace

TEST_F(Tachim, EveryKindOfDataGivesTheSamePoint) {
    const struct {
        const char *kind, *distance, *vertical;
    } cases[] = {{kSlope, "14.1421356", "50"},
                 {kSlope, "14.1421356", "350"},
                 {kLevel, "10", "50"},
                 {kDifference, "10", "10"},
                 {kLevel, "10", "350"}};
    int nr = 100;
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.kind << c.vertical);
        Station();
        driver.Choose("Typ1", c.kind);
        const QString number = QString::number(++nr);
        driver.FillRow("Grid", -1,
                       {{"Nr", number}, {"F1", "100"}, {"F2", c.distance}, {"F3", c.vertical}, {"F4", "2"}});
        EXPECT_EQ(Stored(number), "1000 1010 109.5");
        EXPECT_EQ(session.Points().GetPktField(number, u"mp"), "0.02");
        EXPECT_EQ(session.Mesg().Lines.filter("kąt V z II położenia lunety").size(), *c.vertical == '3');
        session.Mesg().Lines.clear();
        driver.Close();
    }
}

TEST_F(Tachim, APicketFollowsItsCorrectedReadingsWithoutAWord) {
    Station();
    driver.FillRow("Grid", -1, {{"Nr", "20"}, {"F1", "100"}, {"F2", "10"}, {"F3", "100"}, {"F4", "1.5"}});
    const struct {
        int rule;
        const char *reading, *value, *stored;
    } corrections[] = {{0, "F4", "2", "1000 1010 99.5"},
                       {3, "F4", "1.5", "1000 1010 100"},
                       {3, "F2", "15", "1000 1015 100"},
                       {3, "F1", "0", "1015 1000 100"}};
    for (const auto& c : corrections) {
        session.Setup().kolizja = c.rule;
        driver.FillRow("Grid", 0, {{c.reading, c.value}});
        EXPECT_EQ(Stored("20"), c.stored);
    }
    EXPECT_EQ(session.Mesg().Lines, QStringList());
}

TEST_F(Tachim, ALevelledPointGetsItsPositionUnasked) {
    for (const CollisionRule rule : {kOverwrite, kKeepOld, kAverage, kAsk}) {
        const QString nr = "2" + QString::number(rule);
        AddPoints({{nr, 0, 0, 100}});
        session.Setup().kolizja = rule;
        Station();
        driver.FillRow("Grid", -1, {{"Nr", nr}, {"F1", "100"}, {"F2", "10"}, {"F3", "100"}, {"F4", "1.5"}});
        driver.Close();
        EXPECT_EQ(Stored(nr), "1000 1010 100") << rule;
    }
}

TEST_F(Tachim, AHeightThatIsMissingIsToldOnce) {
    const struct {
        const char *header, *target;
        QStringList told;
    } cases[] = {{"N1=3 F1=1.5 N2=1 F2=0", "2", {"Stanowisko 3 nie ma H: nie policzono wysokości"}},
                 {"N1=1 N2=2 F2=0", "2", {"Stanowisko 1 nie ma wysokości instrumentu: nie policzono wysokości"}},
                 {"N1=1 F1=1.5 N2=2 F2=0", "", {"Stanowisko 1 nie ma wysokości celu: nie policzono wysokości"}},
                 {"N1=1 N2=2 F2=0", "", {}},
                 {"N1=1 F1=1.5 N2=2 F2=0", "0", {}},
                 {"N1=1 F1=1.5 N2=2 F2=0", "2", {}}};
    for (const auto& [header, target, told] : cases) {
        SCOPED_TRACE(testing::Message() << header << " F4=" << target);
        Station(header);
        driver.Told();
        driver.FillRow("Grid", -1, {{"Nr", "9"}, {"F1", "0"}, {"F4", target}});  // only a direction
        for (const char* nr : {"10", "11"})
            driver.FillRow("Grid", -1, {{"Nr", nr}, {"F1", "0"}, {"F2", "10"}, {"F3", "100"}, {"F4", target}});
        EXPECT_EQ(driver.Told(), told);
        driver.Close();
    }
}

// "Nowy" was forgotten, or the number of the station was wrong.
TEST_F(Tachim, AStationTypedOverAnotherOneBeginsATaskUnlessItCorrectsTheNumber) {
    for (const auto& [answer, tasks, picket] :
         {std::tuple(Prompts::Answer::Yes, 2, "1010 1000 99.5"), {Prompts::Answer::No, 1, "910 1000 94.6"}}) {
        session.Database().Execute("delete from MASTER; delete from POINTS where Nr = '10'");
        Station();
        driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "0"}, {"F2", "10"}, {"F3", "100"}, {"F4", "2"}});
        driver.Fill("F1", "1.6");
        driver.Reply("Zacząć od 4 nowe zadanie ?", answer);
        driver.Fill("N1", "4");
        EXPECT_EQ(driver.Text("EditF1"), "1.600");
        if (answer == Prompts::Answer::No) driver.Reply("Obliczyć je ?", Prompts::Answer::Yes);
        driver.Close();
        EXPECT_EQ(Count("select count(*) from MASTER"), tasks);
        EXPECT_EQ(Stored("10"), picket);
    }
}

// The number was a slip: the row goes on with all that was typed, its last cell too.
TEST_F(Tachim, ARowWhoseCollisionWasBrokenOffKeepsItsLastCell) {
    Station();
    session.Setup().kolizja = kAsk;
    session.Points().Questions.Collision = [](const Punkt&, const Punkt&) -> CollisionAnswer {
        throw platform::Abort();
    };
    driver.FillRow("Grid", -1, {{"Nr", "4"}, {"F1", "0"}, {"F2", "10"}, {"F3", "100"}, {"F4", "2"}});
    EXPECT_EQ(Stored("4"), "900 1000 95");
    driver.Find<platform::DataGrid>("Grid").BeginEdit("3");
    EXPECT_FALSE(driver.Close());
    driver.FillRow("Grid", 0, {{"Nr", "10"}});
    EXPECT_EQ(Stored("10"), "1010 1000 98.5");
}

// An old corner measured again under the number of another one, and then a row of its own point.
TEST_F(Tachim, ARowTakesTheNumberOfTheStoredPointThatItIsLeftTo) {
    AddPoints({{"5", 1010.04, 1000, 99}});
    Station();
    session.Setup().kolizja = kAsk;
    const auto turnTo = [&](const char* nr) {
        driver.ReplyInput("Numer", nr);
        driver.OnDialog("TDlgKolizja", [](platform::Driver& d) {
            d.Press("Nowy numer");
            d.Press("Zostaw stary");
        });
    };
    turnTo("5");
    driver.FillRow("Grid", -1, {{"Nr", "4"}, {"F1", "0"}, {"F2", "10"}, {"F3", "100"}, {"F4", "2"}});
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "100"}, {"F2", "10"}, {"F3", "100"}, {"F4", "2"}});
    turnTo("10");
    driver.FillRow("Grid", 1, {{"Nr", "4"}});
    EXPECT_EQ(driver.Cell("Grid", 0, "Nr"), "5");
    EXPECT_EQ(driver.Cell("Grid", 1, "Nr"), "10");
    driver.Close();
    EXPECT_EQ(Stored("4"), "900 1000 95");
    EXPECT_EQ(Stored("5"), "1010.04 1000 99");
    EXPECT_EQ(Stored("10"), "1000 1010 99.5");
}

// It goes with the reading that it came from, and comes back with it. One of others keeps its error.
TEST_F(Tachim, ABatchKnowsWhoseHeightAPointHas) {
    Station();
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "0"}, {"F2", "10"}, {"F3", "100"}, {"F4", "2"}});
    driver.Close();
    const std::pair<const char*, const char*> steps[] = {
        {"update MASTER set F1 = null", "1010 1000 0 "},
        {"update MASTER set F1 = 2.5", "1010 1000 100.5 0.007"},
        {"update POINTS set H = 100.52, MH = 0.001 where Nr = '10'", "1010 1000 100.52 0.001"},
    };
    for (const auto& [change, stored] : steps) {
        session.Database().Execute(change);
        RunInBatch("TAH", 1, "SBCalc");
        EXPECT_EQ(Stored("10") + ' ' + session.Points().GetPktField(u"10", u"mh").toStdString(), stored) << change;
    }
}

TEST_F(Tachim, AHeightNeedsAllItsParts) {
    const struct {
        const char *name, *header, *signal;
        bool zeroCounts;
        std::string stored;
    } cases[] = {{"all", "N1=1 F1=1.5 N2=2 F2=0", "2", false, "1010 1000 99.5"},
                 {"no instrument height", "N1=1 N2=2 F2=0", "2", false, "1010 1000 0"},
                 {"no station height", "N1=3 F1=1.5 N2=1 F2=300", "2", false, "1010 1100 0"},
                 {"target height 0", "N1=1 F1=1.5 N2=2 F2=0", "0", false, "1010 1000 0"},
                 {"target height 0, which counts", "N1=1 F1=1.5 N2=2 F2=0", "0", true, "1010 1000 101.5"}};
    int nr = 100;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        session.Setup().ObliczHt0 = c.zeroCounts;
        Station(c.header);
        const QString number = QString::number(++nr);
        driver.FillRow("Grid", -1, {{"Nr", number}, {"F1", "0"}, {"F2", "10"}, {"F4", c.signal}});
        EXPECT_EQ(Stored(number), c.stored);
        driver.Close();
    }
}

// Typed in two windows, it is misread or corrected in one of them.
TEST_F(Tachim, AFreeStationHoldsForTheInstrumentHeightThatGaveIt) {
    const struct {
        const char *station, *former;
    } cases[] = {{"H1 = 100, F3 = 1.5", ""},
                 {"H1 = 100, F3 = 1.05", "1.050"},
                 {"H1 = 100, F3 = null", "0.000"},  // the height of its axis
                 {"H1 = 98.6, F3 = 1.05", ""}};     // levelled since
    session.Database().Execute("insert into MASTER (Type, N1) values ('FS3', '1')");
    Station();
    driver.Close();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.station);
        session.Database().Execute(QByteArray("update MASTER set ") + c.station + " where Type = 'FS3'");
        const bool differs = *c.former;
        const auto isTold = [&] {
            const QStringList told = driver.Told();
            return told.size() == differs && told.join(' ').contains(QString::fromLatin1(c.former));
        };
        RunInBatch("TAH", 2, "SBCalc");
        EXPECT_TRUE(isTold());
        Station();
        EXPECT_TRUE(isTold());
        driver.Close();
    }
}

TEST_F(Tachim, TheHeaderIsChecked) {
    const struct {
        const char *header, *error;
    } cases[] = {{"F1=1", "Brak współrzędnych stanowiska "},
                 {"N1=1", "Brak współrzędnych punktu nawiązania "},
                 {"N1=1 N2=1", "Punkty Stanowiska i Nawiązania 1 pokrywają się"},
                 {"N1=1 N2=2 N3=1", "Punkty Stanowiska i Nawiązania 2 pokrywają się"},
                 {"N1=1 N2=2 F2=0 N3=3 F3=100.2", "Za duża odchyłka orientacji :   -0.2000"},
                 {"N1=1 N2=2 F2=0 F4=100.12 N3=3 F3=100 F5=109",  // the first one is a slope
                  "Odległość do nawiązania 3 różni się od obliczonej ze współrzędnych o 9.00 m"}};
    for (const auto& c : cases) {
        Station(c.header);
        EXPECT_EQ(driver.Told(), QStringList(QString::fromUtf8(c.error)));
        driver.Close();
    }
}

TEST_F(Tachim, WhoCorrectsAReferenceAndComesBackGoesOnWithIt) {
    Station("N1=1 N2=2 F2=0 F4=109");
    EXPECT_EQ(driver.Told().size(), 1);
    const auto goOnWith = [this](double x) {
        session.Database().Execute("update POINTS set X = " + QByteArray::number(x) + " where Nr = '2'");
        driver.Enter("EditF2");
        driver.Enter("Grid");
        EXPECT_EQ(driver.Text("EditX2"), QString::number(x, 'f', 2));
    };
    goOnWith(1109);
    EXPECT_EQ(driver.Told(), QStringList());
    driver.FillRow("Grid", -1, {{"Nr", "21"}, {"F1", "0"}, {"F2", "50"}});
    driver.Reply("Współrzędne punktu 2 zmieniły się, odświeżyć ?", platform::Prompts::Answer::Yes);
    goOnWith(891);
    EXPECT_EQ(driver.Cell("Grid", 0, "X"), "950.00") << "nor do the rows before it start from two places";
}

TEST_F(Tachim, ABenchmarkWithoutAPositionOrientsNothing) {
    session.Setup().nr_strefy = kSystem2000;
    AddPoints({{"Rp", 0, 0, 105.2}});
    Station("N1=1 N2=Rp F2=0");
    EXPECT_EQ(driver.Told(), QStringList("Brak współrzędnych punktu nawiązania Rp"));
}

// A slope that nothing reduces makes no point, least of all one at the station.
TEST_F(Tachim, ASlopeWithoutItsAngleIsRefused) {
    TaskWindow& window = Station();
    driver.Check("Typ2");
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "0"}});
    window.Dt.First();
    window.Dt[u"F3"].Clear();
    driver.FillRow("Grid", 0, {{"F2", "10"}});
    EXPECT_EQ(driver.Told().size(), 1);
    EXPECT_EQ(Stored("10"), "");
    driver.FillRow("Grid", 0, {{"F3", "100"}});
    EXPECT_EQ(Stored("10"), "1010 1000 0");
    driver.Press("SBNowy");  // and again at each station
    FillHeader(driver, "N1=1 N2=2 F2=0");
    driver.Enter("Grid");
    for (const auto& [angle, told] : {std::pair("0", 1), {"0", 0}, {"100", 0}, {"0", 1}, {"100", 0}, {"0", 1}}) {
        driver.FillRow("Grid", -1, {{"F1", "0"}, {"F2", "10"}, {"F3", angle}});
        EXPECT_EQ(driver.Told().size(), told);
    }
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Nie obliczono pikiet, bo kąt V nie pozwala zredukować odległości do poziomu "
                                         "(4): 11 12 14 16"));
}

// With the rule "overwrite", or averaged, the station would turn a little with each check.
TEST_F(Tachim, ACheckOfAReferenceDoesNotMoveIt) {
    Station("N1=1 F1=1.5 N2=3 F2=0");
    driver.FillRow("Grid", -1, {{"Nr", "3"}, {"F1", "0.02"}, {"F2", "100.05"}, {"F4", "1.3"}});
    EXPECT_EQ(driver.Cell("Grid", 0, "Y"), "1100.05");
    driver.FillRow("Grid", -1, {{"Nr", "3"}, {"F1", "0.02"}, {"F2", "100.05"}, {"F4", "1.32"}});  // at the end
    EXPECT_EQ(Stored("3"), "1000 1100 100.2");                                                    // it had no height
    driver.Fill("F1", "1.6");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("3"), "1000 1100 100.3");
}

TEST_F(Tachim, ARowPutBetweenOthersIsALevelSightToo) {
    Station();
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "0"}, {"F2", "10"}, {"F4", "1.5"}});
    driver.Find<platform::DataGrid>("Grid").GoToCell(0, 0);
    driver.Press("Wstawwiersz1");
    driver.FillRow("Grid", 0, {{"Nr", "9"}, {"F1", "0"}, {"F2", "20"}, {"F4", "1.5"}});
    EXPECT_EQ(driver.Told(), QStringList());
    EXPECT_EQ(Stored("9"), "1020 1000 100");
}

TEST_F(Tachim, NewRowsAndTasksGoOnAsBefore) {
    TaskWindow& window = Station();
    driver.Choose("Typ1", kLevel);
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "0"}, {"F2", "10"}, {"F4", "1.8"}});
    EXPECT_EQ(driver.Cell("Grid", 1, "Nr"), "11");
    EXPECT_EQ(driver.Cell("Grid", 1, "F3"), "100.0000");
    EXPECT_EQ(driver.Cell("Grid", 1, "F4"), "1.800");
    driver.Press("SBNowy");
    EXPECT_EQ(window.Ms[u"Typ1"].Integer(), 1);
    EXPECT_EQ((*window.Grid)[u"F2"].title, "Odl.zred.");

    driver.Choose("Typ1", kDifference);
    FillHeader(driver, "N1=1 N2=2");
    driver.FillRow("Grid", -1, {{"F1", "0"}});
    EXPECT_EQ((*window.Grid)[u"F3"].title + driver.Cell("Grid", 1, "F3"), "dH");
    window.Ms.First();  // the task in sight counts, not the one stored last
    driver.Press("SBNowy");
    EXPECT_EQ(window.Ms[u"Typ1"].Integer(), 1);
}

TEST_F(Tachim, RowCommands) {
    Station();
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "390"}, {"F2", "10"}, {"F4", "1"}});
    driver.FillRow("Grid", 1, {{"Nr", "11"}, {"F1", "20"}, {"F2", "10"}, {"F4", "1"}});
    driver.Find<platform::DataGrid>("Grid").GoToCell(0, 0);
    driver.Press("Obliczktodpunktu1");
    driver.Find<platform::DataGrid>("Grid").GoToCell(1, 0);
    driver.Press("Obliczktdopunktu1");
    EXPECT_EQ(driver.Told(), QStringList("Kąt między kierunkami 10 i 11 wynosi 30.0000"));
    driver.ReplyInput("Podaj nową wysokość lustra wszystkich punktów", "1,3");
    driver.Press("Wyscelu1");
    EXPECT_EQ(Stored("10").substr(Stored("10").size() - 5), "100.2");
    QApplication::clipboard()->setText(";100;20;100;2;");
    driver.Press("Wklejdanetachimetryczne1");
    EXPECT_EQ(Stored("11"), "1000 1020 99.5");

    AddPoints({{"11", 1000.05, 1019.9, 0}});
    driver.Press("Danekontrolne1");
    EXPECT_EQ(driver.Cell("Grid", 1, "Dx"), "-0.05");
    EXPECT_EQ(driver.Cell("Grid", 1, "Dl"), "0.10");

    // A row that can't be compared yet shows no errors, but its point gets them.
    driver.FillRow("Grid", -1, {{"Nr", ""}, {"F1", "0"}, {"F2", "10"}});
    EXPECT_EQ(driver.Cell("Grid", 2, "mp"), "");
    driver.FillRow("Grid", 2, {{"Nr", "12"}});
    EXPECT_EQ(driver.Cell("Grid", 2, "mp"), "0.02");
    EXPECT_EQ(session.Points().GetPktField(u"12", u"mp"), "0.02");
}

// It was typed once, and accepted in the rows behind.
TEST_F(Tachim, WhoCorrectsATargetHeightHearsOfTheRowsThatHaveTakenItOver) {
    const struct {
        int row;
        const char *told, *givenToAll = "";
    } cases[] = {{1, "wysokość celu 1.500 m. Jeżeli i tam jest błędna, popraw ją (3): 11 12 13"},
                 {2, ""},
                 {5, ""},
                 // The first row gets its own again, the next one another.
                 {0, "wysokość celu 1.300 m. Jeżeli i tam jest błędna, popraw ją (4): 11 12 13 14", "1.3"},
                 {2, "wysokość celu 1.300 m. Jeżeli i tam jest błędna, popraw ją (3): 12 13 14", "1.3"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.row);
        Station();
        driver.FillRow("Grid", -1, {{"Nr", "9"}, {"F1", "0"}, {"F2", "10"}, {"F4", "1.8"}});
        driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "0"}, {"F2", "10"}, {"F4", "1.5"}});
        for (int more = 0; more < 3; ++more) driver.FillRow("Grid", -1, {{"F1", "0"}, {"F2", "10"}});
        driver.FillRow("Grid", -1, {{"F1", "0"}, {"F2", "10"}, {"F4", "2"}});
        if (*c.givenToAll) {
            driver.ReplyInput("Podaj nową wysokość lustra", c.givenToAll);
            driver.Press("Wyscelu1");
        }
        session.Mesg().Lines.clear();
        for (const int row : {c.row, std::min(c.row + 1, 5)}) driver.FillRow("Grid", row, {{"F4", "1.8"}});
        const QStringList told = session.Mesg().Lines.filter("wysokość celu");
        EXPECT_LT(told.size(), 2) << "who goes on there has heard it";
        EXPECT_TRUE(*c.told ? told.join(u' ').contains(c.told) : told.isEmpty()) << told.join(u' ').toStdString();
        driver.Close();
    }
}

TEST_F(Tachim, ANewTargetHeightIsCheckedOnce) {
    Station();
    for (const char* nr : {"10", "11"})
        driver.FillRow("Grid", -1, {{"Nr", nr}, {"F1", "0"}, {"F2", "10"}, {"F4", "1"}});
    const struct {
        const char *typed, *told, *stored;
    } cases[] = {{"", "nie jest liczbą", "1010 1000 100.5"},
                 {"1,5 m", "nie jest liczbą", "1010 1000 100.5"},
                 {"4", "Uwaga! Wysokość celu większa od 3 m", "1010 1000 97.5"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.typed);
        driver.ReplyInput("Podaj nową wysokość lustra", c.typed);
        driver.Press("Wyscelu1");
        EXPECT_EQ(driver.Told().filter(c.told).size(), 1);
        EXPECT_EQ(Stored("10"), c.stored);
        EXPECT_EQ(Stored("11"), c.stored);
    }
    session.Setup().kolizja = kKeepOld;
    for (const QString nr : {"10", "11"}) session.Points().SetPktField(nr, u"H", "98.123");  // levelled since
    driver.ReplyInput("Podaj nową wysokość lustra", "2");
    driver.Press("Wyscelu1");
    EXPECT_EQ(driver.Told().filter("Zadanie nie zmieniło punktów").size(), 1);
}

TEST_F(Tachim, AVerticalAngleCountedFromTheOtherZeroIsTold) {
    for (const bool fromHorizon : {false, true}) {
        SCOPED_TRACE(fromHorizon);
        session.Setup().m0v = fromHorizon;
        Station();
        for (const char* vertical : {"98.89", "1.11", "-1.11", "398.89"}) {
            driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "0"}, {"F2", "10"}, {"F3", vertical}, {"F4", "1.5"}});
            const bool isTold = driver.Told().contains("Uwaga! Celowa prawie pionowa, sprawdź kąt V");
            EXPECT_EQ(isTold, (*vertical == '9') == fromHorizon) << vertical;
        }
        driver.Close();
    }
}

TEST_F(Tachim, APointThatIsToStayIsNamedOnce) {
    session.Setup().kolizja = kKeepOld;
    AddPoints({{"10", 1010.02, 1000}});
    Station();
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "0"}, {"F2", "10"}, {"F4", "1.5"}});
    EXPECT_EQ(driver.Told(), QStringList("Zadanie nie zmieniło punktów, które mają w bazie inne wartości: 10 (X, Y)"));
}

TEST_F(Tachim, ARowThatCannotBeComputedStoresNothing) {
    Station();
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "0"}, {"F2", "10"}, {"F4", "1.5"}});
    driver.FillRow("Grid", 0, {{"F2", ""}, {"Nr", "20"}});
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Cell("Grid", 0, "X"), "1010.00");
    EXPECT_TRUE(session.Mesg().Lines.contains("Punkt 20: brakuje odczytu, w wierszu pozostały dawne współrzędne"));
    EXPECT_EQ(Stored("20"), "");
    driver.FillRow("Grid", 0, {{"F2", "0"}});
    EXPECT_EQ(driver.Told(), QStringList("Uwaga! Podejrzana wartość odległości"));
    EXPECT_EQ(Stored("20"), "");
}

// The report would take it for a check that somebody has made.
TEST_F(Tachim, ADistanceThatNobodyMeasuredIsShownAndNotStored) {
    TaskWindow& window = Open("TFTachim");
    const auto shown = [&] { return driver.Find<QLineEdit>("F4").placeholderText(); };
    FillHeader(driver, "N1=1 N2=2 F2=0");
    EXPECT_EQ(shown(), "100.00");
    EXPECT_TRUE(window.Ms[u"F4"].IsNull());
    FillHeader(driver, "F4=100.02 N2=3 N2=2");
    EXPECT_EQ(driver.Text("F4"), "100.02");
    driver.Press("SBNowy");
    EXPECT_EQ(shown(), "");
}

// J. Mahun, Solution: Trig Leveling, problem 1 (jerrymahun.com, open access), its feet taken as metres.
TEST_F(Tachim, PublishedSlopesGiveTheirDistancesAndHeights) {
    session.Setup().jk = int(AngleUnit::Dms);
    session.Setup().m0v = 1;
    AddPoints({{"Q", 1000, 1000, 745.39}});
    Station("N1=Q F1=5.41 N2=2 F2=0");
    const struct {
        const char *nr, *direction, *vertical, *slope;
        double level, H, degrees;
    } sights[] = {{"101", "0", "4.2410", "145.25", 144.82, 756.31, 0},
                  {"102", "39.5615", "-6.0025", "89.32", 88.83, 735.81, 39.9375},
                  {"103", "79.0545", "-2.5830", "118.95", 118.79, 738.99, 79.095833}};
    for (const auto& s : sights) {
        driver.FillRow("Grid", -1,
                       {{"Nr", s.nr}, {"F1", s.direction}, {"F2", s.slope}, {"F3", s.vertical}, {"F4", "5.64"}});
        Punkt p;
        ASSERT_TRUE(session.Points().FindPkt(QString(s.nr), p));
        EXPECT_NEAR(std::hypot(p.X - 1000, p.Y - 1000), s.level, 0.005) << s.nr;
        EXPECT_NEAR(p.H, s.H, 0.005) << s.nr;
        EXPECT_NEAR(qRadiansToDegrees(std::atan2(p.Y - 1000, p.X - 1000)), s.degrees, 1e-6) << s.nr;
    }
    EXPECT_EQ(driver.Told(), QStringList("Uwaga! Wysokość celu większa od 3 m"));
}

// The examples of the library github.com/GeoSpark/groma, tests/test_calculation.py. It prints orientations to the
// second.
TEST_F(Tachim, PublishedStationsAreOrientedAndGiveTheirPoints) {
    session.Setup().jk = int(AngleUnit::Dms);
    AddPoints({{"401", 156.25, -3516.22}, {"402", 460.18, -3986.35}, {"403", 510.54, -4019.28}});
    TaskWindow& window = Station("N1=401 N2=402 F2=101.3723");
    const auto secondsOver201d15m = [&] {
        return (std::fmod(qRadiansToDegrees(*window.Ms[u"Ori"].Number()) + 360, 360) - 201.25) * 3600;
    };
    EXPECT_NEAR(secondsOver201d15m(), 32, 1);
    FillHeader(driver, "N3=403 F3=103.5337");
    EXPECT_NEAR(secondsOver201d15m(), 38, 1);
    driver.Close();

    // There three references give 99°10'05"; here one due north does.
    AddPoints({{"101", 12569.75, 13456.25}, {"N", 13000, 13456.25}});
    Station("N1=101 N2=N F2=260.4955");
    driver.Choose("Typ1", kLevel);
    const struct {
        const char *nr, *direction, *distance;
        double X, Y;
    } sights[] = {{"9", "145.1016", "206.17", 12480.4691, 13270.4141},
                  {"10", "201.3047", "219.38", 12681.6903, 13267.5785}};
    for (const auto& s : sights) {
        driver.FillRow("Grid", -1, {{"Nr", s.nr}, {"F1", s.direction}, {"F2", s.distance}});
        Punkt p;
        ASSERT_TRUE(session.Points().FindPkt(QString(s.nr), p));
        EXPECT_LT(std::hypot(p.X - s.X, p.Y - s.Y), 0.001) << s.nr;
    }
}

TEST_F(Tachim, ReportAndSketchShowTheTask) {
    Station("N1=1 F1=1.5 N2=2 F2=0 F4=100.02 N3=4 F3=200.01");
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "100"}, {"F2", "10"}, {"F3", "100"}, {"F4", "1.5"}});
    driver.Press("SBDH1");
    QWidget& task = driver.Window();
    QWidget& sights = *QApplication::activeWindow();
    driver.Use(sights);
    EXPECT_EQ(driver.Text("VLabel"), "kąt V");
    FillHeader(driver, "X4=96 H4=1.5 Y4=100");
    driver.Use(task);
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().filter("dH=").size(), 1) << "nobody knows the other target's height";
    driver.Use(sights);
    FillHeader(driver, "Nr1=1.5");
    driver.Press("&Zamknij");
    driver.Use(task);
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().join('\n').toStdString(), R"(
Obliczenie współrzędnych punktów pomierzonych metodą tachimetryczną (St. 1)

Stanowisko:	    1  	X=1000.00 	Y=1000.00 	H=100.000
Nawiązanie:	    2  	X=1100.00 	Y=1000.00 D=100.02 Odchyłka md=-0.02 dH=-1.293
Kierunek nawiązania     0.0000
Nawiązanie:	    4  	X= 900.00 	Y=1000.00 dH=-5.000
Kierunek nawiązania   200.0100
Odchyłka nawiązania    -0.0100
Wysokość instrumentu Hi = 1.500
Do wyznaczenia błędów mp przyjęto ma=0.0020g md=0.020m + 0.020m/km
Do wyznaczenia błędów mh przyjęto mV=0.002g mHi=0.005m mHc=0.005m

|Nr|Kier.Hz|Odl.skoś.|Kąt V|Hcelu|X|Y|H|mp|mh|
|10|100.0000|10.00|100.0000|1.500|1000.00|1010.00|100.000|0.02|0.007|

)");
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.join('\n').toStdString(), R"(Line 1000 1000 1100 1000
Line 1000 1000 900 1000
Pkt 1000 1000 100 1 1
Pkt 1100 1000 0 1 2
Pkt 900 1000 0 1 4
dotted
Pkt 1000.001 1010 100 0 10
Line 1000 1000 1000.001 1010 10.00
OpisKierunku 1000 1000 1000.001 1010 100.0000g
solid)");
}
