#include "APPS/Fieldor/areas/Plots.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "PLATFORM/testing/ScriptedProgress.h"
#include "PLATFORM/text/TextFile.h"

using namespace fieldor;
using platform::Prompts;

namespace {

// A block of 20 by 10 m and its two halves, west (1 2 3 4) and east (2 5 6 3).
struct Pole : TaskFixture {
    Pole() { AddPoints({{"1", 0, 0}, {"2", 0, 10}, {"3", 10, 10}, {"4", 10, 0}, {"5", 0, 20}, {"6", 10, 20}}); }
    void AddPlot(const QString& name, const QString& boundary) {
        driver.FillRow("Grid", -1, {{"Name", name}, {"Str", boundary}});
    }
    void Adjust(const char* total) {
        driver.Fill("F1", total);
        driver.Reply("rozrzucić?", Prompts::Answer::Yes);
        driver.Press("SBWyr");
    }
    // Of the first row.
    static QWidget& OpenPlot(TaskWindow& pole) {
        pole.Dt.GoToRow(0);
        pole.Grid->OnDblClick();
        for (QWidget* w : QApplication::allWidgets())
            if (w->objectName() == "Fpole1" && w->isVisible()) return *w;
        throw std::runtime_error("no window of the plot");
    }
    QString Areas() {
        QStringList areas;
        for (int row = 0; row < driver.Rows("Grid"); ++row) areas << driver.Cell("Grid", row, "Area");
        return areas.join(' ').trimmed();  // without the row that waits for the next plot
    }
};

}  // namespace

TEST_F(Pole, AnAreaBelongsToItsBoundary) {
    Open("TFPole");
    AddPlot("7", "1 2 3 4");
    for (const auto& [boundary, area] : {std::pair{"1 2", ""}, {"1 2 3", "50"}, {"", ""}}) {
        driver.FillRow("Grid", 0, {{"Str", boundary}});
        EXPECT_EQ(Areas(), area) << boundary;
    }
}

// Older versions ended it at the second comma.
TEST_F(Pole, AStoredAreaThatGrowsByPointsBehindAGapIsNamed) {
    Open("TFPole");
    AddPlot("7", "1,2,3,,4");
    EXPECT_EQ(Areas(), "100");
    session.Database().Execute("update AREA set Area = 50, AreaCalc = 50");
    driver.Close();
    TaskWindow& window = Open("TFPole");
    window.Ms.First();
    for (int times = 0; times < 2; ++times) driver.Press("SBCalc");
    EXPECT_EQ(Areas(), "100");
    EXPECT_EQ(driver.Told(),
              QStringList("Pole działki 7 było inne (50): teraz liczą się też punkty za pustym miejscem w obwodnicy"));
}

TEST_F(Pole, PlotsMakeUpTheirComplex) {
    TaskWindow& window = Open("TFPole");
    AddPlot("7", "1,-4");
    AddPlot("8", "3 6 5 2");  // the other way round
    AddPlot("all", "1 2 5 6 3 4");
    EXPECT_EQ(Areas(), "100 100 200");
    window.Dt.GoToRow(2);
    driver.Press("&Kasuj wiersz");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Text("F2"), "200");
    AddPlot("9", "1 2 3");
    EXPECT_EQ(driver.Text("F2"), "") << "of two plots, not three";
    window.Dt.GoToRow(2);
    driver.Press("&Kasuj wiersz");
    driver.Press("SBWyr");
    EXPECT_EQ(driver.Text("F2"), "200");
    EXPECT_EQ(driver.Told(), QStringList("Wyrównanie możliwe po podaniu pola kompleksu"));

    driver.Fill("F1", "203");
    driver.Reply("Odchyłka pola powierzchni dp=-3\r\nOdchyłka dopuszczalna  dpmax=1\r\nrozrzucić?",
                 Prompts::Answer::Yes);
    driver.Press("SBWyr");
    EXPECT_EQ(Areas(), "102 101");
    driver.Press("SBPrint");
    const QString report = ReportText().join('\n');
    EXPECT_TRUE(report.contains("Pole powierzchni: obliczone 100; wyrównane 102 (po zaokrągleniu 102)"));
    EXPECT_TRUE(report.contains("Odchyłka dp=-3"));
    EXPECT_TRUE(report.contains("|8|100|101|101|")) << report.toStdString();
    EXPECT_FALSE(report.contains("układ"));
    EXPECT_TRUE(report.contains("Przekroczona odchyłka"));
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls, QStringList({"Polygon 4 7", "Polygon 4 8"}));

    window.Ms.Edit();
    window.Ms[u"F3"].Set(0.05);  // 0.7 m² are allowed, and shown as 1
    driver.Fill("F1", "201");
    driver.Reply("Odchyłka pola powierzchni dp=-1\r\nOdchyłka dopuszczalna  dpmax=1\r\nrozrzucić?",
                 Prompts::Answer::Yes);
    driver.Press("SBWyr");
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().join('\n').contains("Odchyłka dp=-1"));
    EXPECT_FALSE(ReportText().join('\n').contains("Przekroczona odchyłka"));
}

TEST_F(Pole, RegisteredAreasThatMakeUpTheComplexAreNotAdjusted) {
    TaskWindow& window = Open("TFPole");
    AddPlot("7", "1,-4");
    driver.Fill("F1", "203");
    window.Dt.Append();
    window.Dt[u"Name"].Set(QStringLiteral("8"));
    window.Dt[u"Area"].Set(103);  // without a boundary, as from a file
    window.Dt.Post();
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().filter("Odchyłka"), QStringList("Odchyłka dp=0"));
    const std::int64_t id = window.Ms.Id();
    driver.Close();
    session.Database().Execute("update POINTS set Y = 12 where Nr = '3'");
    EXPECT_TRUE(RunInBatch("PLP", id, "SBCalc"));
    Open("PLP", id);
    EXPECT_EQ(Areas(), "110 103");
}

TEST_F(Pole, UnitsAndDecimalsAreThoseOfTheTask) {
    TaskWindow& window = Open("TFPole");
    driver.Check("OpcjeCB");
    driver.Choose("TYP2", "hektary");
    AddPlot("7", "1,-4");
    EXPECT_EQ(Areas(), "0.0100");
    driver.Choose("TYP2", "ary");
    EXPECT_EQ(Areas(), "1.00");
    driver.Press("SBCalc");
    EXPECT_EQ(Areas() + ' ' + driver.Text("F2"), "1.00 1.00");
    window.Dt.GoToRow(0);
    window.Dt[u"Str"].Set(QString("1 2 5 6 3 4"));  // typed, and not left
    driver.Choose("TYP2", "hektary");
    EXPECT_EQ(Areas(), "0.0200");
    window.Ms.Edit();
    window.Ms[u"F3"].Set(0.3);
    driver.Fill("F1", "0.0204");
    driver.Reply("Odchyłka pola powierzchni dp=-0.0004\r\nOdchyłka dopuszczalna  dpmax=0.0004\r\nrozrzucić?",
                 Prompts::Answer::Yes);
    driver.Press("SBWyr");
    driver.Press("SBPrint");
    EXPECT_FALSE(ReportText().join('\n').contains("Przekroczona odchyłka"));
}

TEST_F(Pole, PlotBaseIsReadAndStored) {
    session.Setup().BazaDzialek = true;
    session.Setup().jedn_pol = 2;  // another unit than that of the task
    Open("TFPole");
    driver.Check("OpcjeCB");
    driver.Choose("TYP2", "metry");
    AddPlot("7", "1,-4");
    EXPECT_DOUBLE_EQ(FindPlotByNumber(session, "7")->pole, 100);
    driver.FillRow("Grid", -1, {{"Name", "7"}});
    EXPECT_EQ(driver.Cell("Grid", 1, "Str") + " = " + driver.Cell("Grid", 1, "Area"), "1 2 3 4 = 100");

    driver.Reply("Działka 7 już jest w bazie, zamienić ?", Prompts::Answer::No);
    driver.FillRow("Grid", 1, {{"Str", "1 2 3"}});
    EXPECT_EQ(driver.Cell("Grid", 1, "Area"), "50");
    EXPECT_DOUBLE_EQ(FindPlotByNumber(session, "7")->pole, 100);

    driver.OnDialog("TDlgArea", [](platform::Driver& d) { d.Press("OK"); });
    driver.Press("SBArea");
    EXPECT_EQ(Areas(), "100 50 100");
    EXPECT_EQ(driver.Told(), QStringList("Działki leżą na sobie i liczą się podwójnie (1): 7"));

    driver.FillRow("Grid", 0, {{"Name", "7/1"}});  // the base has both numbers now
    driver.OnDialog("TDlgArea", [](platform::Driver& d) {
        d.Press("SBSelectAll");
        d.Press("OK");
    });
    driver.Press("SBArea");
    EXPECT_EQ(driver.Told(), QStringList("Działki leżą na sobie i liczą się podwójnie (2): 7/1 7"));
    driver.FillRow("Grid", 1, {{"Name", "7/1"}});  // to exchange two numbers
    EXPECT_EQ(driver.Cell("Grid", 1, "Str"), "1 2 3 4");
    EXPECT_EQ(driver.Told(), QStringList("Działka 7/1 jest już w bazie: wiersz ma teraz jej obwodnicę i pole"));
}

TEST_F(Pole, PlotsThatLieOnOthersCountTwice) {
    const struct {
        const char* boundary;
        bool isNamed;
    } cases[] = {{"4 3 2 1 4", true}, {"1 2 3", true}, {"2 5 6 3", false}};  // turned round, a half, the neighbour
    for (const auto& c : cases) {
        SavePlotRecord(session, {"7", "1 2 3 4"});
        SavePlotRecord(session, {"7/1", c.boundary});
        Open("TFPole");
        driver.OnDialog("TDlgArea", [](platform::Driver& d) {
            d.Press("SBSelectAll");
            d.Press("OK");
        });
        driver.Press("SBArea");
        const QStringList told(c.isNamed ? 1 : 0, "Działki leżą na sobie i liczą się podwójnie (2): 7 7/1");
        EXPECT_EQ(driver.Told(), told) << c.boundary;
        driver.Press("SBPrint");
        EXPECT_EQ(driver.Told(), told) << c.boundary;
        driver.Close();
        session.Database().Execute("delete from MASTER");
    }
}

TEST_F(Pole, AComplexThatIsAPlotOfTheBaseHasTheAreaThatIsShown) {
    session.Setup().BazaDzialek = true;
    SavePlotRecord(session, {"7", "1 2 5 6 3 4", 200.4});
    TaskWindow& window = Open("TFPole");
    AddPlot("7/1", "1,-4");
    AddPlot("7/2", "2 5 6 3");
    driver.Fill("Nr1", "7");
    EXPECT_EQ(driver.Text("F1"), "200");
    driver.Press("SBWyr");  // nothing is left to spread
    EXPECT_EQ(Areas(), "100 100");
    window.Ms[u"F1"].Set(200.4);  // as older versions took it
    driver.Fill("Nr1", "8");
    EXPECT_EQ(driver.Text("F1"), "");
}

TEST_F(Pole, LandUsesAddUpToTheirPlotAfterItIsAdjustedAnew) {
    session.Setup().BazaDzialek = true;
    const auto adjustPlot = [&](double area) {
        SavePlotRecord(session, {.nr = "7", .obwodnica = "1 2 5 6 3 4", .pole = area, .given = true});
    };
    TaskWindow& window = Open("TFPole");
    driver.Fill("Nr1", "7");
    driver.Fill("F1", "203");
    adjustPlot(203);
    AddPlot("R", "1,-4");
    AddPlot("Ps", "2 5 6 3");
    driver.Reply("rozrzucić?", Prompts::Answer::Yes);
    driver.Press("SBWyr");
    EXPECT_EQ(Areas(), "102 101");
    const std::int64_t uses = window.Ms.Id();
    driver.Close();
    adjustPlot(205);
    EXPECT_TRUE(RunInBatch("PLP", uses, "SBCalc"));
    Open("PLP", uses);
    EXPECT_EQ(driver.Text("F1") + " = " + Areas(), "205 = 103 102");
}

TEST_F(Pole, PlotsWithLongNumbersAreNeverTakenForEachOther) {
    session.Setup().BazaDzialek = true;
    Open("TFPole");
    AddPlot("141201_1.0001.1234/12", "1,-4");
    EXPECT_EQ(driver.Told().filter("za długi dla bazy działek").size(), 1);
    driver.FillRow("Grid", -1, {{"Name", "141201_1.0001.1234/13"}});
    EXPECT_EQ(driver.Cell("Grid", 1, "Str") + driver.Cell("Grid", 1, "Area"), "");
}

TEST_F(Pole, APlotIsEditedInItsOwnWindow) {
    TaskWindow& pole = Open("TFPole");
    AddPlot("7", "1,-4");
    driver.Use(OpenPlot(pole));
    driver.FillRow("Grid", 1, {{"Nr", "5"}});
    driver.FillRow("Grid", 2, {{"Nr", "6"}});
    driver.Press("SBCalc");
    driver.Press("Zamknij");
    driver.Use(pole);
    EXPECT_EQ(driver.Cell("Grid", 0, "Str") + " = " + driver.Cell("Grid", 0, "Area"), "1 5 6 4 = 200");

    pole.Dt.GoToRow(0);
    pole.Dt[u"Area"].Set(203);  // adjusted
    pole.Dt.Post();
    driver.Use(OpenPlot(pole));
    driver.Press("Zamknij");  // nothing was computed
    driver.Use(pole);
    EXPECT_EQ(Areas(), "203");
}

TEST_F(Pole, ALongBoundaryIsNotCut) {
    QStringList numbers;
    for (int i = 0; i < 100; ++i) {
        numbers << QString::number(1000 + i);
        AddPoints({{numbers.back(), i < 50 ? 0.0 : 10.0, double(i < 50 ? i : 99 - i)}});
    }
    TaskWindow& window = Open("TFPole");
    driver.Reply("Obwodnica nie mieści się w tabeli - czy przełaczyć w tryb formularza ?", Prompts::Answer::Yes);
    driver.Check("AutoSave");
    AddPlot("7", numbers.join(' '));
    EXPECT_EQ(Areas(), "490");
    EXPECT_EQ(Count("select count(*) from DETAIL"), 100);

    driver.Fill("F1", "492");
    driver.Reply("Odchyłka pola powierzchni dp=-2\r\nOdchyłka dopuszczalna  dpmax=1\r\nrozrzucić?",
                 Prompts::Answer::Yes);
    driver.Press("SBWyr");
    EXPECT_EQ(FindPlotByNumber(session, "7")->pole, 492) << "to which its land uses are adjusted";
    session.Database().Execute("update POINTS set X = 20 where NrNum >= 1050");
    driver.Press("SBCalc");
    EXPECT_EQ(FindPlotByNumber(session, "7")->pole, 980);

    window.Dt.GoToRow(0);
    window.Dt[u"Name"].SetDisplayText("8");
    window.Dt.Post();
    session.Database().Execute("delete from MASTER where N1 = '7'");  // as the log says
    session.Database().Execute("update POINTS set X = 10 where NrNum >= 1050");
    driver.Press("SBCalc");
    EXPECT_EQ(FindPlotByNumber(session, "8")->pole, 490);
}

TEST_F(Pole, ReportsOfBoundaryPoints) {
    session.Points().SetPktField(u"2", u"BPP", "3");
    Open("TFPole");
    AddPlot("7", "1,-4");
    AddPlot("8", "2 5 6 3");
    driver.Press("Raport działek + atrybuty G5");
    EXPECT_EQ(ReportText().filter("|2|0.00|10.00||3||").size(), 2);
    driver.Press("Raport punktów granicznych");
    EXPECT_EQ(ReportText().filter("|2|0.00|10.00||3||").size(), 1);
    AddPoints({{"Rp", 0, 0, 100}});
    AddPlot("10", "1 2 Rp");
    EXPECT_TRUE(driver.Told().value(0).contains("Rp nie ma współrzędnych"));
    driver.Press("Raport punktów granicznych");
    EXPECT_EQ(ReportText().filter("|Rp|"), QStringList("|Rp|||||||"));
    AddPlot("9", "9: *****");
    EXPECT_EQ(driver.Told(), QStringList("Brak działki 9 w bazie"));
    driver.Press("Raport punktów granicznych");
    EXPECT_EQ(driver.Told(), QStringList({"Brak działki 9 w bazie", "Działka 9: nie można odczytać obwodnicy"}));
}

TEST_F(Pole, ReportsTellWhatTheMapPlaneChanges) {
    constexpr double kX = 5'800'000, kY = 7'500'000;  // on the axis of a zone: 7.7 cm per km too short
    AddPoints({{"a", kX, kY}, {"b", kX, kY + 1000}, {"c", kX + 1000, kY + 1000}, {"d", kX + 1000, kY}});
    const struct {
        int system;
        const char* lines;
    } cases[] = {{0, ""},
                 {6, "Bez poprawki na układ: 1000000"},
                 {7, "Bez poprawki na układ: 1000000;Poprawka odwzorowawcza na układ 2000 = -154"}};
    Open("TFPole");
    AddPlot("7", "a b c d");
    AddPlot("8", "");  // has no place there
    for (const auto& c : cases) {
        session.Setup().nr_strefy = c.system;
        driver.Press("SBCalc");
        driver.Press("SBPrint");
        EXPECT_EQ(ReportText().filter("układ").join(';'), QString(c.lines));
    }
}

TEST_F(Pole, WhoHasChosenNoSystemHearsOnceThatAreasLackItsCorrection) {
    constexpr double kX = 5'800'000, kY = 7'500'000;
    AddPoints({{"a", kX, kY}, {"b", kX, kY + 100}, {"c", kX + 100, kY + 100}, {"d", kX + 100, kY}});
    AddPoints({{"e", kX, kY + 40}, {"f", kX - 40, kY + 40}, {"g", kX - 40, kY}});  // 0.2 m² don't show
    Open("TFPole");
    AddPlot("8", "a e f g");
    driver.Press("SBPrint");
    EXPECT_EQ(driver.Told(), QStringList());
    AddPlot("7", "a b c d");
    for (const char* button : {"SBCalc", "SBPrint"}) driver.Press(button);
    EXPECT_EQ(driver.Told(), QStringList("Pola działek nie mają poprawki na układ 2000. Wybierz go w polu \"Układ\" i "
                                         "użyj \"Oblicz\""));
}

// After all points were transformed, say.
TEST_F(Pole, AreasOfPlotsThatLieInAnotherSystemAreDoubted) {
    session.Setup().nr_strefy = kSystem2000;
    AddPoints({{"a", 486000, 637000}, {"b", 486000, 637100}, {"c", 486100, 637100}});
    Open("TFPole");
    AddPlot("7", "a b c");
    EXPECT_EQ(driver.Told().filter("Działki nie leżą w układzie obiektu").size(), 1);
    session.Setup().nr_strefy = kSystem1992;
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList());
}

TEST_F(Pole, APlotThatStaysInTheBaseUnderItsFormerNumberIsNamed) {
    session.Setup().BazaDzialek = true;
    Open("TFPole");
    AddPlot("7", "1,-4");
    driver.FillRow("Grid", 0, {{"Name", "8"}});
    EXPECT_EQ(session.Mesg().Lines.filter("pozostała też działka 7. Usuń ją").size(), 1);
}

TEST_F(Pole, APlotThatIsRenumberedInTheBaseHasItsNewNumberInLists) {
    session.Setup().BazaDzialek = true;
    for (int i = 0; i < 100; ++i)
        AddPoints({{QString::number(1000 + i), i < 50 ? 0.0 : 10.0, double(i < 50 ? i : 99 - i)}});
    ASSERT_TRUE(SavePlotRecord(session, {"8", "1000,-1099", 490}));  // too long for a list, which refers to it
    Open("TFPole");
    AddPlot("7", "1,-4");
    driver.FillRow("Grid", -1, {{"Name", "8"}});
    const std::int64_t list = Count("select ID from MASTER where Type = 'PLP'");
    driver.Close();
    Open("TFPole");
    driver.Check("AutoSave", false);
    AddPlot("7", "2 5 6 3");  // of another district
    driver.Close();
    for (const auto& [nr, now] : {std::pair("7", "7/1"), {"8", "8/1"}}) {
        Open("PL1", Count("select ID from MASTER where Type = 'PL1' and N1 = '" + QByteArray(nr) + "'"));
        driver.Fill("N1", now);
        driver.Close();
    }
    session.Database().Execute("update POINTS set X = 20 where Nr in ('3', '4')");
    driver.Reply("odświeżyć", Prompts::Answer::Yes);
    Open("PLP", list);
    EXPECT_EQ(driver.Cell("Grid", 0, "Name") + ' ' + driver.Cell("Grid", 1, "Name") + ": " + Areas(),
              "7/1 8/1: 200 490");
    EXPECT_EQ(Count("select count(*) from MASTER where Type = 'PL1'"), 2);
    EXPECT_EQ(Count("select count(*) from AREA where Name = '7'"), 1);
}

TEST_F(Pole, PlotsThatExchangeTheirNumbersInTheBaseDoSoInLists) {
    session.Setup().BazaDzialek = true;
    Open("TFPole");
    AddPlot("7", "1,-4");
    AddPlot("8", "2 5 6 3");
    AddPlot("9", "");
    Open("TFpole1");
    driver.Fill("N1", "9");  // a slip, before there are corners
    driver.Close();
    const auto plot = [&](const QByteArray& nr) {
        return Count("select ID from MASTER where Type = 'PL1' and N1 = '" + nr + "'");
    };
    driver.Reply("Działka 8 jest już w bazie. Pokazać ją?", Prompts::Answer::No);
    for (const auto& [id, now] : {std::pair(plot("7"), "8"), {plot("8"), "7"}, {plot("9"), "10"}}) {
        Open("PL1", id);
        driver.Fill("N1", now);
        driver.Close();
    }
    EXPECT_EQ(Count("select group_concat(Name, '') from AREA"), 879);
}

TEST_F(Pole, PlotsWithAnotherBoundaryInTheBaseAreNamed) {
    AddPoints({{"11", 50, 0}, {"12", 50, 10}, {"13", 70, 10}});
    ASSERT_TRUE(SavePlotRecord(session, {"7", "1 2 3 4"}) && SavePlotRecord(session, {"8", "1 2 5 6 4"}));
    const QString other = fDir.filePath("punkty.txt");
    ASSERT_TRUE(platform::WriteTextFile(other, "X;\n"));
    const struct {
        const char *plot, *boundary, *word;
        bool isNamed;
    } cases[] = {{"7", "2 3 4 1 2", "Działka", false},  {"7", "1 5 6 4", "Działka", true},
                 {"7", "2 5 6 3", "Działka", true},        // a half, like the one there
                 {"7", "1 5 6 4", "Użytek", false},        // many plots are named so
                 {"7", "11 12 13", "Działka", false},      // of another district
                 {"8", "1 5 6 4", "Działka", true},        // lacks a corner
                 {"8", "1 2 5 6 3 4", "Działka", false}};  // one more
    for (const auto& c : cases) {
        Open("TFPole");
        driver.Check("OpcjeCB");
        driver.Choose("Nr5", c.word);
        AddPlot(c.plot, c.boundary);
        for (const char* report : {"SBPrint", "RaportdziaekatrybutyG51", "Raportpunktwgranicznych1"}) {
            driver.Press(report);
            EXPECT_EQ(driver.Told().filter("mają w bazie inną obwodnicę").size(), c.isNamed) << c.boundary << c.word;
        }
        driver.ReplyFiles("Otwórz", QStringList(other));
        driver.Press("PorwnaniezSWDE1");
        driver.Close();
    }
}

TEST_F(Pole, WhoIsAskedToReplaceAPlotKnowsThatTheBaseHasAnother) {
    session.Setup().BazaDzialek = true;
    Open("TFPole");
    AddPlot("7", "1 2 3 4");
    driver.Reply("Działka 7 już jest w bazie", Prompts::Answer::Yes);
    ASSERT_TRUE(SavePlotRecord(session, {"7", "1 5 6 4"}));  // a new division
    session.Database().Execute("update POINTS set X = 12 where Nr = '4'");
    QStringList heard;
    driver.WhileAsked = [&] { heard = driver.Told(); };
    driver.Reply("Działka 7 już jest w bazie", Prompts::Answer::No);
    driver.Press("SBCalc");
    EXPECT_EQ(heard.filter("mają w bazie inną obwodnicę").size(), 1);
}

TEST_F(Pole, ABatchFollowsPointsThatMoved) {
    session.Setup().BazaDzialek = true;
    Open("TFPole");
    AddPlot("7", "1,-4");
    driver.Close();
    session.Database().Execute("update POINTS set X = 20 where Nr in ('3', '4')");
    EXPECT_TRUE(RunInBatch("PLP", Count("select ID from MASTER where Type = 'PLP'"), "SBCalc"));
    EXPECT_EQ(Count("select Area from AREA"), 200);
    EXPECT_DOUBLE_EQ(FindPlotByNumber(session, "7")->pole, 200);
    session.Database().Execute("update POINTS set X = 10 where Nr in ('3', '4')");
    session.Database().Execute("update MASTER set F3 = 0 where Type = 'PL1'");  // as other programs leave it
    EXPECT_TRUE(RunInBatch("PL1", Count("select ID from MASTER where Type = 'PL1'"), "SBCalc"));
    EXPECT_DOUBLE_EQ(FindPlotByNumber(session, "7")->pole, 100);
    session.Database().Execute("update MASTER set N1 = '9' where Type = 'PL1'");
    EXPECT_TRUE(RunInBatch("PLP", Count("select ID from MASTER where Type = 'PLP'"), "SBCalc"));
    EXPECT_EQ(Count("select count(*) from MASTER where Type = 'PL1'"), 1) << "no second one with the former number";
}

TEST_F(Pole, ARenamedPlotIsStoredAsItsCornersLieNow) {
    session.Setup().BazaDzialek = true;
    Open("TFPole");
    AddPlot("7", "1,-4");
    driver.Press("SBCalc");
    session.Database().Execute("update POINTS set X = 20 where Nr in ('3', '4')");
    driver.FillRow("Grid", 0, {{"Name", "8"}});
    EXPECT_EQ(Areas() + driver.Text("F2"), "200");
    EXPECT_DOUBLE_EQ(FindPlotByNumber(session, "8")->pole, 200);
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList());
    driver.FillRow("Grid", 0, {{"Name", "7"}});  // which has its area of before
    EXPECT_EQ(Areas() + driver.Text("F2"), "100");
}

// Also on another day.
TEST_F(Pole, AreasOfFormerCornersAreNotShownInSilence) {
    session.Setup().BazaDzialek = true;
    TaskWindow& window = Open("TFPole");
    AddPlot("7", "1,-4");
    AddPlot("8", "2 5 6 3");
    const std::int64_t complex = window.Ms.Id();
    driver.Close();
    const char* question = "Pola działek są inne niż z obecnych punktów i opcji (7, 8), odświeżyć ?";
    session.Database().Execute("update POINTS set Y = 16 where Nr = '3'");
    for (const auto& [answer, areas] : {std::pair(Prompts::Answer::No, "100 100"), {Prompts::Answer::Yes, "130 70"}}) {
        driver.Reply(question, answer);
        Open("PLP", complex);
        EXPECT_EQ(Areas(), areas);
        driver.Close();
    }
    Open("PLP", complex);
    EXPECT_DOUBLE_EQ(FindPlotByNumber(session, "7")->pole, 130);
    EXPECT_EQ(driver.Told(), QStringList());
}

// What was adjusted no longer belongs to the corners. It is spread anew, though the misclosure may be over its limit.
TEST_F(Pole, AReportAfterACornerHasMovedIsThatOfNewAreas) {
    session.Setup().BazaDzialek = true;
    TaskWindow& complex = Open("TFPole");
    AddPlot("7", "1,-4");
    AddPlot("8", "2 5 6 3");
    Adjust("203");
    TaskWindow& plot = Open("PL1", Count("select ID from MASTER where Type = 'PL1' and N1 = '7'"));
    session.Database().Execute("update POINTS set Y = 16 where Nr = '3'");
    for (TaskWindow* window : {&plot, &complex}) {
        driver.Use(*window);
        driver.Reply("odświeżyć", Prompts::Answer::Yes);
        driver.Press("SBPrint");
        const QStringList before = ReportText();
        driver.Press("SBCalc");
        if (window == &complex) {
            driver.Reply("rozrzucić?", Prompts::Answer::Yes);
            driver.Press("SBWyr");
        }
        driver.Press("SBPrint");
        EXPECT_EQ(before, ReportText());
        EXPECT_EQ(driver.Told().filter("Przekroczona odchyłka").size(), window == &complex);
    }
    EXPECT_TRUE(ReportText().contains("|7|130|132|132|"));
    EXPECT_EQ(ReportText().filter("UWAGA! Przekroczona odchyłka dopuszczalna").size(), 1);
}

TEST_F(Pole, WhoPrintsAmongOthersHearsOfNoWindow) {
    TaskWindow& window = Open("TFPole");
    AddPlot("7", "1,-4");
    const std::int64_t task = window.Ms.Id();
    driver.Close();
    session.Database().Execute("update POINTS set Y = 16 where Nr = '3'");
    RunStoredTask(session, "PLP", task, "SBPrint");
    EXPECT_TRUE(ReportText().join(' ').contains("130")) << ReportText().join('\n').toStdString();
    EXPECT_EQ(driver.Told(), QStringList());
}

TEST_F(Pole, AReportKeepsGivenAreasWhenACornerOfAnotherPlotHasMoved) {
    session.Setup().BazaDzialek = true;
    SavePlotRecord(session, {.nr = "7", .obwodnica = "1 2 3 4", .pole = 120, .given = true});
    SavePlotRecord(session, {.nr = "9", .obwodnica = "1 2 3", .pole = 51, .given = true, .computed = 50});
    Open("TFPole");
    for (const char* plot : {"7", "9"}) driver.FillRow("Grid", -1, {{"Name", plot}});
    AddPlot("8", "2 5 6 3");
    session.Database().Execute("update POINTS set Y = 30 where Nr = '6'");
    driver.Reply("odświeżyć", Prompts::Answer::Yes);
    driver.Press("SBPrint");
    for (const char* row : {"|7|100|120|120|", "|8|150|150|150|", "|9|50|51|51|"})
        EXPECT_TRUE(ReportText().contains(row)) << row;
}

TEST_F(Pole, AReportTellsOfNoLimitWithoutTheCorners) {
    session.Setup().BazaDzialek = true;
    SavePlotRecord(session, {.nr = "7", .obwodnica = "1 2 x", .pole = 120, .given = true});
    Open("TFPole");
    driver.FillRow("Grid", -1, {{"Name", "7"}});
    driver.Fill("F1", "121");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().filter("dchyłka"), QStringList("Odchyłka dp=-1"));
}

TEST_F(Pole, AReportOfNewPlotsNamesNoFormerResults) {
    Open("TFPole");
    AddPlot("7", "1,-4");
    driver.Press("SBPrint");
    Open("TFpole1");
    driver.Fill("N1", "8");
    for (const char* nr : {"1", "2", "3"}) driver.FillRow("Grid", -1, {{"Nr", nr}});
    driver.Press("SBPrint");
    EXPECT_EQ(driver.Told(), QStringList());
}

TEST_F(Pole, AReportNamesTheCornerThatIsGone) {
    Open("TFPole");
    AddPlot("7", "1,-4");
    session.Database().Execute("delete from POINTS where Nr = '3'");
    driver.Press("SBPrint");
    EXPECT_EQ(driver.Told(), QStringList());
    EXPECT_TRUE(ReportText().contains("Działka 7: nie można odczytać obwodnicy (Brak punktu 3)"));
}

TEST_F(Pole, AdjustedAreasStayAsTheUserSawThem) {
    session.Setup().BazaDzialek = true;
    SavePlotRecord(session, {.nr = "7", .obwodnica = "1 2 3 4", .pole = 103, .given = true});
    const std::int64_t complex = [&] {
        TaskWindow& window = Open("TFPole");
        driver.FillRow("Grid", -1, {{"Name", "7"}});
        AddPlot("8", "2 5 6 3");
        Adjust("210");
        return window.Ms.Id();
    }();
    const auto expectAreas = [&](const QString& areas) {
        EXPECT_EQ(Areas(), areas);
        driver.Press("SBPrint");
        EXPECT_EQ(ReportText().filter("|7|100|107|107|").size(), 1) << ReportText().join('\n').toStdString();
        driver.Close();
        EXPECT_TRUE(RunInBatch("PLP", complex, "SBCalc"));
        Open("PLP", complex);
        EXPECT_EQ(Areas(), areas);
    };
    expectAreas("107 103");
    AddPlot("9", "1 2 3");  // the given area is not yet that of three plots
    driver.Press("SBPrint");
    EXPECT_EQ(driver.Told().filter("wyrównaj je ponownie").size(), 1) << "once";
    expectAreas("107 103 50");
}

TEST_F(Pole, AReportNamesAreasThatWereAdjustedToAnotherOne) {
    TaskWindow& window = Open("TFPole");
    AddPlot("7", "1,-4");
    Adjust("103");
    driver.Press("SBPrint");
    EXPECT_EQ(driver.Told(), QStringList());
    driver.Fill("F1", "96");
    driver.Press("SBPrint");
    EXPECT_EQ(driver.Told().filter("Suma pól działek (103) nie jest podanym polem kompleksu (96)").size(), 1);

    // The plot has 100 m2, whatever it was adjusted to, also beside one that has only begun.
    AddPlot("9", "");
    for (const auto& [answer, area] : {std::pair(Prompts::Answer::No, "103"), {Prompts::Answer::Yes, "96"}}) {
        driver.Reply("Odchyłka pola powierzchni dp=4\r\n", answer);
        driver.Press("SBWyr");
        EXPECT_EQ(driver.Cell("Grid", 0, "Area"), area);
    }
    driver.Fill("F1", "100");
    driver.Press("SBWyr");
    EXPECT_EQ(driver.Cell("Grid", 0, "Area"), "100");

    Adjust("103");
    window.Dt.Last();
    window.Dt[u"Name"].Set(QStringLiteral("8"));
    window.Dt[u"Area"].Set(100);  // of another survey
    window.Dt.Post();
    for (const auto& [complex, areas] : {std::pair("220", "110 110"), {"198", "99 99"}}) {
        driver.Fill("F1", complex);
        driver.Reply("rozrzucić?", Prompts::Answer::Yes);
        driver.Press("SBWyr");
        EXPECT_EQ(Areas(), areas);
        driver.Press("SBPrint");
        EXPECT_EQ(ReportText().filter("Pole kompleksu"),
                  QStringList(QString("Pole kompleksu: obliczone 200; ewidencyjne %1").arg(complex)));
    }
    EXPECT_TRUE(ReportText().contains("|8||99|99|")) << "nobody has computed it";
    EXPECT_EQ(ReportText().filter("Działki z polem podanym").value(0).section(u' ', -2), "(1): 8");
    EXPECT_TRUE(ReportText().contains("Pole powierzchni: obliczone ; wyrównane 99 (po zaokrągleniu 99)"));
    driver.Press("SBCalc");
    EXPECT_EQ(Areas(), "100 100");
}

TEST_F(Pole, AnAdjustmentNamesPlotsWithoutAnArea) {
    Open("TFPole");
    driver.Fill("F1", "103");
    AddPlot("7", "");
    driver.Press("SBWyr");
    EXPECT_EQ(driver.Told().filter("Pól nie wyrównano, bo działki mają razem pole 0").size(), 1);
    AddPlot("8", "1,-4");
    driver.Reply("rozrzucić?", Prompts::Answer::Yes);
    driver.Press("SBWyr");
    EXPECT_EQ(driver.Told(), QStringList("Wyrównanie pominie działki, które nie mają jeszcze pola (1): 7"));
}

TEST_F(Pole, APlotThatWasAddedTakesPartInTheNextAdjustment) {
    Open("TFPole");
    AddPlot("7", "1,-4");
    Adjust("110");
    AddPlot("8", "2 5 6 3");
    driver.Fill("F1", "210");  // to which the plots add up already
    driver.Reply("Odchyłka pola powierzchni dp=-10\r\n", Prompts::Answer::Yes);
    driver.Press("SBWyr");
    EXPECT_EQ(Areas(), "105 105");
    driver.Press("SBWyr");
    EXPECT_EQ(driver.Told(), QStringList());
}

TEST_F(Pole, AnAdjustmentNeverStartsFromTheFormerOne) {
    session.Setup().BazaDzialek = true;
    for (const bool isGiven : {false, true}) {
        SCOPED_TRACE(isGiven ? "and a plot of the register" : "computed plots");
        const std::int64_t complex = [&] {
            TaskWindow& window = Open("TFPole");
            AddPlot("7", "1,-4");
            Adjust("110");
            if (isGiven) SavePlotRecord(session, {.nr = "9", .obwodnica = "2 5 6 3", .pole = 120, .given = true});
            driver.FillRow("Grid", -1, {{"Name", isGiven ? "9" : "8"}});
            if (!isGiven) driver.FillRow("Grid", 1, {{"Str", "2 5 6 3"}});
            driver.Fill("F1", "330");
            return window.Ms.Id();
        }();
        for (const char* total : {"330", "440", "330"}) {
            driver.Close();
            EXPECT_TRUE(RunInBatch("PLP", complex, "SBCalc"));
            Open("PLP", complex);
            Adjust(total);
            EXPECT_EQ(Areas(), QByteArray(total) == "330" ? isGiven ? "150 180" : "165 165"
                               : isGiven                  ? "200 240"
                                                          : "220 220");
        }
        driver.Close();
    }
}

TEST_F(Pole, AnAdjustmentThatIsSpreadAnewKeepsTheTotalAsItWasTyped) {
    TaskWindow& window = Open("TFPole");
    AddPlot("7", "1,-4");
    const std::int64_t complex = window.Ms.Id();
    Adjust("103.4");
    driver.Close();
    session.Database().Execute("update POINTS set X = 10.1 where Nr in ('3', '4')");
    EXPECT_TRUE(RunInBatch("PLP", complex, "SBCalc"));
    EXPECT_EQ(Count("select Area * 10 from AREA"), 1034);
}

TEST_F(Pole, ACorrectionIsSpreadAlsoAfterOneThatLeftNothingToSpread) {
    TaskWindow& window = Open("TFPole");
    AddPlot("7", "1,-4");
    AddPlot("8", "2 5 6 3");
    const std::int64_t complex = window.Ms.Id();
    Adjust("203");
    driver.Close();
    const struct {
        const char *corner, *areas;
    } corrections[] = {{"X = 10.32 where Nr = '4'", "102 101"},  // 101.6 and 101.4
                       {"Y = 10.5 where Nr in ('2', '3')", "107 96"}};
    session.Database().Execute("update POINTS set X = 10.14 where Nr = '6'");
    session.Database().Execute("update POINTS set X = 10.14 where Nr = '3'");
    for (const auto& c : corrections) {
        session.Database().Execute(QByteArray("update POINTS set ") + c.corner);
        EXPECT_TRUE(RunInBatch("PLP", complex, "SBCalc"));
        Open("PLP", complex);
        EXPECT_EQ(Areas(), c.areas) << c.corner;
        driver.Close();
    }
}

TEST_F(Pole, WhoComputesAdjustedPlotsAgainHearsThatTheyAreNoLongerAdjusted) {
    session.Setup().BazaDzialek = true;
    TaskWindow& complex = Open("TFPole");
    AddPlot("7", "1,-4");
    AddPlot("8", "2 5 6 3");
    Adjust("201");
    Open("TFPole");  // another list of the same plots
    for (const char* plot : {"7", "8"}) driver.FillRow("Grid", -1, {{"Name", plot}});
    EXPECT_EQ(Areas(), "101 100");
    for (int times = 0; times < 2; ++times) driver.Press("SBCalc");
    EXPECT_EQ(Areas(), "100 100");
    EXPECT_EQ(session.Mesg().Lines.filter("Pola wyrównane zastąpiono obliczonymi").size(), 1);
    EXPECT_TRUE(session.Mesg().Lines.last().endsWith("Działki (1): 7"))
        << session.Mesg().Lines.join('\n').toStdString();
    driver.Use(complex);
    driver.Press("SBWyr");
    EXPECT_DOUBLE_EQ(FindPlotByNumber(session, "7")->pole, 101);
}

TEST_F(Pole, AListFromTheBaseFollowsPlotsThatAreAdjustedAnew) {
    session.Setup().BazaDzialek = true;
    TaskWindow& complex = Open("TFPole");
    AddPlot("7", "1,-4");
    AddPlot("8", "2 5 6 3");
    Adjust("230");
    const std::int64_t list = [&] {
        TaskWindow& window = Open("TFPole");
        for (const char* plot : {"7", "8"}) driver.FillRow("Grid", -1, {{"Name", plot}});
        EXPECT_EQ(Areas(), "115 115");
        return window.Ms.Id();
    }();
    driver.Close();
    driver.Use(complex);
    Adjust("203");
    EXPECT_TRUE(RunInBatch("PLP", list, "SBCalc"));
    Open("PLP", list);
    EXPECT_EQ(Areas(), "102 101");
}

TEST_F(Pole, AnAdjustmentNamesPlotsWhoseAreasWereGiven) {
    session.Setup().BazaDzialek = true;
    TaskWindow& window = Open("TFPole");
    AddPlot("7", "1,-4");
    Adjust("103");
    EXPECT_EQ(driver.Told(), QStringList());
    window.Dt.GoToRow(0);
    driver.Press("&Kasuj wiersz");
    driver.FillRow("Grid", -1, {{"Name", "7"}});  // as it was adjusted
    AddPlot("8", "2 5 6 3");
    driver.Fill("F1", "200");
    driver.Reply("Odchyłka pola powierzchni dp=3\r\n", Prompts::Answer::No);
    driver.Press("SBWyr");
    EXPECT_EQ(driver.Told(), QStringList("Wyrównane będą pola podane, a nie obliczone z punktów. Działki (1): 7"));
}

TEST_F(Pole, ABatchLeavesGivenAreasInTheBase) {
    session.Setup().BazaDzialek = true;
    Open("TFPole");
    AddPlot("7", "1,-4");
    Adjust("103");
    driver.Close();
    const int plot = Count("select ID from MASTER where Type = 'PL1'");
    EXPECT_TRUE(RunInBatch("PL1", plot, "SBCalc"));
    EXPECT_DOUBLE_EQ(FindPlotByNumber(session, "7")->pole, 103);
    Open("TFPole");
    driver.FillRow("Grid", -1, {{"Name", "7"}});
    EXPECT_EQ(Areas(), "103");
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("|7|100|103|103|"));
    driver.Close();
    Open("PL1", plot);
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().filter("Powierzchnia:        103").size(), 1) << ReportText().join('\n').toStdString();
    for (const char* by : {"user", "batch"}) {
        session.Mesg().Lines.clear();
        driver.Press("SBCalc");
        EXPECT_DOUBLE_EQ(FindPlotByNumber(session, "7")->pole, 100) << by;
        EXPECT_EQ(session.Mesg().Lines.filter("a miała podane (103)").size(), by == QByteArray("user"));
        driver.Close();
        EXPECT_TRUE(RunInBatch("PL1", plot, "SBCalc"));
        Open("PL1", plot);
    }
}

TEST_F(Pole, ABatchLeavesNoAdjustedAreaToCornersThatHaveMoved) {
    session.Setup().BazaDzialek = true;
    Open("TFPole");
    AddPlot("7", "1,-4");
    Adjust("103");
    driver.Close();
    session.Database().Execute("update POINTS set X = 20 where Nr in ('3', '4')");
    const auto expectArea = [&](double area) {
        const platform::Command takenBack(session.Database(), platform::Command::Whole);
        session.Mesg().Lines.clear();
        EXPECT_TRUE(RunInBatch("PL1", Count("select ID from MASTER where Type = 'PL1'"), "SBCalc"));
        EXPECT_DOUBLE_EQ(FindPlotByNumber(session, "7")->pole, area);
        EXPECT_EQ(session.Mesg().Lines.filter("a miała podane (103)").size(), area == 200);
    };
    expectArea(200);
    const auto computeComplex = [&] {
        EXPECT_TRUE(RunInBatch("PLP", Count("select ID from MASTER where Type = 'PLP'"), "SBCalc"));
    };
    session.Database().Execute("update MASTER set F1 = null where Type = 'PLP'");  // nothing is left to adjust it to
    expectArea(200);
    {
        const platform::Command takenBack(session.Database(), platform::Command::Whole);
        computeComplex();
        EXPECT_EQ(session.Mesg().Lines.filter("Pola wyrównane zastąpiono").size(), 1);
    }
    session.Database().Execute("update MASTER set F1 = 96 where Type = 'PLP'");  // which waits for the user
    computeComplex();
    EXPECT_EQ(driver.Told().filter("wyrównaj je ponownie").size(), 1);
    session.Database().Execute("delete from MASTER where Type = 'PLP'");
    expectArea(200);
}

TEST_F(Pole, LookingAtAPlotChangesNothing) {
    TaskWindow& pole = Open("TFPole");
    driver.Check("AutoSave", false);
    AddPlot("7", "1 2 3 4");
    OpenPlot(pole).close();
    pole.Dt.GoToRow(0);
    pole.Dt[u"Str"].Set(QString("1 2 5 6 3 4"));
    pole.Dt.Post();
    OpenPlot(pole).close();
    driver.Wait();
    EXPECT_EQ(driver.Cell("Grid", 0, "Str") + ": " + Areas(), "1 2 5 6 3 4: 200");

    pole.Dt[u"Str"].Set(PlotReferenceText("7"));
    pole.Dt[u"Name"].Set(QString("7/1"));
    pole.Dt.Post();
    OpenPlot(pole).close();
    driver.Wait();
    EXPECT_EQ(driver.Cell("Grid", 0, "Name"), "7/1");

    driver.Use(OpenPlot(pole));
    driver.Fill("N1", "8");
    driver.Close();
    driver.Use(pole);
    EXPECT_EQ(driver.Cell("Grid", 0, "Name"), "8");
    EXPECT_EQ(pole.Dt[u"Str"].Text(), PlotReferenceText("8"));
    EXPECT_EQ(Areas(), "100");
}

TEST_F(Pole, AComplexKeepsItsUnitAndIsSummedForItsReport) {
    Open("TFPole");
    AddPlot("7", "1 2 3 4");
    driver.Close();
    session.Setup().jedn_pol = 2;
    session.Setup().ndigpl = 4;
    TaskWindow& pole = Open("PLP", 1);
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("Pole kompleksu obliczone: 100")) << ReportText().join('\n').toStdString();
    driver.Fill("F1", "103");
    pole.Ms[u"TYP2"].Set(1);
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("Pole kompleksu: obliczone 1.00; ewidencyjne 1.03"));
}

TEST_F(Pole, ADotClosesTheRingAndComputes) {
    TaskWindow& plot = Open("TFpole1");
    driver.Fill("N1", "7");
    for (const char* nr : {"1", "2", "3", "4"}) driver.FillRow("Grid", -1, {{"Nr", nr}});
    driver.Enter("Grid");
    plot.Dt.Append();
    plot.Dt[u"Nr"].Set(QString("."));
    driver.Key(Qt::Key_Return);
    EXPECT_EQ(driver.Text("F1"), "100");
    EXPECT_THROW(plot.Dt[u"F2"].Set(100001), platform::DataError);
}

TEST_F(Pole, AStoppedChangeOfUnitChangesNothing) {
    TaskWindow& window = Open("TFPole");
    AddPlot("7", "1,-4");
    AddPlot("8", "2 5 6 3");
    driver.Check("OpcjeCB");
    platform::ScriptedProgress progress;
    progress.StopAfter(1);
    driver.Choose("TYP2", "ary");
    EXPECT_TRUE(progress.HasStopped());
    EXPECT_EQ(window.Ms[u"TYP2"].Integer(), 0);
    EXPECT_EQ(Areas(), "100 100");
    driver.Choose("TYP2", "ary");
    EXPECT_EQ(Areas(), "1.00 1.00");
}
