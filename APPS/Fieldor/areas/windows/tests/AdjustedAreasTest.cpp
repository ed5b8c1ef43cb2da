/*
 * Drives the plot window through its fields and buttons to pin down how plot areas are adjusted to
 * the area of their complex. A test lays plots over the fixture's points, puts the total in F1 and
 * presses SBWyr to spread the difference, SBCalc to compute or SBPrint to report. The database
 * outlives a closed window, so a test can note a record's id, move corners by SQL, let a batch
 * compute and reopen the record to see what was kept. Answers to prompts are laid ready before the
 * button that asks. One rule stands behind the numbers: spreading starts from computed or given
 * areas, not from an earlier adjustment.
 */
#include "APPS/Fieldor/areas/windows/tests/TwoPlots.h"

using namespace fieldor;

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
    // Moving corner 3 from Y 10 to 12 turns the square of 100 into a trapezium: (10 + 12) / 2 * 10
    // = 110. Plot 8 has no boundary to compute from and keeps 103. The sum is now 213, and nothing
    // is squeezed back to the 203 in F1.
    session.Database().Execute("update POINTS set Y = 12 where Nr = '3'");
    EXPECT_TRUE(RunInBatch("PLP", id, "SBCalc"));
    Open("PLP", id);
    EXPECT_EQ(Areas(), "110 103");
}

TEST_F(Pole, LandUsesAddUpToTheirPlotAfterItIsAdjustedAnew) {
    session.Setup().BazaDzialek = true;
    const auto adjustPlot = [&](double area) {
        SavePlotRecord(session, {.nr = "7", .obwodnica = "1 2 5 6 3 4", .pole = area, .given = true});
    };
    TaskWindow& window = Open("TFPole");
    // Nr1 ties the window to plot 7, so the batch below can take the new total from that plot's
    // record: F1 becomes 205 without being typed.
    driver.Fill("Nr1", "7");
    driver.Fill("F1", "203");
    adjustPlot(203);
    AddPlot("R", "1,-4");
    AddPlot("Ps", "2 5 6 3");
    driver.Reply("rozrzucić?", Prompts::Answer::Yes);
    driver.Press("SBWyr");
    // Both uses compute to 100, so 203 means 101.5 apiece; in whole m² the first takes the odd
    // one. Likewise 205 gives 103 and 102.
    EXPECT_EQ(Areas(), "102 101");
    const std::int64_t uses = window.Ms.Id();
    driver.Close();
    adjustPlot(205);
    EXPECT_TRUE(RunInBatch("PLP", uses, "SBCalc"));
    Open("PLP", uses);
    EXPECT_EQ(driver.Text("F1") + " = " + Areas(), "205 = 103 102");
}

TEST_F(Pole, WhoHasChosenNoSystemHearsOnceThatAreasLackItsCorrection) {
    constexpr double kX = 5'800'000, kY = 7'500'000;
    AddPoints({{"a", kX, kY}, {"b", kX, kY + 100}, {"c", kX + 100, kY + 100}, {"d", kX + 100, kY}});
    AddPoints({{"e", kX, kY + 40}, {"f", kX - 40, kY + 40}, {"g", kX - 40, kY}});  // 0.2 m² don't show
    Open("TFPole");
    AddPlot("8", "a e f g");
    driver.Press("SBPrint");
    EXPECT_EQ(driver.Told(), QStringList());
    // Plot 8 is 40 m by 40 m. Scaled from its 1600 m² to the 10000 m² of plot 7, a correction of
    // 0.2 becomes about 1.25, which shows in whole m².
    AddPlot("7", "a b c d");
    for (const char* button : {"SBCalc", "SBPrint"}) driver.Press(button);
    EXPECT_EQ(driver.Told(), QStringList("Pola działek nie mają poprawki na układ 2000. Wybierz go w polu \"Układ\" i "
                                         "użyj \"Oblicz\""));
}

TEST_F(Pole, AdjustedAreasStayAsTheUserSawThem) {
    session.Setup().BazaDzialek = true;
    SavePlotRecord(session, {.nr = "7", .obwodnica = "1 2 3 4", .pole = 103, .given = true});
    const std::int64_t complex = [&] {
        TaskWindow& window = Open("TFPole");
        driver.FillRow("Grid", -1, {{"Name", "7"}});
        AddPlot("8", "2 5 6 3");
        // The plots start from 103 + 100 = 203, so 210 makes them 103 * 210 / 203 = 106.55 and
        // 103.45, rounded to 107 and 103.
        Adjust("210");
        return window.Ms.Id();
    }();
    // Checks the areas before and after a batch run and leaves the record open for the next step.
    // The report row must show the computed 100 beside the adjusted 107.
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
    // The triangle is half the square, 50. The sum is now 260 against 210 in F1, so printing asks
    // for a new adjustment but changes no area.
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
    // The deviation is 100 - 96 = 4, not 103 - 96 = 7. No leaves the former 103 in place, Yes
    // replaces it by 96.
    for (const auto& [answer, area] : {std::pair(Prompts::Answer::No, "103"), {Prompts::Answer::Yes, "96"}}) {
        driver.Reply("Odchyłka pola powierzchni dp=4\r\n", answer);
        driver.Press("SBWyr");
        EXPECT_EQ(driver.Cell("Grid", 0, "Area"), area);
    }
    // The computed area meets this total, so no answer is laid ready, yet the press must still
    // replace 96 by 100.
    driver.Fill("F1", "100");
    driver.Press("SBWyr");
    EXPECT_EQ(driver.Cell("Grid", 0, "Area"), "100");

    Adjust("103");
    // The last row is plot 9, begun above without corners; it becomes plot 8 with a typed area.
    window.Dt.Last();
    window.Dt[u"Name"].Set(QStringLiteral("8"));
    window.Dt[u"Area"].Set(100);  // of another survey
    window.Dt.Post();
    // The typed 100 has to survive the first adjustment: 198 is spread over 100 + 100, not over
    // the 110s of the round before, and the report says 200 computed both times.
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
    // If the line is absent, value(0) yields an empty string and the check fails without reading
    // past the end. The section is the last two words, the count and the plot number.
    EXPECT_EQ(ReportText().filter("Działki z polem podanym").value(0).section(u' ', -2), "(1): 8");
    EXPECT_TRUE(ReportText().contains("Pole powierzchni: obliczone ; wyrównane 99 (po zaokrągleniu 99)"));
    // Computing drops the adjustment: plot 7 returns to what its points give and plot 8 to its
    // typed 100, although F1 still says 198.
    driver.Press("SBCalc");
    EXPECT_EQ(Areas(), "100 100");
}

TEST_F(Pole, AnAdjustmentNamesPlotsWithoutAnArea) {
    Open("TFPole");
    driver.Fill("F1", "103");
    AddPlot("7", "");
    // Shares are in proportion to area, and a sum of 0 offers none. Once plot 8 brings 100, the
    // adjustment can go on and names plot 7 as left out.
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
    // The grid shows 110 + 100 = 210, but the computed sum is 200, hence dp = 200 - 210 = -10 and
    // 105 for each plot.
    driver.Fill("F1", "210");  // to which the plots add up already
    driver.Reply("Odchyłka pola powierzchni dp=-10\r\n", Prompts::Answer::Yes);
    driver.Press("SBWyr");
    EXPECT_EQ(Areas(), "105 105");
    // The areas are already spread as they should be, so a second press must neither ask nor warn.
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
            // A plot of the register brings its boundary and its given 120 along with its number;
            // a computed one needs its corners typed into the row.
            if (!isGiven) driver.FillRow("Grid", 1, {{"Str", "2 5 6 3"}});
            driver.Fill("F1", "330");
            return window.Ms.Id();
        }();
        // Over 100 + 100, 330 gives 165 each; over 100 + 120 it gives 150 and 180. Starting from
        // the adjusted 110 + 100 would give 173 and 157. Coming back to 330 after 440 must repeat
        // the first result.
        for (const char* total : {"330", "440", "330"}) {
            driver.Close();
            EXPECT_TRUE(RunInBatch("PLP", complex, "SBCalc"));
            Open("PLP", complex);
            Adjust(total);
            // QByteArray compares the text; two char pointers would compare addresses.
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
    // The plot now computes to 101, so the batch has to spread the total anew.
    session.Database().Execute("update POINTS set X = 10.1 where Nr in ('3', '4')");
    EXPECT_TRUE(RunInBatch("PLP", complex, "SBCalc"));
    // Times ten, the tenth shows in a whole number: 1034. A total rounded to 103 would give 1030.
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
    // The points are not reset between rounds, so the second correction comes on top of the first.
    // Both expected pairs add up to 203 again, though nobody presses SBWyr.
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
    // The first press replaces 101 by 100 and the second finds nothing to replace, hence one
    // message. Plot 8 is not named, as its adjusted area equals the computed one.
    for (int times = 0; times < 2; ++times) driver.Press("SBCalc");
    EXPECT_EQ(Areas(), "100 100");
    EXPECT_EQ(session.Mesg().Lines.filter("Pola wyrównane zastąpiono obliczonymi").size(), 1);
    EXPECT_TRUE(session.Mesg().Lines.last().endsWith("Działki (1): 7"))
        << session.Mesg().Lines.join('\n').toStdString();
    // The other list has set the shared plot record to 100; adjusting in the first window must
    // write 101 back to it.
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
    // No total was typed into this list. It must fetch the new areas from the base, neither
    // keeping 115 nor computing 100.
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
    // Entered again by number, plot 7 counts with the 103 from the base: dp = 103 + 100 - 200 = 3.
    // From its points it would be 0, and nothing would be asked.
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
    // The corners have not moved, so the batch has no reason to replace the given 103.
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
    // The user's press replaces 103 by 100 and says so. In the second round the same press must
    // stay silent, which shows that the batch in between did not bring 103 back.
    for (const char* by : {"user", "batch"}) {
        session.Mesg().Lines.clear();
        driver.Press("SBCalc");
        EXPECT_DOUBLE_EQ(FindPlotByNumber(session, "7")->pole, 100) << by;
        // The comparison serves as the expected count: 1 for the user, 0 for the batch.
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
        // Changes made in this scope are undone at its end, so each call finds the 103 again. The
        // message lines are not part of the database and are cleared by hand.
        const platform::Command takenBack(session.Database(), platform::Command::Whole);
        session.Mesg().Lines.clear();
        EXPECT_TRUE(RunInBatch("PL1", Count("select ID from MASTER where Type = 'PL1'"), "SBCalc"));
        EXPECT_DOUBLE_EQ(FindPlotByNumber(session, "7")->pole, area);
        EXPECT_EQ(session.Mesg().Lines.filter("a miała podane (103)").size(), area == 200);
    };
    // With X at 20 the plot is 20 by 10. The 103 belonged to the old corners, so here even a batch
    // replaces it, and reports that.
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
    // The total 96 differs from the 103 the plot was adjusted to, so the batch asks for a new
    // adjustment instead of spreading it unasked.
    session.Database().Execute("update MASTER set F1 = 96 where Type = 'PLP'");  // which waits for the user
    computeComplex();
    EXPECT_EQ(driver.Told().filter("wyrównaj je ponownie").size(), 1);
    // Even with the complex gone, the moved corners must win over the 103 left in the plot record.
    session.Database().Execute("delete from MASTER where Type = 'PLP'");
    expectArea(200);
}
