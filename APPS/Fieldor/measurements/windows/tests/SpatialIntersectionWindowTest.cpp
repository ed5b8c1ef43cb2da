#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Prompts;

namespace {

struct Wcieciep : TaskFixture {
    Wcieciep() { AddPoints({{"1", 0, 1, 100}, {"2", 0, 11, 102}}); }
};

}  // namespace

TEST_F(Wcieciep, StoresTheNewPointWithItsHeight) {
    Open("TFWcieciep");
    FillHeader(driver, "N1=1 F1=350 F3=0 H4=1.5 X4=10 N2=2 F2=10 F4=60 F5=1.7 Y4=8");
    driver.Press("SaveBtn");
    EXPECT_EQ(driver.Told().value(1), "Pusta nazwa punktu wcinanego");
    driver.Fill("Nr1", "100");
    driver.Reply("OK, Następne wcięcie ?", Prompts::Answer::No);
    driver.Press("SaveBtn");
    EXPECT_EQ(Stored("100"), "5 6 111.6");
    EXPECT_EQ(driver.Told(), QStringList("Wysokości z obu stanowisk różnią się o 0.200 m"));
}

TEST_F(Wcieciep, ReadingsAreShownAndReportedAsWhatTheyAre) {
    Open("TFWcieciep");
    FillHeader(driver, "N1=1 F1=350 F3=0 H4=1.5 X4=10 N2=2 F2=10 F4=60 F5=1.7 Y4=8 Nr1=100");
    EXPECT_EQ(driver.Text("X4"), "10.000");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().join('\n').toStdString(), R"(
Punkt pomierzony metodą wcięcia kątowego w przód (100)
|NUMERY  PUNKTÓW|X / Hz|Y / Hz|H|
|Lewy                1|0.00|1.00|100.000|
|Kierunki|350.0000 g|0.0000 g||
|H instr. i dH|1.500 m|10.000 m||
|Prawy               2|0.00|11.00|102.000|
|Kierunki|10.0000 g|60.0000 g||
|H instr. i dH|1.700 m|8.000 m||
|Wynik             100|5.00|6.00|111.600|
)");
    driver.Choose("TYP1", "Kąt pionowy");
    FillHeader(driver, "X4=50 Y4=50");
    EXPECT_EQ(driver.Text("Y4"), "50.0000");
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("|H instr. i Kąt V|1.700 m|50.0000 g||"));
    EXPECT_TRUE(ReportText().contains("|Wynik             100|5.00|6.00|109.671|"));  // 102.6 + 5√2
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.join('\n').toStdString(), R"(dotted
Line 0 1 5 6
Line 0 11 5 6
solid
Line 0 11 0 1
Luk 0 1 5 6 0 11
Luk 0 11 0 1 5 6
Pkt 0 1 0 1 1
Pkt 0 11 0 1 2
Pkt 5 6 0 0 100)");
}

TEST_F(Wcieciep, TheNextSightsAreReadAsThoseBefore) {
    Open("TFWcieciep");
    driver.Choose("TYP1", "Kąt pionowy");
    for (const char* nr : {"100", "101"}) {
        FillHeader(driver, "N1=1 F1=350 F3=0 X4=90 N2=2 F2=10 F4=60 Y4=118");
        driver.Fill("Nr1", nr);
        driver.Reply("OK, Następne wcięcie ?", Prompts::Answer::Yes);
        driver.Press("SaveBtn");
    }
    EXPECT_EQ(Stored("101"), Stored("100"));
}
