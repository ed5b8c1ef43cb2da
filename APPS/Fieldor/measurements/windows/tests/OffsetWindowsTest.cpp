// Offsets measured from a line, and those to be set out.
#include <QPointer>

#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Driver;

namespace {

struct Offsets : TaskFixture {
    Offsets() {
        AddPoints({{"1", 0, 0, 100, {}, 1}, {"2", 100, 0, 110}, {"3", 30, -4, 101}, {"4", 60, 8}});
        session.Setup().kolizja = kOverwrite;
        session.Setup().nr_strefy = kNoSystem;
    }
    TaskWindow& OpenLine(const QString& window, const QString& header = {}) {
        TaskWindow& opened = Open(window);
        FillHeader(driver, "N1=1 N2=2 " + header);
        return opened;
    }
    QStringList Column(const QString& field) {
        QStringList cells;
        const int stored = driver.Find<platform::DataGrid>("Grid").Watched->Count();
        for (int row = 0; row < stored; ++row) cells << driver.Cell("Grid", row, field);
        return cells;
    }
};

}  // namespace

TEST_F(Offsets, PointsAreComputedAndStored) {
    OpenLine("TFDomiar");
    driver.FillRow("Grid", -1, {{"Nr", "10,SL"}, {"F1", "20+10"}, {"F2", "-7+2"}});
    driver.FillRow("Grid", -1, {{"F1", "50"}});
    EXPECT_EQ(Stored("10"), "30 -5 0");
    EXPECT_EQ(Stored("11"), "50 0 0");
    EXPECT_EQ(driver.Cell("Grid", 1, "Mp"), "0.03");

    driver.Fill("F1", "99.9");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Różnica długości większa od dopuszczalnej"));
    EXPECT_EQ(Stored("11"), "50.05 0 0");
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().join('\n').contains("fl=0.10   Odchyłka dopuszczalna fmax=0.08"))
        << ReportText().join('\n').toStdString();
    driver.Press("Policz czołówki");
    EXPECT_EQ(Column("F3"), QStringList({"30.44", "20.64"}));
    driver.FillRow("Grid", 1, {{"F1", "60"}});
    EXPECT_EQ(Column("F3"), QStringList({"30.44", ""}));
}

TEST_F(Offsets, ARowWhoseStoringIsBrokenOffLiesWhereItsMeasuresPutIt) {
    session.Setup().kolizja = kAsk;
    AddPoints({{"10", 30.5, 5}});
    OpenLine("TFDomiar");
    for (int key = 0; key < 2; ++key) driver.OnDialog("TDlgKolizja", [](platform::Driver& d) { d.Press("Przerwij"); });
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "30"}, {"F2", "5"}});
    EXPECT_EQ(driver.Cell("Grid", 0, "X") + ' ' + driver.Cell("Grid", 0, "Y"), "30.00 5.00");
    EXPECT_EQ(Stored("10"), "30.5 5 0");
}

TEST_F(Offsets, AnErrorStaysWithThePlaceThatItBelongsTo) {
    const auto errors = [this] { return Count("select count(*) from POINTS where Nr = '10' and MP = 0.03"); };
    OpenLine("TFDomiar");
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "30"}, {"F2", "5"}});
    driver.Press("Pokaż kolumnę mp");
    driver.Press("SBCalc");
    EXPECT_EQ(errors(), 1);
    driver.FillRow("Grid", 0, {{"F2", "500"}});
    EXPECT_EQ(errors(), 0);
}

TEST_F(Offsets, StrangeMeasuresAreToldAndKept) {
    OpenLine("TFDomiar");
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "100.01"}});  // the end of a line between rounded coordinates
    EXPECT_EQ(session.Mesg().Lines, QStringList());
    driver.FillRow("Grid", 0, {{"F1", "101"}, {"F2", "-26"}});
    EXPECT_EQ(session.Mesg().Lines,
              QStringList({"Punkt 10: bieżąca poza linią pomiarową", "Punkt 10: domiar większy od 25 m"}));
    EXPECT_EQ(Stored("10"), "101 -26 0");
}

TEST_F(Offsets, RowsAreChangedTogether) {
    OpenLine("TFDomiar");
    driver.FillRow("Grid", -1, {{"Nr", "10,SL"}, {"F1", "30"}, {"F2", "5"}});
    driver.FillRow("Grid", -1, {{"F1", "50"}, {"F2", "6"}});
    driver.ReplyInput("Podaj wartość stałej w m dla wszystkich domiarów", "0,5");
    driver.Press("Dodaj stałą do domiarów");
    driver.ReplyInput("Podaj wartość mnoznika wszystkich domiarów", "2");
    driver.Press("Pomnóż domiar przez:");
    EXPECT_EQ(Column("F2"), QStringList({"11.00", "13.00"}));
    driver.ReplyInput("Podaj przyrostek", "a");
    driver.Press("Dodaj przyrostek do nr");
    EXPECT_EQ(Stored("10a"), "30 11 0");
    driver.ReplyInput("Podaj numer początkowy", "50");
    driver.Press("Przenumeruj pikiety");
    EXPECT_EQ(Column("Nr"), QStringList({"50,SL", "51"}));
    EXPECT_EQ(Stored("51"), "50 13 0");
    driver.ReplyInput("Podaj numer początkowy", "1234567890123456789");  // with the code it is too long
    driver.Press("Przenumeruj pikiety");
    EXPECT_EQ(Column("Nr"), QStringList({"50,SL", "51"}));
    EXPECT_EQ(driver.Told().size(), 1);
    driver.ReplyInput("Podaj wartość mnoznika", "x");
    driver.Press("Pomnóż domiar przez:");
    EXPECT_EQ(driver.Told().size(), 1);
}

// The corner was never its point: plots that have it are right.
TEST_F(Offsets, WhoCorrectsTheNumberOfAPointThatHasStayedHearsOfNoPlots) {
    AddPoints({{"303", 70, 70}});
    session.Database().Execute("insert into AREA (Master, Str) values (99, '1,2,303')");
    session.Setup().kolizja = kKeepOld;
    OpenLine("TFDomiar");
    driver.FillRow("Grid", -1, {{"Nr", "303"}, {"F1", "30"}, {"F2", "5"}});
    driver.Told();
    driver.FillRow("Grid", 0, {{"Nr", "4003"}});
    EXPECT_EQ(Stored("303") + ", " + Stored("4003"), "70 70 0, 30 5 0");
    EXPECT_EQ(driver.Told(), QStringList());
}

TEST_F(Offsets, ALineIsDivided) {
    OpenLine("TFDomiar");
    driver.ReplyInput("Wprowadź bieżącą punktu początkowego", "1000");
    driver.ReplyInput("Wprowadź bieżącą punktu końcowego", "1100.02");
    driver.Press("Offset bieżącej:");
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("Bieżąca punktu końcowego: 1100.02"));
    driver.ReplyInput("Wprowadź bieżącą punktu początkowego", "1000");
    driver.ReplyInput("Wprowadź bieżącą punktu końcowego", "1100");
    driver.Press("Offset bieżącej:");
    const auto divide = [&](const char* command, const char* prompt, const char* value, bool goesOn) {
        driver.ReplyInput(prompt, value);
        if (goesOn) driver.ReplyInput("Podaj numer początkowy", "20");
        driver.Press(command);
    };
    divide("Podział odcinka z zadanym odstępem", "Podaj odstęp?", "0", false);
    EXPECT_EQ(driver.Told().size(), 1);
    divide("Podział odcinka na x części", "Na ile części?", "1", false);
    EXPECT_EQ(driver.Rows("Grid"), 0);
    divide("Podział odcinka z zadanym odstępem", "Podaj odstęp?", "30", true);
    EXPECT_EQ(Column("F1"), QStringList({"1030.00", "1060.00", "1090.00"}));
    divide("Podział odcinka na x części", "Na ile części?", "4", true);
    EXPECT_EQ(Stored("22"), "75 0 0");
    session.Setup().kolizja = kKeepOld;
    divide("Podział odcinka na x części", "Na ile części?", "5", true);
    EXPECT_EQ(driver.Told().filter("Zadanie nie zmieniło punktów").size(), 1);
}

TEST_F(Offsets, AProposedChainageIsNoMeasuredLength) {
    for (const char* window : {"TFDomiar", "TFRzutowanie"}) {
        TaskWindow& line = OpenLine(window);
        driver.ReplyInput("Wprowadź bieżącą punktu początkowego", "1000");
        driver.ReplyInput("Wprowadź bieżącą punktu końcowego", "1100.00");
        driver.Press("Offset bieżącej:");
        EXPECT_TRUE(line.Ms[u"F1"].IsNull()) << window;
    }
}

TEST_F(Offsets, MeasuresFollowAPointThatHasMoved) {
    TaskWindow& window = OpenLine("TFDomiar", "F1=50");
    driver.Told();
    driver.FillRow("Grid", -1, {{"Nr", "3"}, {"F1", "10"}, {"F2", "1"}});
    driver.Told();
    session.Points().SavePkt({"3", 30, -4});
    window.Dt.GoToRow(0);
    driver.Press("Koryguj pomiary");
    EXPECT_EQ(driver.Cell("Grid", 0, "F1") + driver.Cell("Grid", 0, "F2"), "15.00-2.00");
    driver.Press("SBCalc");
    driver.Told();
    EXPECT_EQ(Stored("3"), "30 -4 101");
}

TEST_F(Offsets, KnownPointsAreProjected) {
    TaskWindow& window = OpenLine("TFRzutowanie");
    driver.Check("CB3D");
    driver.Check("CBZrzutowane");
    driver.FillRow("Grid", -1, {{"Nr", "3"}, {"Nr1", "3R"}});
    const auto row = [&] {
        QStringList cells;
        for (const char* field : {"F1", "F2", "F3", "F4", "F5", "F6"}) cells << driver.Cell("Grid", 0, field);
        return cells.join(u' ').toStdString();
    };
    EXPECT_EQ(row(), "30.00 -4.00 30.00 0.00 103.000 2.000");
    EXPECT_EQ(Stored("3R"), "30 0 0");
    driver.Fill("F1", "50");  // measured: the foot stays where it is
    driver.Told();
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Różnica długości większa od dopuszczalnej"));
    EXPECT_EQ(row(), "15.00 -2.00 30.00 0.00 103.000 2.000");

    session.The<TDlgListPkt>().MakeSelected({"4"});
    driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
    driver.Press("SBMas");
    driver.ReplyInput("Wprowadź bieżącą punktu początkowego", "1000");
    driver.ReplyInput("Wprowadź bieżącą punktu końcowego", "1050");
    driver.Press("Offset bieżącej:");
    driver.Press("SBCalc");
    driver.Told();
    driver.ReplyInput("Wprowadź bieżącą punktu początkowego", "50");
    driver.ReplyInput("Wprowadź bieżącą punktu końcowego", "0");
    driver.Press("Offset bieżącej:");  // all of them would lie behind the end
    EXPECT_EQ(driver.Told().size(), 1);
    EXPECT_EQ(driver.Text("MsOffsetStr"), "Off: 1000.00");
    EXPECT_EQ(Column("F1"), QStringList({"1015.00", "1030.00"}));
    driver.Press("SBSzkic");
    EXPECT_TRUE(sketch.Calls.contains("OpisBiezacej 30 0 1015 0 1")) << sketch.Calls.join('\n').toStdString();

    static QStringList sent;
    static const KnownRoutine instrument("ExportGeneric",
                                         [](const KnownRoutine::Call& call) { sent = call.arguments; });
    driver.Press("Wyślij do Topcon");
    EXPECT_EQ(sent, QStringList("3,30.0000,-4.0000,0.0000,,1,2\n4,60.0000,8.0000,0.0000,,1,2\n\x04\n"));

    driver.Fill("F1", "40");  // not computed since
    driver.Press("&Eksport do domiarów");
    EXPECT_EQ(Stored("3") + Stored("4"), "30 -4 10160 8 0");
    EXPECT_EQ(Count("select count(*) from DETAIL where X = 60 and Y = 8"), 2);
    driver.Use(window);
}

TEST_F(Offsets, ACorrectedPointIsSetOutWhereItIs) {
    for (const auto& [window, code, measure] :
         {std::tuple{"TFRzutowanie", "RZT", "40.00"}, {"TFKierunki", "MBI", "40.20"}}) {
        SCOPED_TRACE(window);
        AddPoints({{"3", 30, -4, 101}});
        TaskWindow& opened = OpenLine(window);
        driver.FillRow("Grid", -1, {{"Nr", "3"}});
        const std::int64_t id = opened.Ms.Id();
        driver.Close();
        session.Database().Execute("update POINTS set X = X + 0.0004");
        Open(code, id);  // within a millimetre
        driver.Close();
        session.Database().Execute("update POINTS set X = X - 0.0004");
        AddPoints({{"3", 40, -4, 101}});
        driver.Reply("Współrzędne punktu 3 zmieniły się, odświeżyć ?", platform::Prompts::Answer::Yes);
        Open(code, id);
        EXPECT_EQ(driver.Cell("Grid", 0, code[0] == 'R' ? "F1" : "F2"), measure);
        driver.Close();
    }
}

TEST_F(Offsets, AKnownPointThatLacksYHasNotMoved) {
    session.Setup().nr_strefy = kSystem2000;
    AddPoints({{"5", 5800000, 0}, {"6", 5810000, 7400000}});
    session.Database().Execute("insert into MASTER (Type, N1, N2, X2, Y2) values ('DOM', '5', '6', 5810000, 7400000)");
    session.Database().Execute("insert into DETAIL (Master, Nr, F1) select max(ID), '10', 20 from MASTER");
    Open("DOM", Count("select max(ID) from MASTER"));  // nobody is asked
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Brak punktu początkowego 5"));
}

TEST_F(Offsets, AFootPointInThePlaceOfItsPointIsNoCorrection) {
    session.Setup().kolizja = kOverwrite;
    AddPoints({{"3", 30, -4, 101}});
    TaskWindow& window = OpenLine("TFRzutowanie");
    driver.Find<QWidget>("CBZrzutowane").setProperty("checked", true);
    driver.FillRow("Grid", -1, {{"Nr", "3"}, {"Nr1", "3"}});
    ASSERT_EQ(Stored("3"), "30 0 101");
    const std::int64_t id = window.Ms.Id();
    driver.Close();
    Open("RZT", id);  // nobody is asked
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Cell("Grid", 0, "F2"), "-4.00");
}
