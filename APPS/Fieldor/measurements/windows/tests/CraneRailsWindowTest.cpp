#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;

namespace {

struct Suwnice : TaskFixture {
    Suwnice() { session.Setup().ndig = 3; }
    void AddStation(const QString& values) {
        static constexpr const char* kColumns[] = {"NR", "F1", "F2", "F3", "F4", "F5", "F6"};
        platform::Driver::Cells cells;
        const QStringList parts = values.split(u' ');
        for (int i = 0; i < parts.size(); ++i)
            if (parts[i] != u"-") cells.push_back({kColumns[i], parts[i]});
        driver.FillRow("Grid", -1, cells);
    }
};

}  // namespace

TEST_F(Suwnice, RailsAreReportedAndDrawn) {
    TaskWindow& window = Open("TFSuwnice");
    driver.Fill("F1", "20");
    AddStation("A 0 5 20 5 10 10.003");
    AddStation("B 10 5 20.006 5 10.005 10.003");
    AddStation("C 20 5 20 5");
    AddStation("D 30 - 20 5.004 10.001 -");
    driver.Press("SBCalc");
    EXPECT_NEAR(*window.Ms[u"F3"].Number(), 30.002, 1e-9);
    EXPECT_EQ(window.Ms[u"H3"].Number(), 10);  // a height that wasn't measured is not the lowest
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().join('\n').toStdString(), R"(
Suwnica

Dane pomiarowe

|Nr|Bieżąca|a|r|b|Hl|Hp|
|A|0.000|5.000|20.000|5.000|10.000|10.003|
|B|10.000|5.000|20.006|5.000|10.005|10.003|
|C|20.000|5.000|20.000|5.000|||
|D|30.000||20.000|5.004|10.001||


Wyrównanie wstępne

Równanie prostej pomiarowej y=0.00000*x + 30.00200
Śr. błąd położenia badanego punktu szyny mp=0.003
|X(bieżąca)|Poprawka v|a wyr.|R wyr.|b wyr.|Yl|Yp|
|0.000|0.002|5.001|20.001|5.001|5.001|25.001|
|10.000|-0.004|4.999|20.005|4.999|4.999|25.003|
|20.000|0.002|5.001|20.001|5.001|5.001|25.001|

Wpasowanie osi średnich
R teoretyczne=20.000
Równanie osi y = 0.00000*x + 15.00100

|Nr|X(bieżąca)|Vl|Vp|
|A|0.000|0.000|0.000|
|B|10.000|0.002|-0.002|
|C|20.000|0.000|0.000|
|D|30.000|0.003|0.003|

R średnie=20.002

Poprawki wysokościowe
Hl max=10.005 Hp max=10.005

|Nr|X(bieżąca)|VHl|VHp|
|A|0.000|0.005|0.002|
|B|10.000|0.000|0.002|
|C|20.000|||
|D|30.000|0.004||
Hl średnie=10.002 Hp średnie=10.003
)");

    session.Setup().scale = 100;  // deviations are drawn that much larger
    driver.Press("SBSzkic");
    for (const char* call : {"Line 0 15.001 30 15.001", "Line 0 4.968 10 4.768", "Line 10 5.001 10 4.768 -2",
                             "Line 10 25.001 10 25.234 2", "Pkt 10 15.001 0 0 B (10.000)"})
        EXPECT_TRUE(sketch.Calls.contains(call)) << call;
    driver.Press("SBSzkicH");
    for (const char* call : {"Line -7 0 -7 30 Szyna prawa", "Line -0.5 0 0 10", "Line -7 10 -7.2 10 0.002"})
        EXPECT_TRUE(sketch.Calls.contains(call)) << call;
}

TEST_F(Suwnice, MillimetresAreDrawnAsMetres) {
    Open("TFSuwnice");
    driver.Fill("F1", "20000");
    AddStation("A 0 5000 20000 5000");
    AddStation("B 10 5000 20000 5000");
    driver.Press("SBSzkic");
    EXPECT_TRUE(sketch.Calls.contains("Line 0 25 10 25"));
}

TEST_F(Suwnice, AWrongLengthIsNamed) {
    const QString told = "Suma a + r + b nie pasuje do pozostałych stanowisk. Sprawdź te pomiary (1): ";
    const struct {
        double perMetre, r;  // metres, at the third of five stations
        QString told;
    } cases[] = {{1, 20.005, {}}, {1, 19.9, told + "3 (0.080)"}, {1000, 19.9, told + "3 (80.000)"}};
    for (const auto& c : cases) {
        Open("TFSuwnice");
        for (int i = 1; i <= 5; ++i)
            AddStation(QStringLiteral("%1 %2 %3 %4 %3")
                           .arg(i)
                           .arg(6 * i)
                           .arg(5 * c.perMetre)
                           .arg((i == 3 ? c.r : 20) * c.perMetre));
        driver.Press("SBPrint");
        EXPECT_EQ(driver.Told().join('|'), c.told);
        driver.Close();
    }
}

TEST_F(Suwnice, HeightsAloneAreReportedToo) {
    Open("TFSuwnice");
    AddStation("A 0 - - - 1500 1502");
    AddStation("B 10 - - - 1501 1499");
    driver.Press("SBPrint");
    EXPECT_EQ(driver.Told(), QStringList("Hl i Hp wyglądają na odczyty z łaty w milimetrach. Jeżeli tak jest, "
                                         "wybierz \"Odczyty z łaty\""));
    driver.Choose("TYP1", "Odczyty z łaty");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Za mało pełnych pomiarów (a,r,b)"));
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("Za mało pełnych pomiarów (a,r,b)"));
    EXPECT_TRUE(ReportText().contains("|A|0.000|1.000|3.000|")) << ReportText().join('\n').toStdString();
}
