#include "APPS/Fieldor/areas/windows/tests/TwoPlots.h"

using namespace fieldor;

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

TEST_F(Pole, PlotsWithLongNumbersAreNeverTakenForEachOther) {
    session.Setup().BazaDzialek = true;
    Open("TFPole");
    AddPlot("141201_1.0001.1234/12", "1,-4");
    EXPECT_EQ(driver.Told().filter("za długi dla bazy działek").size(), 1);
    driver.FillRow("Grid", -1, {{"Name", "141201_1.0001.1234/13"}});
    EXPECT_EQ(driver.Cell("Grid", 1, "Str") + driver.Cell("Grid", 1, "Area"), "");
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
