#include "APPS/Fieldor/areas/windows/tests/TwoPlots.h"

using namespace fieldor;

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
