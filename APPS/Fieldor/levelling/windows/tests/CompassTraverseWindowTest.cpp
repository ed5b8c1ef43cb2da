#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/levelling/windows/tests/LineFixture.h"

using namespace fieldor;
using platform::Prompts;

namespace {

struct Busol : LineFixture {
    Busol() {
        session.Setup().kolizja = kOverwrite;
        AddPoints({{"S", 1000, 1000, 50}, {"K", 1100.06, 1099.97, 51.505}});
    }
};

}  // namespace

TEST_F(Busol, AHangingTraverseAsksNothing) {
    Open("TFBusol");
    FillHeader(driver, "N1=S");
    FillRows("Nr=1 F1=0 F2=100 | Nr=2 F1=100 F2=100 F4=66.66666667 | Nr=3 F1=200 F2=50");
    EXPECT_EQ(driver.Cell("Grid", 0, "F4"), "100.0000");  // a level sight
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("2") + " " + Stored("3"), "1100 1086.603 0 1050 1086.603 0");
    driver.Choose("TYP1", "Odległość pozioma + Kąt V");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("3"), "1050 1100 0");
    driver.FillRow("Grid", 1, {{"F2", ""}});
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Nie wprowadzono boku"));
}

TEST_F(Busol, ARowKeepsItsCoordinatesWhenItsPointIsStoredUnderAnotherNumber) {
    AddPoints({{"1", 5, 5}});
    session.Setup().kolizja = kAsk;
    session.SetQuestions({.Collision = [](const Punkt&, Punkt now) {
        now.Nr = "7";
        return CollisionAnswer{now, true};
    }});
    TaskWindow& window = Open("TFBusol");
    FillHeader(driver, "N1=S");
    FillRows("Nr=1 F1=0 F2=100");
    driver.Press("SBCalc");
    window.Dt.First();
    EXPECT_EQ(window.Dt[u"Nr"].Text(), "7");
    EXPECT_EQ(window.Dt[u"X"].Number(), 1100);
}

TEST_F(Busol, AMineIsTiedInHeightToo) {
    Open("TFBusol");
    FillHeader(driver, "N1=S");
    driver.Choose("Typ2", "Nawiązany");
    driver.Choose("TYP1", "Przewyższenie + Odl. Poz.");
    driver.Check("Gornicze");
    driver.Press("Włącz Hi, Ht");
    FillRows("Nr=1 F1=0 F2=50 F4=1 F5=1.2 F6=0.8 NR1=1.5 NR2=1,4 | Nr=2 F1=0 F2=50 F4=0.2 | Nr=K F1=100 F2=100 F4=0.2");
    driver.Reply("Odchyłka liniowa\r\n fx=0.06 fy=-0.03\r\n fl=   0.07\r\nrozrzucić?", Prompts::Answer::Yes);
    driver.Reply("Odchyłka wysokościowa \r dh=0.005\r\nrozrzucić?", Prompts::Answer::Yes);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("1") + " " + Stored("2"), "1050.015 999.993 51.102 1100.03 999.985 51.305");
    EXPECT_EQ(Stored("K"), "1100.06 1099.97 51.505");
    EXPECT_EQ(session.Points().GetPktField(u"1", u"H2").toDouble(), 49.902);
    EXPECT_EQ(Column("HSpag") + " " + Column("HStrop"), "49.902|| 51.902||");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().mid(1, 5).join('\n').toStdString(), R"(Obliczenie współrzędnych punktów osnowy pomiarowej

Początek ciągu:     S   X=1000.00  Y=1000.00  H= 50.000
Odchyłki liniowe: fx = 0.06 fy= -0.03   fl=0.07
Liczba kątów = 3   Suma boków = 200.00)");
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.mid(1, 3),
              QStringList({"Line 1000 1000 1050.015 999.993 50.00", "Pkt 1050.015 999.993 0 0 1",
                           "Luk 1000 1000 1100 1000 1050.015 999.993 0.0000"}));
}

TEST_F(Busol, AFloorThatFollowsACorrectedHeightIsNotSaidToHaveStayed) {
    Open("TFBusol");
    FillHeader(driver, "N1=S");
    driver.Choose("TYP1", "Przewyższenie + Odl. Poz.");
    driver.Check("Gornicze");
    FillRows("Nr=1 F1=0 F2=50 F4=1 F5=1.2");
    for (const auto& [rise, floor] : {std::pair("1", 49.8), {"2", 50.8}}) {
        driver.FillRow("Grid", 0, {{"F4", rise}});
        driver.Press("SBCalc");
        EXPECT_EQ(session.Points().GetPktField(u"1", u"H2").toDouble(), floor);
    }
    EXPECT_EQ(session.Mesg().Lines.filter("Druga wysokość"), QStringList());
}

TEST_F(Busol, AForgottenInstrumentOrTargetHeightGivesNoHeights) {
    Open("TFBusol");
    FillHeader(driver, "N1=S");
    driver.Choose("TYP1", "Przewyższenie + Odl. Poz.");
    driver.Check("Gornicze");
    driver.Press("Włącz Hi, Ht");
    FillRows("Nr=1 F1=0 F2=50 F4=1 NR1=1.5 NR2=1.4 | Nr=2 F1=0 F2=50 F4=0.2 NR1=1.5");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Brak wysokości instrumentu lub celu, nie obliczono wysokości (wiersz 2)"));
    EXPECT_EQ(Stored("1") + " " + Stored("2"), "1050 1000 0 1100 1000 0");
    driver.FillRow("Grid", 1, {{"NR2", "1.5"}});
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("1") + " " + Stored("2"), "1050 1000 51.1 1100 1000 51.3");
}
