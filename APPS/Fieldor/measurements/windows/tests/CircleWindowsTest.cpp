#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Prompts;

namespace {

struct CircleWindows : TaskFixture {
    CircleWindows() { AddPoints({{"1", 0, 0}, {"2", 0, 10}, {"3", 10, 0}, {"4", 10, 10}, {"5", 0, 25}}); }
};

}  // namespace

TEST_F(CircleWindows, StoreTheirPoints) {
    constexpr char kCrossing[] = "OK, Następne przecięcie ?", kOther[] = "OK, Następne obliczenia ?";
    const struct {
        const char *window, *header, *next;
        std::vector<std::string> stored;
    } cases[] = {
        {"TFPrzecpo", "N1=1 N2=2 N3=1 F3=5", kCrossing, {"0 5 0", "0 -5 0"}},
        {"TFPrzecpo", "N1=1 N2=2 F1=-3 F2=-100 N3=1 F3=5", kCrossing, {"4 -3 0", "-4 -3 0"}},
        {"TFPrzecoo", "N1=1 N2=2 F1=6 F2=8", kCrossing, {"4.8 3.6 0", "-4.8 3.6 0"}},
        {"TFWpas3p", "N1=1 N2=2 N3=3", kOther, {"5 5 0"}},
        {"TFWpas2r", "N1=1 N2=2 N3=1 N4=3 F5=3", kOther, {"3 3 0", "0 3 0", "3 0 0"}},
        {"TFStPO", "N1=1 F1=15 N2=5", kOther, {"12 9 0", "-12 9 0"}},
        {"TFStRO", "N1=1 N2=2 N3=4 F3=2", kOther, {"8 10 0", "12 10 0"}},
        {"TFStoo", "N1=1 N2=2 F1=3 F2=3", kOther, {"3 0 0", "3 10 0"}},
        {"TFStoo", "N1=1 N2=5 F1=10 F2=-5", kOther, {"8 6 0", "-4 22 0"}},
    };
    int nr = 100;
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.window) + ' ' + c.header);
        Open(c.window);
        FillHeader(driver, c.header);
        const int first = nr;
        for (size_t i = 1; i <= c.stored.size(); ++i) driver.Fill("Nr" + QString::number(i), QString::number(++nr));
        driver.Reply(c.next, Prompts::Answer::No);
        driver.Press("SaveBtn");
        for (size_t i = 0; i < c.stored.size(); ++i)
            EXPECT_EQ(Stored(QString::number(first + 1 + int(i))), c.stored[i]) << i;
        if (const QString folder = qEnvironmentVariable("PICTURES"); !folder.isEmpty())
            driver.Picture(folder + u'/' + QString::fromLatin1(c.window) + ".png");
        driver.Close();
    }
}

TEST_F(CircleWindows, AnUnnamedPointIsNotStored) {
    Open("TFPrzecoo");
    FillHeader(driver, "N1=1 N2=2 F1=6 F2=8 Nr2=100");
    driver.Reply("OK, Następne przecięcie ?", Prompts::Answer::No);
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("100"), "-4.8 3.6 0");
    EXPECT_EQ(Count("select count(*) from POINTS"), 6);
}

TEST_F(CircleWindows, NothingIsStoredWithoutACircle) {
    Open("TFStPO");
    FillHeader(driver, "N1=1 N2=5 Nr1=100 Nr2=101");
    driver.Told();
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Wprowadź promień okręgu"));
    EXPECT_EQ(Stored("100"), "");
}

TEST_F(CircleWindows, TheRadiusFollowsItsPoints) {
    Open("TFWpas3p");
    FillHeader(driver, "N1=1 N2=2 N3=3 Nr1=100");
    EXPECT_EQ(driver.Text("F1"), "7.07");
    driver.Reply("OK, Następne obliczenia ?", Prompts::Answer::No);
    driver.Press("SBCalc");
    driver.Close();
    session.Setup().kolizja = kOverwrite;
    AddPoints({{"2", 0, 24}});
    EXPECT_TRUE(RunInBatch("W3P", 1, "SBCalc"));
    EXPECT_EQ(Stored("100"), "5 12 0");
    EXPECT_EQ(Count("select F1 from MASTER"), 13);

    Open("W3P", 1);
    driver.Fill("N3", "5");
    EXPECT_EQ(driver.Text("F1"), "");
}

TEST_F(CircleWindows, ReportAndSketchShowTheTask) {
    Open("TFWpas2r");
    FillHeader(driver, "N1=1 N2=2 F1=1 N3=1 N4=3 F5=3 Nr1=100,gr Nr2=101");
    driver.Press("SBPrint");
    EXPECT_EQ(ReportText().join('\n').toStdString(), R"(
Wpasowanie okręgu w dwie proste

|NUMERY  PUNKTÓW|WSP. X|WSP. Y|PRZES./OBRÓT|
|P1             1|0.00|0.00|1.00|
|K1             2|0.00|10.00||
|P2             1|0.00|0.00||
|K2             3|10.00|0.00||
|Środek       100|2.00|3.00|R         3.00|
|Pt st.       101|-1.00|3.00||
|Pt st.|2.00|0.00||

)");
    driver.Press("SBSzkic");
    EXPECT_EQ(sketch.Calls.join('\n').toStdString(), R"(dotted
LineAz -1 0 100
LineAz 0 0 0
solid
Line 0 0 0 10
Line 10 0 0 0
Pkt 0 0 0 1 1
Pkt 0 10 0 1 2
Pkt 0 0 0 1 1
Pkt 10 0 0 1 3
Pkt 2 3 0 0 100,gr
Pkt -1 3 0 0 101
Pkt 2 0 0 0
Okrag 2 3 3)");
}
