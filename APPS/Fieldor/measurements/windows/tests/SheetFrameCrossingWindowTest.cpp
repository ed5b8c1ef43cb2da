#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Prompts;

namespace {

constexpr char kNext[] = "OK, Następne przecięcie ?";

// A frame of 100 by 200 metres between the points 1 and 2.
struct PrzecRm : TaskFixture {
    PrzecRm() {
        AddPoints({{"1", 1100, 1000}, {"2", 1000, 1200}, {"3", 1050, 900}, {"4", 1050, 1300}});
        AddPoints({{"6", 1100, 1050}, {"7", 1000, 1050}, {"8", 1150, 1050}});
    }
};

}  // namespace

TEST_F(PrzecRm, CrossingsAreStoredBySides) {
    const struct {
        const char *name, *header, *first, *second, *error;
    } cases[] = {
        {"west and east", "N1=1 N2=2 N3=3 N4=4", "1050 1000 0", "1050 1200 0", ""},
        {"corners the other way round", "N1=2 N2=1 N3=4 N4=3", "1050 1000 0", "1050 1200 0", ""},
        {"north before south", "N1=1 N2=2 N3=7 N4=6", "1100 1050 0", "1000 1050 0", ""},
        {"ending outside", "N1=1 N2=2 N3=6 N4=8", "1100 1050 0", "1000 1050 0", ""},
        {"shifted onto a side", "N1=1 N2=2 N3=3 N4=4 F3=-50", "1100 1000 0", "1100 1200 0", ""},
        {"through a corner", "N1=1 N2=2 N3=1 N4=7", "1100 1000 0", "1000 1050 0", ""},
        {"touching a corner", "N1=1 N2=2 N3=1 N4=8", "1100 1000 0", "", ""},
        {"missing the frame", "N1=1 N2=2 N3=3 N4=4 F3=60", "", "", "Brak punktu przecięcia"},
        {"a corner missing", "N1=1 N3=3 N4=4", "", "", "Za mało danych"},
        {"half a line", "N1=1 N2=2 N3=3", "", "", "Brak współrzędnych prostej"},
    };
    int nr = 100;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Open("TFPrzecRm");
        FillHeader(driver, c.header);
        const QString first = QString::number(++nr), second = QString::number(++nr);
        driver.Fill("Nr1", first);
        driver.Fill("Nr2", second);
        if (!*c.error) driver.Reply(kNext, Prompts::Answer::No);
        driver.Press("SBCalc");
        EXPECT_EQ(Stored(first), c.first);
        EXPECT_EQ(Stored(second), c.second);
        EXPECT_EQ(driver.Told().value(0).toStdString(), c.error);
        driver.Close();
    }
}

TEST_F(PrzecRm, TheFrameComesFromASheetAndStaysForTheNextLine) {
    TaskWindow& window = Open("TFPrzecRm");
    FillHeader(driver, "N1=1 N2=2");
    session.Setup().nr_strefy = kSystem1992;
    driver.ReplyInput("Podaj godło arkusza", "343.434.4");
    driver.Press("SB65");
    EXPECT_EQ(driver.Told(), QStringList("Niepoprawne godło"));
    EXPECT_EQ(driver.Text("N1"), "1");

    session.Setup().nr_strefy = 3;
    driver.ReplyInput("Podaj godło arkusza", "343.434.4");
    driver.Press("SB65");
    EXPECT_EQ(driver.Text("N1") + driver.Text("N2"), "");
    const auto corner = [&](const char16_t* column) { return window.Ms[column].Number().value_or(0); };
    const PointXY nw{corner(u"X1"), corner(u"Y1")}, se{corner(u"X2"), corner(u"Y2")};
    EXPECT_GT(nw.X, se.X + 1000);
    EXPECT_LT(nw.Y, se.Y - 1000);

    AddPoints({{"20", (nw.X + se.X) / 2, nw.Y}, {"21", (nw.X + se.X) / 2, se.Y}});
    FillHeader(driver, "N3=20 N4=21 Nr1=100 Nr2=101");
    driver.Reply(kNext, Prompts::Answer::Yes);
    driver.Press("SaveBtn");
    EXPECT_EQ(driver.Text("N3"), "");
    EXPECT_EQ(corner(u"X1"), nw.X);
    EXPECT_EQ(corner(u"Y1"), nw.Y);
    EXPECT_EQ(corner(u"X2"), se.X);
    EXPECT_EQ(corner(u"Y2"), se.Y);
}

TEST_F(PrzecRm, ReportAndSketchShowBothCrossings) {
    Open("TFPrzecRm");
    FillHeader(driver, "N1=1 N2=2 N3=3 N4=4 F3=10 Nr1=100,gr Nr2=101");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().join('\n').toStdString(), R"(
Przecięcie prostej z ramką sekcyjną

|NUMERY  PUNKTÓW|WSP. X|WSP. Y|PRZESUN./OBRÓT|
|Nar.1          1|1100.00|1000.00||
|Nar.2          2|1000.00|1200.00||
|Pr.1           3|1050.00|900.00|10.00|
|Pr.2           4|1050.00|1300.00||
|Wynik        100|1040.00|1000.00||
|Wynik        101|1040.00|1200.00||

)");
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.join('\n').toStdString(), R"(Pkt 1100 1000 0 1 1
Pkt 1000 1200 0 1 2
Pkt 1050 900 0 1 3
Pkt 1050 1300 0 1 4
Pkt 1040 1000 0 0 100,gr
Pkt 1040 1200 0 0 101
dotted
Line 1100 1000 1100 1200
Line 1100 1200 1000 1200
Line 1000 1200 1000 1000
Line 1000 1000 1100 1000
Line 1040 900 1040 1000
Line 1040 900 1040 1200
solid
Line 1050 1300 1050 900)");
}
