#include <QLabel>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Prompts;

namespace {

constexpr char kNext[] = "OK, Następne wcięcie ?";

struct IntersectionWindows : TaskFixture {
    IntersectionWindows() {
        AddPoints({{"1", 0, 0}, {"2", 0, 10}, {"4", 40, 160}, {"5", -90, 60}, {"3", 130, 20}});
        session.Setup().ndig = 3;
    }
};

}  // namespace

TEST_F(IntersectionWindows, StoreTheNewPointWithItsError) {
    const struct {
        const char *name, *window, *header;
        std::string stored, mp;
        const char* error;
    } cases[] = {
        {"distances", "TFWcieciel", "N1=1 N2=2 F1=10 F2=10", "-8.66 5 0", "0.034", ""},
        {"distances, too short", "TFWcieciel", "N1=1 N2=2 F1=4 F2=5", "", "", "Zadanie nierozwiązywalne"},
        {"angles", "TFWcieciek", "N1=1 N2=2 F1=50 F2=50", "5 5 0", "0", ""},
        {"angles, one missing", "TFWcieciek", "N1=1 N2=2 F1=50", "", "", "Za mało danych"},
        {"angle and left side", "TFWciecieb", "N1=1 N2=2 F1=50 F2=10", "-10 0 0", "0.001", ""},
        {"directions", "TFWcieciew", "N1=3 N2=4 N3=5 F1=40.2854371 F2=121.7769539 F3=202.7925086", "12 7 0", "0.006",
         ""},
        {"distances and angle", "TFWcieciem", "N1=1 N2=2 F1=10 F2=10 F4=350 F3=16.66667", "-8.66 5 0", "0", ""},
        {"and on the other side", "TFWcieciem", "N1=1 N2=2 F1=10 F2=10 F4=16.66667 F3=350", "8.66 5 0", "0", ""},
    };
    int nr = 100;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Open(c.window);
        FillHeader(driver, c.header);
        driver.Fill("Nr1", QString::number(++nr));
        if (!*c.error) driver.Reply(kNext, Prompts::Answer::No);
        driver.Press("SBCalc");
        EXPECT_EQ(Stored(QString::number(nr)), c.stored);
        EXPECT_EQ(session.Points().GetPktField(QString::number(nr), u"mp").toStdString(), c.mp);
        EXPECT_EQ(driver.Told().value(0).toStdString(), c.error);
        driver.Close();
    }
}

// Point 2 lies east of point 1, so it is the right one for who looks north from the new point, or to it.
TEST_F(IntersectionWindows, SayFromWhereTheLeftPointIsLeft) {
    const struct {
        const char *window, *measured;
    } cases[] = {{"TFWcieciel", "F1=10 F2=10"},
                 {"TFWcieciek", "F1=50 F2=50"},
                 {"TFWciecieb", "F1=50 F2=10"},
                 {"TFWcieciem", "F1=10 F2=10 F3=66.66667"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.window);
        TaskWindow& window = Open(c.window);
        FillHeader(driver, QStringLiteral("N1=1 N2=2 ") + c.measured);
        const bool isSouth = *window.Ms[u"X3"].Number() < 0;
        const QString said = isSouth ? "Osnowa, patrząc z punktu wcinanego" : "Osnowa, patrząc na punkt wcinany";
        EXPECT_EQ(std::ranges::count(window.findChildren<QLabel*>(), said, &QLabel::text), 1);
        driver.Close();
    }
}

// Seen from it, point 2 is the nearer one, and the angle there is obtuse.
TEST_F(IntersectionWindows, APointThatFitsASideIntersectionTooIsNamed) {
    const QString other =
        "Do tych danych pasuje też punkt X=-20.000 Y=20.000. Jeżeli to on, podaj odległość do bliższego punktu osnowy";
    Open("TFWciecieb");
    FillHeader(driver, "N1=1 N2=2 F1=20.483276 F2=28.284271 Nr1=100");
    driver.Reply(kNext, Prompts::Answer::No);
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList(other));

    driver.Choose("TYP1", "prawego");
    driver.Fill("F2", "22.36068");
    driver.Reply(kNext, Prompts::Answer::No);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("100"), "-20 20 0");
}

TEST_F(IntersectionWindows, NothingIsCalledDoneThatWasNotStored) {
    Open("TFWcieciel");
    FillHeader(driver, "N1=1 N2=2 F1=10 F2=10");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Pusta nazwa punktu wcinanego"));
    EXPECT_TRUE(driver.Find("Nr1").hasFocus());

    session.Setup().kolizja = kOverwrite;
    session.Points().SetPktType(u"4", 1);
    driver.Fill("Nr1", "4");
    driver.Reply("Chcesz zmienić punkt osnowy 4 ?", Prompts::Answer::No);
    driver.Press("SBCalc");  // and no "OK, Następne wcięcie ?"
    EXPECT_EQ(Stored("4"), "40 160 0");
    EXPECT_EQ(driver.Text("Nr1"), "4");
}

TEST_F(IntersectionWindows, TheAnglesAreReportedInAFrameAndDrawn) {
    session.Setup().RTFOutput = false;
    Open("TFWcieciek");
    FillHeader(driver, "N1=1 N2=2 F1=50 F2=100 Nr1=100,gr");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().join('\n').toStdString(), R"(
Punkt pomierzony metodą wcięcia kątowego w przód (100,gr)

mp = 0.001
+---------------------------------------------------------------+
| NUMERY  PUNKTÓW |    WSP. X    |    WSP. Y    |   KĄT         |
+-----------------+--------------+--------------+---------------+
|Lewy           1 |        0.000 |        0.000 |       50.0000 |
|Prawy          2 |        0.000 |       10.000 |      100.0000 |
|Wynik        100 |       10.000 |       10.000 |(Punkt wcinany)|
+---------------------------------------------------------------+

)");
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.join('\n').toStdString(), R"(dotted
Line 0 0 10 10
Line 0 10 10 10
solid
Line 0 10 0 0
Luk 0 0 10 10 0 10 50.0000
Luk 0 10 0 0 10 10 100.0000
Pkt 0 0 0 1 1
Pkt 0 10 0 1 2
Pkt 10 10 0 0 100,gr)");
}

TEST_F(IntersectionWindows, SidesAreExchanged) {
    TaskWindow& window = Open("TFWcieciel");
    FillHeader(driver, "N1=1 N2=2 F1=6 F2=8");
    EXPECT_NEAR(*window.Ms[u"X3"].Number(), -4.8, 1e-9);
    driver.Press("<>");
    EXPECT_EQ(driver.Text("N1") + driver.Text("F1") + ' ' + driver.Text("N2") + driver.Text("F2"), "28.000 16.000");
    EXPECT_NEAR(*window.Ms[u"X3"].Number(), 4.8, 1e-9);
    EXPECT_NEAR(*window.Ms[u"Y3"].Number(), 3.6, 1e-9);
}

TEST_F(IntersectionWindows, TheReportTellsWhichSideWasMeasured) {
    session.Setup().ndig = 2;
    Open("TFWciecieb");
    FillHeader(driver, "N1=1 N2=2 F1=50 F2=10 Nr1=100,gr");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().mid(5, 2).join('\n').simplified().toStdString(),
              "|Pkt.L 1|0.00|0.00|10.00| |Pkt.P 2|0.00|10.00|50.0000|");
    driver.Choose("TYP1", "prawego");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().join('\n').toStdString(), R"(
Punkt pomierzony metodą wcięcia w bok (100,gr)

mp = 0.00
|NUMERY  PUNKTÓW|WSP. X|WSP. Y|KĄT/BOK|
|Pkt.L               1|0.00|0.00|50.0000|
|Pkt.P               2|0.00|10.00|10.00|
|Wynik             100|-10.00|10.00|(Punkt wcinany)|

)");
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.join('\n').toStdString(), R"(dotted
Line 0 0 -10 10
solid
Line 0 10 -10 10 10.00
Luk -10 10 0 0 0 10 50.0000
Pkt 0 0 0 1 1
Pkt 0 10 0 1 2
Pkt -10 10 0 0 100,gr)");
}

TEST_F(IntersectionWindows, TheAdjustmentIsReported) {
    Open("TFWcieciem");
    EXPECT_EQ(driver.Text("X4") + ' ' + driver.Text("Y4"), "0.020 0.0020");
    FillHeader(driver, "N1=1 N2=2 F1=10.03 F2=10 F4=350 F3=16.66667 Nr1=100");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().join('\n').toStdString(), R"(
Punkt pomierzony metodą wcięcia kombinowanego kątowo-liniowego (100)
Błędy pomiaru: boku: 0.020  kąta: 0.0020
Poprawki boków po wyrównaniu: dl = 0.015 dp = 0.015
Błędy współrzędnych po wyrównaniu: mx = 0.000 my = 0.030 mp=0.030

|NUMERY  PUNKTÓW|WSP. X|WSP. Y|ODLEGŁOŚĆ|KIERUNEK|
|Lewy           1|0.000|0.000|10.030|350.0000|
|Prawy          2|0.000|10.000|10.000|16.6667|
|Wynik        100|-8.660|5.030|||

)");
}

TEST_F(IntersectionWindows, TheMeasuredAngleIsShownThoughDistancesDontFit) {
    Open("TFWcieciem");
    FillHeader(driver, "N1=1 N2=2 F1=1 F2=100 F4=350 F3=50");
    EXPECT_EQ(driver.Text("Kat"), "100.0000");
    EXPECT_EQ(driver.Text("X3"), "");
}
