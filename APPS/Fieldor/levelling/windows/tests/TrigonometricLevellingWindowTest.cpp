/*
 * Drives the trigonometric levelling windows like a user and compares grid columns, messages,
 * stored points and the report with worked figures. Each test opens one window on the fixture's
 * session. Replies and dialog handlers must be set before the press that needs them, because they
 * are used while that press runs.
 */
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/levelling/windows/tests/LineFixture.h"

using namespace fieldor;
using platform::Driver;
using platform::Prompts;

namespace {
struct NiwelTryg : LineFixture {
    NiwelTryg() { session.Setup().kolizja = kOverwrite; }
};
}  // namespace

TEST_F(NiwelTryg, LegsLeadFromPointToPoint) {
    Open("TFNiwelTryg");
    FillHeader(driver, "N1=A");
    // Angles are in gon from the zenith: 100 is level, so the first leg is 1.5 - 1.6 = -0.100;
    // 66.66666667 is 60 degrees, so the second is 20 * 0.5 = 10.000.
    FillRows("F3=1.5 F1=100 F2=100 F5=1.6 Nr1=1 | F3=1.5 F1=66.66666667 F2=20 F5=1.5 Nr1=2 | F3=1.5 Nr1=3");
    driver.Press("SBCalc");
    EXPECT_EQ(Column("F4"), "-0.100|10.000|");
    EXPECT_EQ(Column("H"), "99.900|109.900|");
    EXPECT_EQ(driver.Text("F1"), "9.900");
    EXPECT_EQ(Stored("2") + Stored("3"), "0 0 109.9");  // nothing was measured to point 3

    driver.Press("Wła&cz dH2 (wstecz)");
    // The first leg becomes the mean of -0.100 and -0.12, hence 99.890. The second has no way back
    // and keeps 10.000; the typed 0.5 serves as the third without a sight.
    driver.FillRow("Grid", 0, {{"F6", "-0.12"}});
    driver.FillRow("Grid", 2, {{"F4", "0.5"}});
    driver.Press("SBCalc");
    EXPECT_EQ(Column("F4"), "-0.100|10.000|0.500");
    EXPECT_EQ(Column("H"), "99.890|109.890|110.390");
    EXPECT_EQ(driver.Told(), QStringList());
    // F6 must carry the sign of the way out: 10.000 against -10 is a gap of 20.000 m.
    driver.FillRow("Grid", 1, {{"F6", "-10"}});  // as it was read on the way back
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("dH i dH 2 różnią się do punktów (1): 2 (20.000 m)"));
}

TEST_F(NiwelTryg, OneHeightWithoutTheOtherGivesNoHeights) {
    Open("TFNiwelTryg");
    FillHeader(driver, "N1=A");
    // The first row lacks both heights and still computes to 0.000; the second has only the
    // target's and is refused.
    FillRows("F1=100 F2=10 Nr1=1 | F1=100 F2=10 F5=1.5 Nr1=2");
    for (const char* command : {"SBCalc", "Kopiuj do niwelacji technicznej"}) {
        driver.Press(command);
        EXPECT_EQ(driver.Told(), QStringList("Brak wysokości instrumentu lub celu (wiersz 2, punkt 2)"));
    }
    EXPECT_EQ(Column("F4"), "0.000|");
    driver.Press("DH2");  // the way back doesn't stand in for it
    driver.FillRow("Grid", 1, {{"F6", "0.1"}});
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told().size(), 1);
    EXPECT_EQ(Stored("2"), "");
}

TEST_F(NiwelTryg, EachLegTakesTheSameShare) {
    Open("TFNiwelTryg");
    FillHeader(driver, "N1=A H2=100.06");
    // Four level legs leave the whole 0.060 as misclosure, 0.015 a leg. Only H takes the share; F4
    // keeps the measured value.
    FillRows("F1=100 F2=10 Nr1=1 | F1=100 F2=10 Nr1=2 | F1=100 F2=10 Nr1=3 | F1=100 F2=10 Nr1=4");
    driver.Reply("Odchyłka = 0.060\r\nrozrzucić?", Prompts::Answer::Yes);
    driver.Press("SBCalc");
    EXPECT_EQ(Column("H"), "100.015|100.030|100.045|100.060");
    EXPECT_EQ(Column("F4"), "0.000|0.000|0.000|0.000");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().mid(1, 9).join('\n').toStdString(), R"(Niwelacja trygonometryczna (A )

Pkt.pocz  A H = 100.000 
Pkt.końc  	 H = 100.060 

dHteoretyczne	  0.060 
dH z pomiaru  	  0.000 
Odchyłka      	 -0.060 
Odchyłka dopuszczalna:  	  0.200 )");
}

TEST_F(NiwelTryg, ALegThatIsMissingStopsTheLine) {
    Open("TFNiwelTryg");
    FillHeader(driver, "N1=A");
    FillRows("F1=100 F2=10 Nr1=1 | F1=100 Nr1=2 | F1=100 F2=10 Nr1=3");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Brak pomiaru (wiersz 2, punkt 2)"));
    driver.FillRow("Grid", 1, {{"F1", ""}, {"F2", "10"}});  // an empty angle is no sight to the zenith
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Brak pomiaru (wiersz 2, punkt 2)"));
    // Row 1 is complete, but a refused line stores nothing.
    EXPECT_EQ(Stored("1"), "");
}

TEST_F(NiwelTryg, FromBetweenThePointsTheInstrumentDoesNotMatter) {
    session.Setup().Refrakcja = true;
    Open("TFNiwelTrygS");
    FillHeader(driver, "N1=A H2=99.4");
    // In the second leg the back sight gives -1.6 and the fore sight -2.1, so -0.500, and F3=9
    // cancels out. Sights of 100 and 150 m leave about 1 mm of curvature and refraction, hence
    // -0.499.
    FillRows("F3=1.5 F1=99 F2=300 F5=1.6 F6=99 X=300 Y=1.6 Nr1=1 | F3=9 F1=100 F2=100 F5=1.6 F6=100 X=150 Y=2.1 Nr1=2");
    driver.Reply("Odchyłka = -0.101", Prompts::Answer::No);  // 1 mm: the earth is round
    driver.Press("SBCalc");
    EXPECT_EQ(Column("F4"), "0.000|-0.499");
    EXPECT_EQ(Stored("2"), "0 0 99.501");
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("Odchyłka dopuszczalna:  \t  0.017 ")) << ReportText().join('\n').toStdString();

    driver.Press("Kopiuj do niwelacji technicznej");
    UseNewWindow();
    EXPECT_EQ(driver.Text("H1") + driver.Text("H2"), "100.00099.400");
    // The technical levelling window asks about the same misclosure with the opposite sign.
    driver.Reply("Odchyłka = 0.101", Prompts::Answer::No);
    driver.Press("SBCalc");
    EXPECT_EQ(Column("H"), "|100.000||99.501");
}

TEST_F(NiwelTryg, ALineIsMadeUpForPointsWhateverTheCircle) {
    AddPoints({{"F", 10, 0, 102}, {"G", 10, 100, 90}});
    Open("TFNiwelTryg");
    for (int zero : {0, 1}) {  // the line before has the other one
        // The heights must come back under either setting, so the sights have to be made up and
        // computed with the same zero.
        session.Setup().m0v = zero;
        session.The<TDlgListPkt>().ClearSelection();
        session.The<TDlgListPkt>().MakeSelected({"D", "C", "F", "G"});  // C has no height
        driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
        driver.Press("Utwórz ciąg z XYH");
        EXPECT_EQ(Column("Nr1") + " " + Column("F3"), "F|G 1.600|1.600");
        driver.Press("SBCalc");
        EXPECT_EQ(Column("H"), "102.000|90.000");
    }
}
