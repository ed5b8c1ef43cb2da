#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointlist/windows/DlgListPkt.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Driver, platform::Prompts;

namespace {

struct PorownXY : TaskFixture {
    PorownXY() {
        session.Setup().kolizja = 0;
        AddPoints({{"1", 100, 200, 10, "KB"}, {"2", 300, 300, 20}, {"11", 100.03, 200.04, 10.5}, {"12", 300.2, 300}});
    }
    TaskWindow& OpenWith(std::initializer_list<std::pair<const char*, const char*>> pairs) {
        TaskWindow& window = Open("TFPorownXY");
        for (const auto& [left, right] : pairs) driver.FillRow("Grid", -1, {{"Nr", left}, {"Nr1", right}});
        return window;
    }
    std::int64_t MeasureCorner() {  // 5, from the line AB. Returns its task
        AddPoints({{"A", 500, 500}, {"B", 600, 500}});
        platform::Table& offsets = Open("TFDomiar").Ms;
        FillHeader(driver, "N1=A N2=B");
        driver.FillRow("Grid", -1, {{"Nr", "5"}, {"F1", "50"}, {"F2", "10"}});
        const std::int64_t line = offsets.Id();
        driver.Close();
        return line;
    }
    std::string Cells(int row, std::initializer_list<const char*> columns) {
        QStringList cells;
        for (const char* column : columns) cells << driver.Cell("Grid", row, column);
        return cells.join(u' ').toStdString();
    }
    void ChooseFromList(const QStringList& numbers) {
        driver.OnDialog("TDlgListPkt", [this, numbers](Driver& d) {
            session.The<TDlgListPkt>().MakeSelected(numbers);
            d.Press("OK");
        });
    }
    QStringList Shown() {
        driver.Wait();
        QStringList titles;
        for (const auto& column : driver.Find<platform::DataGrid>("Grid").Columns())
            if (column.visible) titles << column.title;
        return titles;
    }
};

}  // namespace

TEST_F(PorownXY, PairsAreComparedAndMarked) {
    TaskWindow& window = OpenWith({{"1", "11"}, {"2", "12"}, {"2", ""}});
    EXPECT_EQ(Cells(0, {"Dx", "Dy", "Dh", "Dp", "Kod1"}), "0.03 0.04 0.500 0.05 KB");
    EXPECT_EQ(Cells(1, {"Dx", "Dh", "Dp"}), "0.20  0.20");
    EXPECT_EQ(Cells(2, {"X", "Dx", "Dp"}), "300.00  ");
    EXPECT_EQ(Cells(0, {"Znacznik"}), "");
    driver.ReplyInput("Podaj tolerancję", "0,05");
    driver.Press("Podświetlaj odchyłki większe niż...");
    EXPECT_EQ(Cells(0, {"Znacznik"}) + Cells(1, {"Znacznik"}) + Cells(2, {"Znacznik"}), "XX");
    driver.ReplyInput("Podaj tolerancję", "0.06");
    driver.Press("Podświetlaj odchyłki większe niż...");
    EXPECT_EQ(Cells(0, {"Znacznik"}) + "|" + Cells(1, {"Znacznik"}), "|X");
    driver.Choose("TYP1", "H");
    EXPECT_EQ(Cells(0, {"Znacznik"}) + "|" + Cells(1, {"Znacznik"}), "X|");

    driver.ReplyInput("Wprowadź numer punktu", "12");
    driver.Press("FindSB");
    EXPECT_EQ(window.Dt.Row(), 1);
    driver.ReplyInput("Wprowadź numer punktu", "13");
    driver.Press("FindSB");
    EXPECT_EQ(driver.Told(), QStringList("Nie znaleziono"));
}

TEST_F(PorownXY, ColumnsFollowWhatIsCompared) {
    Open("TFPorownXY");
    EXPECT_EQ(Shown().join(' '), "Nr 1 X 1 Y 1 H1 RZG1 Nr 2 X 2 Y 2 H2 RZG2 dx dy dh dl");
    driver.Choose("TYP1", "XY");
    EXPECT_EQ(Shown().join(' '), "Nr 1 X 1 Y 1 RZG1 Nr 2 X 2 Y 2 RZG2 dx dy dl");
    driver.Check("TYP2");
    EXPECT_EQ(Shown().join(' '), "Nr 1 X 1 Y 1 RZG1 Nr 2 X 2 Y 2 RZG2 D");
    driver.Check("TYP2", false);
    driver.Choose("TYP1", "H");
    driver.Check("TYP3");
    EXPECT_EQ(Shown().join(' '), "Nr 1 H1 SPD1 ISD1 STB1 Nr 2 H2 SPD2 ISD2 STB2 dh");
    driver.Press("Pokaż atrybuty G5");
    driver.Press("Pokaż atrybuty G5");
    driver.Check("TYP3", false);
    driver.Press("Pokaż kod");
    driver.Press("&Pokaż XYH średnie");
    EXPECT_EQ(Shown().join(' '), "Nr 1 H1 RZG1 Kod1 Nr 2 H2 RZG2 Kod2 dh Nr śr. X średnie Y średnie H średnie");
}

TEST_F(PorownXY, BothSidesComeFromLists) {
    TaskWindow& window = Open("TFPorownXY");
    ChooseFromList({"1", "2"});
    driver.Reply("Wczytać też punkty na prawą stronę porównania?", Prompts::Answer::Yes);
    ChooseFromList({"11", "12", "1"});
    driver.Press("SBMas1");
    ASSERT_EQ(window.Dt.Count(), 3);
    EXPECT_EQ(Cells(0, {"Nr", "Nr1", "Dp"}), "1 11 0.05");
    EXPECT_EQ(Cells(1, {"Nr", "Nr1", "Dp"}), "2 12 0.20");
    EXPECT_EQ(Cells(2, {"Nr", "Nr1", "F1", "Dp"}), " 1 100.00 ");
}

// Their coordinates and attributes are those of that job, also once the sides are exchanged.
TEST_F(PorownXY, ASideComesFromAnotherJob) {
    const QDir jobs(fDir.path());
    jobs.mkdir("sasiad");
    CreateJobTables(jobs.filePath("sasiad"));
    Job(jobs.filePath("sasiad"))
        .Database()
        .Execute(
            "insert into POINTS (NrNum, Nr, X, Y, ZRD, BPP, STB, RZG) values (1, '1', 100.5, 200, 0, 2, 3, 4), "
            "(77, '77', 5, 6, 1, 2, 3, 4)");
    session.Database().Execute("update POINTS set Code = 'GRA' where Nr = '1'");
    TaskWindow& window = OpenWith({{"1", ""}});
    QDir::setCurrent(jobs.path());
    const auto back = qScopeGuard([] { QDir::setCurrent("/"); });
    driver.OnDialog("TDlgObiekty", [](Driver& d) {
        d.Choose("Lista", "sasiad");
        d.Press("OKBtn");
    });
    driver.OnDialog("TDlgListPkt", [](Driver& d) {
        d.Press(">>");
        d.Press("OK");
    });
    driver.Press("Z innego obiektu - na prawą stronę");
    ASSERT_EQ(driver.Rows("Grid"), 2);
    EXPECT_EQ(Cells(0, {"Nr", "Nr1", "Dx", "ZRD2", "BPP2", "STB2", "RZG2", "RZG1"}), "1 1 0.50 0 2 3 4 0");
    EXPECT_EQ(Cells(0, {"Kod1", "Kod2"}), "GRA ");
    EXPECT_EQ(Cells(1, {"Nr", "Nr1", "F1", "ZRD2"}), " 77 5.00 1");
    driver.Press("Zamień Nr1 <-> Nr2");
    EXPECT_EQ(Cells(0, {"X", "Dx", "RZG1", "RZG2"}), "100.50 -0.50 4 0");
    EXPECT_EQ(Cells(1, {"Nr", "X", "Nr1"}), "77 5.00 ");
    const std::int64_t id = window.Ms.Id();
    driver.Close();
    EXPECT_TRUE(RunInBatch("PXY", id, "SBCalc"));
    Open("PXY", id);
    EXPECT_EQ(Cells(0, {"X", "Dx", "RZG1"}), "100.50 -0.50 4") << "a batch leaves it";
    driver.Close();
    session.Database().Execute("update POINTS set X = 100.2 where Nr = '1'");
    EXPECT_EQ(driver.Told(), QStringList());
    driver.Reply("Współrzędne punktu 1 zmieniły się, odświeżyć ?", Prompts::Answer::Yes);
    Open("PXY", id);
    EXPECT_EQ(Cells(0, {"X", "Dx", "RZG1"}), "100.50 -0.30 4");
    EXPECT_EQ(driver.Told(),
              QStringList("Te punkty porównano z punktami innego obiektu, wczytanymi przed zmianą. Jeżeli "
                          "poprawiono także tamte, wczytaj je ponownie (1): 1"));
    driver.Press("SBCalc");  // takes the open job's points, where it has them
    EXPECT_EQ(Cells(0, {"X", "Dx", "RZG1"}), "100.20 0.00 0");
    EXPECT_EQ(Cells(1, {"X", "RZG1"}), "5.00 0");
    EXPECT_EQ(driver.Told(),
              QStringList("W miejsce punktów z innego obiektu wczytano punkty bieżącego obiektu (1): 1"));
}

TEST_F(PorownXY, PointsThatAreCorrectedInAnotherJobAreToBeTakenAgain) {
    const QDir jobs(fDir.path());
    jobs.mkdir("stary");
    CreateJobTables(jobs.filePath("stary"));
    const auto inOther = [&](const char* sql) { Job(jobs.filePath("stary")).Database().Execute(sql); };
    inOther("insert into POINTS (NrNum, Nr, X, Y) values (101, '101', 100.5, 200), (102, '102', 5, 6)");
    OpenWith({{"1", ""}});
    QDir::setCurrent(jobs.path());
    const auto back = qScopeGuard([] { QDir::setCurrent("/"); });
    const auto take = [&](const QString& which = "101 102", const char* onSide = "ZinnegoSB") {
        driver.OnDialog("TDlgObiekty", [](Driver& d) {
            d.Choose("Lista", "stary");
            d.Press("OKBtn");
        });
        driver.OnDialog("TDlgListPkt", [&](Driver& d) {
            driver.ReplyInput("Podaj przedział", which);
            d.Press("RangeBtn");
            d.Press("OK");
        });
        driver.Press(onSide);
    };
    take();
    const QStringList told(
        "Punkty wczytane z innego obiektu leżą w nim teraz gdzie indziej. Wczytaj je ponownie (1): 101");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList());
    inOther("update POINTS set X = 100.1 where Nr = '101'");
    for (const char* command : {"SBCalc", "SBPrint"}) {
        driver.Press(command);
        EXPECT_EQ(driver.Told(), told) << command;
    }
    take();
    driver.Press("SBPrint");
    EXPECT_EQ(driver.Told(), QStringList());
    EXPECT_EQ(Cells(0, {"Nr1", "Dx"}), "101 0.10");

    inOther("update POINTS set X = 7 where Nr = '102'");
    take("102");
    EXPECT_EQ(Cells(0, {"Nr1"}) + ' ' + Cells(1, {"Nr1", "F1"}), "101 102 7.00");
    driver.Press("Zamień Nr1 <-> Nr2");
    inOther("update POINTS set X = 8 where Nr = '102'");
    take("102", "ZinnegoL");
    EXPECT_EQ(Cells(0, {"Nr"}) + ' ' + Cells(1, {"Nr", "X"}), "101 102 8.00");
    driver.Close();

    // One that was forgotten there leaves the others beside their neighbours, until all are taken.
    inOther("insert into POINTS (NrNum, Nr, X, Y) values (1, '1', 0, 0), (2, '2', 0, 0), (11, '11', 0, 0)");
    OpenWith({{"1", ""}, {"2", ""}, {"11", ""}});
    take("2 11");
    EXPECT_EQ(driver.Told(), QStringList("Te punkty stoją po lewej i po prawej stronie w różnych wierszach, więc "
                                         "porównano je z innymi. Wczytaj po obu stronach te same punkty (2): 2 11"));
    take("1 11");
    EXPECT_EQ(driver.Told(), QStringList());
    EXPECT_EQ(Cells(0, {"Nr1"}) + ' ' + Cells(1, {"Nr1"}) + ' ' + Cells(2, {"Nr1"}), "1 2 11");
    driver.Close();

    // The rest is taken later, with the last one once more.
    OpenWith({{"1", ""}, {"2", ""}, {"3", ""}});
    take("11 101");
    take("101 102");
    EXPECT_EQ(Cells(0, {"Nr1"}) + ' ' + Cells(1, {"Nr1"}) + ' ' + Cells(2, {"Nr1"}), "11 101 102");
}

TEST_F(PorownXY, TypedCoordinatesStayAndArePrinted) {
    TaskWindow& window = OpenWith({{"1", "1"}, {"2", "12"}});
    driver.FillRow("Grid", 0, {{"F1", "100.50"}});
    driver.Press("SBCalc");
    EXPECT_EQ(Cells(0, {"F1", "Dx"}), "100.50 0.50");
    session.Database().Execute("update POINTS set X = 300.70 where Nr = '12'");
    driver.Reply("odświeżyć", Prompts::Answer::Yes);
    driver.Press("SBPrint");
    const QString report = ReportText().join('\n');
    EXPECT_TRUE(report.contains("100.50") && report.contains("300.70")) << report.toStdString();
    const std::int64_t id = window.Ms.Id();
    driver.Press("Zamień Nr1 <-> Nr2");
    driver.Close();
    EXPECT_TRUE(RunInBatch("PXY", id, "SBCalc"));
    Open("PXY", id);
    EXPECT_EQ(Cells(0, {"X"}) + ' ' + Cells(1, {"X"}), "100.50 300.70");
}

TEST_F(PorownXY, AStoredComparisonFollowsItsPoints) {
    const std::int64_t id = OpenWith({{"1", "11"}, {"2", "12"}}).Ms.Id();
    driver.Close();
    Open("PXY", id);  // asks nothing
    driver.Close();
    AddPoints({{"11", 100.03, 200.04, 11.5}});
    driver.Reply("Współrzędne punktu 11 zmieniły się, odświeżyć ?", Prompts::Answer::Yes);
    Open("PXY", id);
    EXPECT_EQ(Cells(0, {"Dh"}), "1.500");
    session.Database().Execute("delete from POINTS where Nr = '12'");
    driver.ReplyFiles("Zapisz jako", QStringList(fDir.filePath("para.txt")));
    for (const char* command : {"SBCalc", "SBPrint", "SBSzkic", "&Zapisz do pliku (transf.)"}) {
        driver.Press(command);
        EXPECT_EQ(driver.Told(), QStringList("Tych punktów nie ma już w bazie, a porównanie ma ich dawne współrzędne "
                                             "(1): 12"))
            << command;
    }
}

TEST_F(PorownXY, TheNearestPointIsFound) {
    AddPoints({{"0", 100.3, 200.4}, {"10", 100, 200.5}});
    TaskWindow& window = OpenWith({{"1", ""}, {"12", ""}});
    const struct {
        const char *radius, *single, *all;
    } cases[] = {{"0.05", "", "11"}, {"0,06", "11", "11"}, {"0.51", "11", "11"}};
    for (const auto& c : cases) {
        const auto clear = [&] {
            window.Dt.First();
            window.Dt[u"Nr1"].Clear();
            window.Dt.Post();
        };
        clear();
        driver.ReplyInput("Podaj promień poszukiwań", c.radius);
        driver.Press("Znajdż punkt bliski");
        EXPECT_EQ(Cells(0, {"Nr1"}), c.single) << c.radius;
        clear();
        driver.ReplyInput("Podaj promień", c.radius);
        driver.Press("Wypełnij prawą stronę (punkty bliskie)");
        EXPECT_EQ(Cells(0, {"Nr1"}), c.all) << c.radius;
    }
    EXPECT_EQ(Cells(1, {"Nr1"}), "2");
}

TEST_F(PorownXY, MeansAreStoredWithTheHeightsThatAreCompared) {
    TaskWindow& window = OpenWith({{"1", "11"}, {"2", ""}});
    driver.Press("&Pokaż XYH średnie");
    driver.FillRow("Grid", 0, {{"NR2", "100,gr"}});
    EXPECT_EQ(Stored("100"), "100.015 200.02 10.25");
    Punkt mean;
    ASSERT_TRUE(session.Points().FindPkt(u"100", mean));
    EXPECT_EQ(mean.kod, "gr");
    EXPECT_EQ(Cells(0, {"NR2"}), "100,gr");
    driver.Choose("TYP1", "XY");
    window.Dt.First();
    driver.Press("Zapisz uśredniony punkt");
    EXPECT_EQ(Stored("1"), "100.015 200.02 10");  // its height isn't compared, and stays
    driver.Press("SBCalc");
    EXPECT_EQ(Cells(0, {"X", "Dx"}), "100.00 0.03") << "the points that were compared, not their mean";
    window.Dt.Last();
    driver.Press("Zapisz uśredniony punkt");
    EXPECT_EQ(driver.Told(), QStringList("Za mało danych"));
    EXPECT_EQ(Stored("2"), "300 300 20");
}

TEST_F(PorownXY, WhoAveragesAPointWithItsOwnMeanGetsThatMean) {
    OpenWith({{"1", "11"}});
    session.Setup().kolizja = 3;
    session.Points().Questions.Collision = [](const Punkt&, const Punkt& now) {
        return CollisionAnswer{now, false, true};
    };
    driver.Press("Zapisz uśredniony punkt");
    EXPECT_EQ(Stored("1"), "100.015 200.02 10.25");
}

TEST_F(PorownXY, AMeanIsStoredAgainOnceItsPointWasCorrected) {
    OpenWith({{"1", "11"}});
    for (const int rule : {0, 2}) {
        SCOPED_TRACE(rule);
        session.Setup().kolizja = 0;
        AddPoints({{"1", 100, 200, 10}});
        driver.Press("SBCalc");
        driver.Press("Zapisz uśredniony punkt");
        EXPECT_EQ(Stored("1"), "100.015 200.02 10.25");
        AddPoints({{"1", 100.05, 200, 10}});
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("1"), "100.05 200 10");
        session.Setup().kolizja = rule;
        driver.Press("Zapisz uśredniony punkt");
        EXPECT_EQ(Stored("1"), "100.04 200.02 10.25");
    }
}

TEST_F(PorownXY, AMeanThatIsAveragedWithItsPointIsNotCompared) {
    AddPoints({{"13", 100.06, 200, 10.2}});
    session.Setup().kolizja = 2;
    TaskWindow& window = OpenWith({{"1", "11"}, {"1", "13"}});
    const std::int64_t id = window.Ms.Id();
    for (const auto& [row, mean] : {std::pair{0, "100.015 200.02 10.25"}, {1, "100.03 200 10.1"}}) {
        window.Dt.GoToRow(row);
        driver.Press("Zapisz uśredniony punkt");
        EXPECT_EQ(Stored("1"), mean);
    }
    driver.Close();
    Open("PXY", id);  // asks nothing
    driver.Press("SBCalc");
    EXPECT_EQ(Cells(0, {"X", "Dx", "Dh"}), "100.00 0.03 0.500");
    EXPECT_EQ(Cells(1, {"X", "Dx", "Dh"}), "100.00 0.06 0.200");
    EXPECT_EQ(Stored("1"), "100.03 200 10.1");
}

// As long as the row compares the points of this job that it was made of.
TEST_F(PorownXY, AMeanThatTheUserHasStoredFollowsItsPoints) {
    const std::int64_t id = OpenWith({{"1", "11"}}).Ms.Id();
    driver.Press("Zapisz uśredniony punkt");
    driver.Close();
    const struct {
        const char* compared;
        Punkt moved;
        const char* mean;
    } cases[] = {{"11", {"11", 100.05, 200.04, 10.5}, "100.025 200.02 10.25"},
                 {"12", {"12", 100.09, 200.04, 10.5}, "100.025 200.02 10.25"}};
    for (const auto& [compared, moved, mean] : cases) {
        Open("PXY", id);
        driver.FillRow("Grid", 0, {{"Nr1", compared}});
        driver.Close();
        AddPoints({moved});
        EXPECT_TRUE(RunInBatch("PXY", id, "SBCalc"));
        EXPECT_EQ(Stored("1"), mean) << compared;
    }
    platform::Table& row = Open("PXY", id).Dt;
    AddPoints({{"1", 100.3, 200, 10}});
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("1"), "100.3 200 10") << "somebody has corrected it, and only compares";
    EXPECT_EQ(driver.Told(), QStringList());
    row.Edit();
    row[u"F4"].Set(0.0);  // from another job
    row[u"F1"].Set(100.5);
    row.Post();
    driver.Press("Zapisz uśredniony punkt");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("1"), "100.4 200.02 10.25");
}

// A stone was found near the place that its field sketch gives. Then the old measuring line is corrected by 20 cm.
TEST_F(PorownXY, AMeanInThePlaceOfItsPointFollowsTheTaskThatGivesThatPoint) {
    AddPoints({{"5P", 550, 510.04, 100}});
    const std::int64_t line = MeasureCorner();
    const std::int64_t comparison = OpenWith({{"5", "5P"}}).Ms.Id();
    driver.Press("&Pokaż XYH średnie");
    driver.FillRow("Grid", 0, {{"NR2", "5"}});
    driver.Close();
    EXPECT_EQ(Stored("5"), "550 510.02 100");
    AddPoints({{"A", 500, 500.2}, {"B", 600, 500.2}});
    EXPECT_TRUE(RunInBatch("DOM", line, "SBCalc"));
    EXPECT_TRUE(RunInBatch("PXY", comparison, "SBCalc"));
    EXPECT_EQ(Stored("5"), "550 510.12 100");
}

TEST_F(PorownXY, AMeanIsNamedOverWhichItsPointWasComputedAgain) {
    AddPoints({{"5P", 550, 510.04}});
    const std::int64_t line = MeasureCorner();
    const std::int64_t comparison = OpenWith({{"5", "5P"}}).Ms.Id();
    driver.Press("Zapisz uśredniony punkt");
    driver.Close();
    Open("DOM", line);
    driver.FillRow("Grid", 0, {{"F2", "10.2"}});
    driver.Close();
    EXPECT_EQ(Stored("5"), "550 510.2 0");
    driver.Told();
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(RunInBatch("PXY", comparison, "SBCalc"));
        EXPECT_EQ(driver.Told(), QStringList("Zadanie nie zmieniło punktów, które mają w bazie inne wartości: 5"));
    }
    Open("PXY", comparison);
    driver.Press("Zapisz uśredniony punkt");
    EXPECT_EQ(Stored("5"), "550 510.12 0");
}

TEST_F(PorownXY, FollowsAPointThatALaterTaskMeasuresAnew) {
    AddPoints({{"A", 500, 500}, {"B", 600, 500}, {"5P", 550, 510.04}});
    const auto measure = [&](const char* offset) {
        Open("TFDomiar");
        FillHeader(driver, "N1=A N2=B");
        driver.FillRow("Grid", -1, {{"Nr", "5"}, {"F1", "50"}, {"F2", offset}});
        driver.Close();
    };
    measure("10");
    const std::int64_t id = OpenWith({{"5", "5P"}}).Ms.Id();
    driver.Close();
    measure("10.1");
    driver.Reply("Współrzędne punktu 5 zmieniły się, odświeżyć ?", Prompts::Answer::Yes);
    Open("PXY", id);
    EXPECT_EQ(Cells(0, {"Y"}), "510.10");
}

// The first one was wrong, and is deleted.
TEST_F(PorownXY, FollowsAPointThatANewTransformationGives) {
    AddPoints({{"s", 550, 510}, {"5P", 550, 510.04}});
    const auto transform = [&](const char* shift) {
        platform::Table& task = Open("TFTransfo").Ms;
        FillHeader(driver, QString("X1=0 Y1=0 X2=0 F1=0 F2=1 Y2=") + shift);
        driver.FillRow("Grid", -1, {{"Nr", "s"}, {"Nr1", "5"}});
        const std::int64_t id = task.Id();
        driver.Close();
        return id;
    };
    const std::int64_t wrong = transform("0"), id = OpenWith({{"5", "5P"}}).Ms.Id();
    driver.Press("Zapisz uśredniony punkt");
    driver.Close();
    DeleteTask(session.Database(), wrong);
    transform("0.1");
    EXPECT_TRUE(RunInBatch("PXY", id, "SBCalc"));
    Open("PXY", id);
    EXPECT_EQ(Cells(0, {"Y"}), "510.10");
}

// It has replaced the corner, or was averaged with it. Its report holds also after either was corrected.
TEST_F(PorownXY, AFoundStoneThatHasGotTheNumberOfItsCornerIsComparedWithTheCorner) {
    AddPoints({{"A", 500, 500}, {"B", 600, 500}});
    const auto measure = [&](const QString& nr, const char* offset) {
        platform::Table& task = Open("TFDomiar").Ms;
        FillHeader(driver, "N1=A N2=B");
        driver.FillRow("Grid", -1, {{"Nr", nr}, {"F1", "50"}, {"F2", offset}});
        const std::int64_t id = task.Id();
        driver.Close();
        return id;
    };
    const auto correct = [&](std::int64_t task, const char* column, const QString& value) {
        Open("DOM", task);
        driver.FillRow("Grid", 0, {{column, value}});
        driver.Close();
    };
    const struct {
        const char *corner, *stored;
        int rule;
        bool isKnown = false;  // not computed
    } cases[] = {{"5", "550 510.04 0", 0}, {"6", "550 510.02 0", 2}, {"7", "550 510.02 0", 2, true}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.corner);
        const QString corner = c.corner, stone = corner + 'P';
        if (c.isKnown) AddPoints({{corner, 550, 510}});
        const std::int64_t line = c.isKnown ? 0 : measure(corner, "10"), stones = measure(stone, "10.04");
        TaskWindow& comparison = Open("TFPorownXY");
        driver.FillRow("Grid", -1, {{"Nr", corner}, {"Nr1", stone}});
        const std::int64_t id = comparison.Ms.Id();
        driver.Close();
        session.Setup().kolizja = c.rule;
        correct(stones, "Nr", corner);
        ASSERT_EQ(Stored(corner), c.stored);
        for (const char* offset : {"10.04", "10.05"}) {
            correct(stones, "F2", offset);
            Open("PXY", id);  // asks nothing
            driver.Press("SBCalc");
            EXPECT_EQ(Cells(0, {"Y", "F2", "Dp"}), "510.00 510.04 0.04") << offset;
            driver.Close();
        }
        if (c.isKnown) continue;
        correct(line, "F2", "10.01");
        driver.Reply("Współrzędne punktu " + corner + " zmieniły się, odświeżyć ?", Prompts::Answer::Yes);
        Open("PXY", id);
        EXPECT_EQ(Cells(0, {"Y", "F2", "Dp"}), "510.01 510.04 0.03");
        driver.Close();
        session.Setup().kolizja = 0;
    }
}

TEST_F(PorownXY, AFurtherRowComparesThePointAndNotItsMean) {
    OpenWith({});
    driver.Press("&Pokaż XYH średnie");
    for (const char* other : {"11", "12"}) driver.FillRow("Grid", -1, {{"Nr", "1"}, {"Nr1", other}, {"NR2", "1"}});
    EXPECT_EQ(Cells(0, {"X", "H"}) + ' ' + Cells(1, {"X", "H"}), "100.00 10.000 100.00 10.000");
}

TEST_F(PorownXY, NumbersAreMadeForTheRightSide) {
    OpenWith({{"1", ""}, {"2", "12"}});
    driver.OnDialog("TDlgOpcjeTrafo", [](Driver& d) {
        d.Choose("OpcjeNr", "Dodaj przedrostek:");
        d.Fill("Przedrostek", "1");
        d.Press("OK");
    });
    driver.Press("SBMakeNr");
    EXPECT_EQ(Cells(0, {"Nr1", "Dp"}) + ' ' + Cells(1, {"Nr1"}), "11 0.05 12");
}

TEST_F(PorownXY, PairsBecomeFitPoints) {
    OpenWith({{"1", "11"}, {"2", "12"}, {"2", ""}});
    session.Database().Execute("update POINTS set X = 100.01 where Nr = '1'");  // not computed since
    const QString path = fDir.filePath("punkty.txt");
    driver.ReplyFiles("Zapisz jako", QStringList(path));
    driver.Reply("odświeżyć", Prompts::Answer::Yes);
    driver.Press("&Zapisz do pliku (transf.)");
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const QByteArray text = file.readAll();
    EXPECT_TRUE(
        text.startsWith("[Calibration]\r\nType=0\r\nIlePKT=3\r\nNRP1=1\r\nNRW1=11\r\nPktXP1=100.01\r\n"
                        "PktYP1=200.00\r\nPktXW1=100.03\r\nPktYW1=200.04\r\nakt1=1\r\n"));
    EXPECT_TRUE(text.endsWith("PktXW3=\r\nPktYW3=\r\nakt3=1\r\n")) << text.toStdString();
    Open("TFTrafoPar");
    driver.ReplyFiles("Otwórz", QStringList(path));
    driver.Press("Odczyt z pliku");
    EXPECT_EQ(Cells(0, {"Nr", "Nr1", "F1"}), "1 11 100.03");
    EXPECT_EQ(Cells(2, {"Nr", "X", "F1"}), "2 300.00 ");
}

TEST_F(PorownXY, ReportAndSketchShowFrontages) {
    OpenWith({{"1", "11"}});
    driver.Choose("TYP1", "XY");
    driver.Check("TYP2");
    driver.Wait();
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().join('\n').toStdString(), R"(
Porównanie współrzędnych

|Nr 1|X 1|Y 1|RZG1|Nr 2|X 2|Y 2|RZG2|D|
|1|100.00|200.00|0|11|100.03|200.04|0|0.05|

)");
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.join('\n').toStdString(), R"(Pkt 100 200 0 1 1
Pkt 100.03 200.04 0 0 11
Line 100 200 100.03 200.04 0.05)");
}
