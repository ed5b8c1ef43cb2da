#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Prompts;

namespace {

// The instrument stands at 100, 100; its zero points north.
struct FreeStations : TaskFixture {
    FreeStations() {
        session.Setup().kolizja = kOverwrite;
        AddPoints({{"1", 200, 100, 50}, {"2", 100, 200, 51}, {"3", 40, 20}, {"4", 100, 0, 52}});
    }
    void Add(std::initializer_list<platform::Driver::Cells> rows) {
        for (const auto& row : rows) driver.FillRow("Grid", -1, row);
    }
};

}  // namespace

TEST_F(FreeStations, ThePositionIsFoundFromWhateverWasRead) {
    const char kIntersection[] =
        "Czy wyliczyć współrzedne z wcięcia liniowego (mogą być nieprawidłowe)? (100.00,100.00) ?";
    const char kEntered[] = "Użyć współrzędnych wprowadzonych (105.00,95.00) ?";
    const struct {
        const char* name;
        std::initializer_list<platform::Driver::Cells> rows;
        std::initializer_list<std::pair<const char*, Prompts::Answer>> questions;
        const char *stored, *error;
    } cases[] = {
        {"all",
         {{{"Nr", "1"}, {"F1", "0"}, {"F2", "100"}}, {{"Nr", "2"}, {"F1", "100"}, {"F2", "100"}}},
         {},
         "100 100 0",
         ""},
        {"directions",
         {{{"Nr", "1"}, {"F1", "0"}}, {{"Nr", "2"}, {"F1", "100"}}, {{"Nr", "3"}, {"F1", "259.0334"}}},
         {},
         "100 100 0",
         ""},
        {"distances",
         {{{"Nr", "1"}, {"F2", "100"}}, {{"Nr", "2"}, {"F2", "100"}}},
         {{kIntersection, Prompts::Answer::Yes}},
         "100 100 0",
         ""},
        {"distances, and the user knows better",
         {{{"Nr", "1"}, {"F2", "100"}}, {{"Nr", "2"}, {"F2", "100"}}},
         {{kIntersection, Prompts::Answer::No}, {kEntered, Prompts::Answer::Yes}},
         "100 100 0",
         ""},
        {"two directions",
         {{{"Nr", "1"}, {"F1", "0"}}, {{"Nr", "2"}, {"F1", "100"}}},
         {{kEntered, Prompts::Answer::Yes}},
         "",
         "Za mało danych"},
        {"two directions, declined",
         {{{"Nr", "1"}, {"F1", "0"}}, {{"Nr", "2"}, {"F1", "100"}}},
         {{kEntered, Prompts::Answer::No}},
         "",
         ""},
        {"one point", {{{"Nr", "1"}, {"F1", "0"}, {"F2", "100"}}}, {}, "", "Za mało danych"},
    };
    int nr = 100;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Open("TFFreest");
        const QString number = QString::number(++nr);
        FillHeader(driver, "X1=105 Y1=95 N1=" + number);
        Add(c.rows);
        for (const auto& [question, answer] : c.questions) driver.Reply(QString::fromUtf8(question), answer);
        driver.Press("SBCalc");
        EXPECT_EQ(Stored(number), c.stored);
        EXPECT_EQ(driver.Told().join(u'|').toStdString(), c.error);
        if (*c.stored) driver.Press("SBPrint");  // goes by the answers
        EXPECT_EQ(driver.Told(), QStringList());
        driver.Close();
    }
}

TEST_F(FreeStations, AWrongKnownPointIsTold) {
    const std::pair<double, QStringList> cases[] = {
        {100.05, {}},
        {100.45, {"Pomiar nawiązań różni się od ich współrzędnych o 0.15 m"}},
        {1100, {"Nawiązania nie pasują do siebie. Sprawdź ich numery, współrzędne i pomiar"}}};
    for (const auto& [Y, told] : cases) {
        AddPoints({{"5", 0, Y}});  // it is 0, 100
        Open("TFFreest");
        FillHeader(driver, "N1=101");
        Add({{{"Nr", "1"}, {"F1", "0"}, {"F2", "100"}},
             {{"Nr", "2"}, {"F1", "100"}, {"F2", "100"}},
             {{"Nr", "4"}, {"F1", "300"}, {"F2", "100"}},
             {{"Nr", "5"}, {"F1", "200"}, {"F2", "100"}}});
        driver.Press("SBCalc");
        EXPECT_EQ(driver.Told(), told);
        driver.Close();
    }
}

TEST_F(FreeStations, ExcludedRowsAreGreyAndTakeNoPart) {
    TaskWindow& window = Open("TFFreest");
    FillHeader(driver, "N1=100");
    Add({{{"Nr", "1"}, {"F1", "0"}, {"F2", "100"}},
         {{"Nr", "2"}, {"F1", "100"}, {"F2", "100"}},
         {{"Nr", "4"}, {"F1", "0"}, {"F2", "50"}}});
    EXPECT_EQ(driver.Cell("Grid", 2, "F3"), "0.0020");
    for (const int row : {2, 3}) {  // the last one is new, and nobody has typed it
        window.Grid->GoToCell(row, 0);
        driver.Press("SpeedButton2");
    }
    EXPECT_EQ(window.Dt.Count(), 3);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("100"), "100 100 0");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().join('\n').toStdString(), R"(
Obliczenie punktu pomierzonego metodą stanowiska swobodnego (100)

Nr punktu:   100   X:     100.00  Y:     100.00
Błąd punktu po wyrównaniu: mp= 0.00 (m0=0.00)
Dopuszczalny błąd punktu: 0.10 m

|Nr|X|Y|Kierunek|Odległość|Bł.kąta|Bł.od|
|1|200.00|100.00|0.0000|100.00|0.0020|0.02|
|2|100.00|200.00|100.0000|100.00|0.0020|0.02|

)");
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.size(), 1 + 3 * 3);
    driver.Close();
    EXPECT_TRUE(RunInBatch("FST", 1, "SBCalc"));
    AddPoints({{"4", 101, 0, 52}});
    Open("FST", 1);  // nobody is asked about it
}

TEST_F(FreeStations, TheHeightComesFromKnownHeights) {
    const platform::Driver::Cells first{{"Nr", "1"}, {"F1", "0"}, {"F2", "100"}, {"F5", "100"}, {"F6", "1.5"}},
        second{{"Nr", "2"}, {"F1", "100"}, {"F2", "100"}, {"F5", "300"}, {"F6", "2.52"}},
        without{{"Nr", "3"}, {"F1", "259.0334"}, {"F2", "100"}, {"F5", "90"}, {"F6", "1"}},
        noSignal{{"Nr", "2"}, {"F1", "100"}, {"F2", "100"}, {"F5", "90"}, {"F6", "0"}};
    const QString kApart = "Wysokości stanowiska obliczone z nawiązań różnią się o 2.020 m";
    const struct {
        const char* name;
        const char* header;
        std::vector<platform::Driver::Cells> rows;
        const char *stored, *mh;
        QStringList told = {};
    } cases[] = {
        {"two heights, one in face two", "F3=1.5", {first, second}, "100 100 51.01", "1.428", {kApart}},
        {"one height", "F3=1.5", {first, without}, "100 100 50", "0.000"},
        {"target height 0", "F3=1.5", {first, noSignal}, "100 100 50", "0.000"},
        {"no instrument height", "", {first, second}, "100 100 52.51", "1.428", {kApart}},
        {"no known height", "F3=1.5", {without, noSignal}, "", "", {"Za mało danych"}},
    };
    int nr = 100;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Open("TFFreest3d");
        const QString number = QString::number(++nr);
        FillHeader(driver, QString::fromLatin1(c.header) + " N1=" + number);
        for (const auto& row : c.rows) driver.FillRow("Grid", -1, row);
        driver.Press("SBCalc");
        EXPECT_EQ(Stored(number), c.stored);
        EXPECT_EQ(driver.Text("F2").toStdString(), c.mh);
        EXPECT_EQ(driver.Told(), c.told);
        driver.Close();
    }
}

TEST_F(FreeStations, HeightDifferencesAreTakenAsTheyAre) {
    TaskWindow& window = Open("TFFreest3d");
    FillHeader(driver, "N1=100 F3=1.5");
    driver.Choose("Typ1", "Przewyższenie");
    EXPECT_EQ((*window.Grid)[u"F5"].title, "dH");
    Add({{{"Nr", "1"}, {"F1", "0"}, {"F2", "100"}, {"F5", "10"}, {"F6", "1.5"}},
         {{"Nr", "2"}, {"F1", "100"}, {"F2", "100"}, {"F5", "11"}, {"F6", "1.5"}}});
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("100"), "100 100 40");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().mid(3, 3), QStringList({"Nr punktu:   100   X:     100.00  Y:     100.00  H:     40.000",
                                                   "Wysokość instrumentu Hi = 1.500",
                                                   "Błąd punktu po wyrównaniu: mp =  0.00 mh = 0.000 (m0 = 0.00)"}));
    session.Setup().Refrakcja = true;
    session.Setup().KRefrakcji = 0;
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Współczynnik refrakcji musi być większy od 0"));
}
