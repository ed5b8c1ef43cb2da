#include "APPS/Fieldor/levelling/windows/tests/LineFixture.h"

using namespace fieldor;

namespace {

struct NiwelRozpr : LineFixture {
    NiwelRozpr() {
        session.Setup().kolizja = kOverwrite;
        AddPoints({{"S", 1000, 1000, 100}, {"N", 1100, 1000}, {"E", 1000, 1100}});
    }
};

}  // namespace

TEST_F(NiwelRozpr, AnyTwoHairsTellTheDistance) {
    Open("TFNiwelRozpr");
    FillHeader(driver, "N1=S F1=1.45 N2=N F2=100");
    FillRows("Nr=1 F2=1850 F3=1600 F4=1350 F1=100 | Nr=2 F2=1850 F3=1600 F1=200 | Nr=3 F3=1600 F4=1350 F1=300");
    EXPECT_EQ(Stored("1"), "1050 1000 99.85");
    EXPECT_EQ(Stored("2"), "1000 1050 99.85");
    EXPECT_EQ(Stored("3"), "950 1000 99.85");
    FillRows("Nr=E F3=1000");
    EXPECT_EQ(driver.Told(), QStringList("Błędnie podane odczyty kresek"));
    EXPECT_EQ(Stored("E"), "1000 1100 100.45");
    FillRows("Nr=5 F1=401 F2=1");
    EXPECT_EQ(driver.Told(), QStringList("Uwaga! Kąt większy od 400"));

    driver.Choose("TYP1", "Teodolit");
    driver.FillRow("Grid", 0, {{"F5", "66.66666667"}});  // 30° up
    EXPECT_EQ(Stored("1"), "1037.5 1000 121.501");
    FillRows("Nr=6 F3=1600 F5=66.66666667");  // how far up the sight leads is not known
    EXPECT_EQ(driver.Told(), QStringList("Błędnie podane odczyty kresek"));
    EXPECT_EQ(Stored("6"), "");
    driver.Choose("TYP1", "Niwelator");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("1"), "1050 1000 99.85");
    EXPECT_EQ(driver.Told(), QStringList("Błędnie podane odczyty kresek (2): E 6"));
}

TEST_F(NiwelRozpr, TwoReferencesAreMeant) {
    Open("TFNiwelRozpr");
    FillHeader(driver, "N1=S N2=N F2=0 N3=E F3=99.999");
    EXPECT_EQ(driver.Text("VOri"), "0.00100");
    driver.Fill("F3", "100.001");
    EXPECT_EQ(driver.Text("VOri"), "-0.00100");
    FillRows("Nr=1 F2=1850 F3=1600 F4=1350 F1=0");
    EXPECT_EQ(Stored("1"), "1050 1000 0");
    EXPECT_EQ(driver.Told(), QStringList("Brak wysokości instrumentu, nie obliczono H punktów"));
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("Odchyłka nawiązania\t   -0.0010")) << ReportText().join('\n').toStdString();
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.mid(5, 4), QStringList({"dotted", "Pkt 1050 1000 0 0 1", "Line 1000 1000 1050 1000 50.00",
                                                   "OpisKierunku 1000 1000 1050 1000 0.0000g"}));
}
