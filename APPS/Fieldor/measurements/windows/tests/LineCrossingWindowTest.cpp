#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Prompts;

namespace {

constexpr char kNext[] = "OK, Następne przecięcie ?";

struct Przecpr : TaskFixture {
    Przecpr() { AddPoints({{"1", 0, 0}, {"2", 100, 100}, {"3", 0, 100}, {"4", 100, 0}, {"5", 50, 0}, {"6", 50, 100}}); }
    // Opens the window with the two diagonals, which meet at 50, 50.
    TaskWindow& Diagonals() {
        TaskWindow& window = Open("TFPrzecpr");
        FillHeader(driver, "N1=1 N2=2 N3=3 N4=4");
        return window;
    }
};

}  // namespace

TEST_F(Przecpr, LinesMeetAlsoShiftedAndTurned) {
    const struct {
        const char *name, *header, *stored, *error;
    } cases[] = {
        {"diagonals", "N1=1 N2=2 N3=3 N4=4", "50 50 0", ""},
        {"beyond their ends", "N1=1 N2=3 N3=6 N4=2", "0 100 0", ""},
        {"shifted to the right", "N1=1 N2=3 F1=10 N3=1 N4=5 F3=30", "-10 30 0", ""},
        {"shifted to the left, with a comma", "N1=1 N2=3 F1=-10,5 N3=1 N4=5", "10.5 0 0", ""},
        {"turned about the start", "N1=1 N2=3 F2=-50 N3=5 N4=6", "50 50 0", ""},
        {"parallel", "N1=1 N2=3 N3=5 N4=6", "", "Brak punktu przecięcia"},
        {"parallel, running against each other", "N1=1 N2=3 N3=6 N4=5", "", "Brak punktu przecięcia"},
        {"the same line", "N1=1 N2=2 N3=1 N4=2", "", "Brak punktu przecięcia"},
        {"one point twice", "N1=1 N2=1 N3=3 N4=4", "", "Punkty prostej pokrywają się"},
        {"a point missing", "N1=1 N2=2 N3=3", "", "Brak współrzędnych prostej"},
    };
    int nr = 100;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Open("TFPrzecpr");
        FillHeader(driver, c.header);
        driver.Fill("Nr1", QString::number(++nr));
        if (*c.stored) driver.Reply(kNext, Prompts::Answer::No);
        driver.Press("SBCalc");
        EXPECT_EQ(Stored(QString::number(nr)), c.stored);
        EXPECT_EQ(driver.Told().value(0).toStdString(), c.error);
        driver.Close();
    }
}

TEST_F(Przecpr, TheNextTaskStartsWithTheBaseLine) {
    TaskWindow& window = Diagonals();
    FillHeader(driver, "F1=2 Nr1=100");
    driver.Reply(kNext, Prompts::Answer::Yes);
    driver.Press("SaveBtn");
    EXPECT_EQ(driver.Text("N1"), "1");
    EXPECT_EQ(window.Ms[u"X2"].Number(), 100);
    EXPECT_EQ(driver.Text("F1"), "2.00");
    EXPECT_EQ(driver.Text("F2"), "");
    EXPECT_EQ(driver.Text("N3"), "");
    EXPECT_EQ(driver.Find<QLineEdit>("N1").selectedText(), "1");
    driver.Close();
    EXPECT_EQ(Count("select count(*) from MASTER"), 1);
}

TEST_F(Przecpr, BreakingOffLeavesTheJobAndWhatWasTyped) {
    Diagonals();
    driver.Fill("Nr1", "4");
    driver.OnDialog("TDlgKolizja", [](platform::Driver& d) { d.Press("Przerwij"); });
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("4"), "100 0 0");
    EXPECT_EQ(Count("select count(*) from MASTER"), 0);
    EXPECT_EQ(driver.Text("Nr1"), "4");
    driver.Fill("Nr1", "40");
    driver.Reply(kNext, Prompts::Answer::No);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("40"), "50 50 0");
    EXPECT_EQ(Count("select count(*) from MASTER"), 1);
}

TEST_F(Przecpr, ALineIsShiftedThroughAPoint) {
    const struct {
        const char *button, *offset, *nr;
        std::string shift;
    } cases[] = {
        {"PunktBtn", "F1", "3", "70.71"}, {"PunktBtn", "F1", "4", "-70.71"}, {"PunktBtn1", "F3", "2", "70.71"}};
    Diagonals();
    for (const auto& c : cases) {
        driver.ReplyInput("Podaj nr punktu", c.nr);
        driver.Press(c.button);
        EXPECT_EQ(driver.Text(c.offset).toStdString(), c.shift) << c.button << c.nr;
    }
    driver.Fill("N4", "");
    driver.ReplyInput("Podaj nr punktu", "1");
    driver.Press("PunktBtn1");
    EXPECT_EQ(driver.Told(), QStringList("Brak współrzędnych prostej"));
    EXPECT_EQ(driver.Text("F3"), "70.71");
}

// Also in the next task, which begins with the same line.
TEST_F(Przecpr, AShiftedLineFollowsItsPoint) {
    session.Setup().kolizja = kOverwrite;
    AddPoints({{"5", 100, 0}});
    Diagonals();
    driver.ReplyInput("Podaj nr punktu", "5");
    driver.Press("PunktBtn");
    driver.Fill("Nr1", "101");
    driver.Reply(kNext, Prompts::Answer::Yes);
    driver.Press("SBCalc");
    FillHeader(driver, "N3=3 N4=4 Nr1=102");
    driver.Reply(kNext, Prompts::Answer::No);
    driver.Press("SBCalc");
    driver.Close();
    EXPECT_EQ(Stored("101") + Stored("102"), "100 0 0100 0 0");
    AddPoints({{"5", 90, 10}});
    for (const int task : {1, 2}) EXPECT_TRUE(RunInBatch("PPR", task, "SBCalc"));
    EXPECT_EQ(Stored("101") + Stored("102"), "90 10 090 10 0");

    Open("PPR", 2);
    driver.Fill("F1", "0");
    driver.Reply(kNext, Prompts::Answer::No);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("102"), "50 50 0");
}

TEST_F(Przecpr, ReportAndSketchShowTheTask) {
    Diagonals();
    FillHeader(driver, "F2=100 F4=100 Nr1=100,gr");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().join('\n').toStdString(), R"(
Przecięcie prostych (Punkt 100)

||NR  PUNKTÓW|WSP. X|WSP. Y|PRZESUN./OBRÓT|
|P1|1|0.00|0.00||
|K1|2|100.00|100.00|100.0000|
|P2|3|0.00|100.00||
|K2|4|100.00|0.00|100.0000|
|W|100|-50.00|50.00||
)");
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.join('\n').toStdString(), R"(Pkt 0 0 0 1 1
Pkt 100 100 0 1 2
Pkt 0 100 0 1 3
Pkt 100 0 0 1 4
Pkt -50 50 0 0 100,gr
dotted
Line 0 0 -50 50
Line 0 100 -50 50
solid
Line 0 0 100 100
Line 100 0 0 100)");
}

TEST_F(Przecpr, ABatchTakesMovedPointsAndAsksNothing) {
    Diagonals();
    driver.Fill("Nr1", "100");
    driver.Reply(kNext, Prompts::Answer::No);
    driver.Press("SBCalc");
    driver.Close();
    session.Setup().kolizja = kOverwrite;
    AddPoints({{"3", 20, 100}, {"4", 120, 0}});
    EXPECT_TRUE(RunInBatch("PPR", 1, "SBCalc"));
    EXPECT_EQ(Stored("100"), "60 60 0");
    EXPECT_EQ(Count("select count(*) from MASTER"), 1);
}
