#include "APPS/Fieldor/areas/terrain/windows/tests/Volumes.h"

using namespace fieldor;
using Answer = platform::Prompts::Answer;

TEST_F(Volumes, PointsOfASectionInAWrongOrderAreTold) {
    const struct {
        const char* points;
        bool isTold;
    } cases[] = {{"1,5,3", false}, {"3,5,1", false}, {"5,1,3", true}, {"1,3,5", true}, {"1,5,3,1", false}};
    for (const auto& c : cases) {
        Open("TFPrzekroj");
        driver.Fill("F3", "100");
        driver.FillRow("Grid", -1, {{"Area", "10"}, {"Str", c.points}});
        driver.Press("SBCalc");
        const QStringList told = driver.Told().filter("nie stoją po kolei");
        EXPECT_EQ(told.value(0).endsWith("Przekroje (1): 10.00"), c.isTold) << c.points;
        driver.Close();
    }
}

TEST_F(Volumes, AChainageThatBeliesThePlaceOfItsSectionIsTold) {
    // Above the terrain, back to where these outlines began.
    AddPoints({{"6", 1000.03, 1000, 102}, {"7", 1060, 1000, 101}, {"8", 1060, 1030, 101}, {"9", 1060.03, 1000, 102}});
    AddPoints({{"10", 1070, 1000, 101}});
    const struct {
        const char *first, *chainage, *points;
        bool isTold;
    } cases[] = {{"1,4", "40", "2,3", false},     {"1,4", "50", "2,3", true},
                 {"1,4", "30", "2,3", true},      {"1,4", "30", "1,4", false},    // in one place
                 {"1,4,6", "70", "7,8,9", false}, {"1,4", "90", "7,10", false}};  // around a bend
    for (const auto& c : cases) {
        Open("TFPrzekroj");
        driver.Fill("F3", "100");
        driver.FillRow("Grid", -1, {{"Area", "10"}, {"Str", c.first}});
        driver.FillRow("Grid", -1, {{"Area", c.chainage}, {"Str", c.points}});
        driver.Press("SBCalc");
        EXPECT_EQ(driver.Told().filter("inna niż według kilometrażu").size(), c.isTold) << c.chainage << c.points;
        driver.Close();
    }
}

// Older versions ended a section at the second comma.
TEST_F(Volumes, AStoredVolumeThatGrowsByPointsBehindAGapIsNamed) {
    Open("TFPrzekroj");
    driver.FillRow("Grid", -1, {{"Area", "10"}, {"Str", "1,,4"}});
    driver.FillRow("Grid", -1, {{"Area", "30"}, {"Str", "1,4"}});
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList());
    session.Database().Execute("update MASTER set F2 = 5");
    driver.Close();
    driver.Reply("odświeżyć", Answer::No);
    Open("PRZ", Count("select ID from MASTER where Type = 'PRZ'"));
    for (int times = 0; times < 2; ++times) driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(),
              QStringList("Objętość była inna (5.00): teraz liczą się też punkty za pustym miejscem w obwodnicy"));
}

TEST_F(Volumes, AVolumeBelongsToItsSections) {
    TaskWindow& window = Open("TFPrzekroj");
    driver.Fill("F3", "100");
    driver.FillRow("Grid", -1, {{"Area", "10"}, {"Str", "1,4"}});
    driver.FillRow("Grid", -1, {{"Area", "30"}, {"Str", "2,5,4"}});
    driver.Press("SBCalc");
    const double volume = 20 * (30 + 4 * std::hypot(30, 30)) / 2;
    EXPECT_NEAR(*window.Ms[u"F2"].Number(), volume, 0.01);

    const QString shown = driver.Text("F2");
    driver.Press("SBPrint");
    EXPECT_TRUE(Reported("Objętość: \t" + shown + " m3"));
    for (const double height : {108, 107}) {
        AddPoints({{"5", 1015, 1015, height}});
        driver.Reply("Objętość jest inna niż z obecnych punktów, odświeżyć ?", platform::Prompts::Answer::Yes);
        driver.Enter("F3");
        driver.Enter("Grid");
        EXPECT_EQ(driver.Text("F2") == shown, height == 107);
    }

    driver.FillRow("Grid", 0, {{"Area", ""}});
    EXPECT_EQ(driver.Text("F2"), "");
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Brak kilometrażu przekroju"));  // it doesn't count from 0
    driver.FillRow("Grid", 0, {{"Area", "10"}});
    driver.FillRow("Grid", -1, {{"Str", "2,F"}});
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Brak kilometrażu przekroju"));
    driver.FillRow("Grid", 2, {{"Area", "50"}});
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Brak wysokości punktu F"));
    driver.FillRow("Grid", 2, {{"Area", "20"}, {"Str", "1,4"}});  // was forgotten
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Told(), QStringList("Przekrój 20.00 stoi w tabeli za przekrojem 30.00, dlatego objętość jest "
                                         "fałszywa: popraw kilometraż lub kolejność wierszy"));
    window.Dt.GoToRow(2);
    driver.Press("&Kasuj wiersz");
    driver.Press("SBCalc");
    EXPECT_NEAR(*window.Ms[u"F2"].Number(), volume, 0.01);
    driver.Fill("F3", "101");
    EXPECT_EQ(driver.Text("F2"), "");
    EXPECT_EQ(driver.Told(), QStringList());
    driver.Fill("F3", "110");
    driver.Press("SBCalc");
    EXPECT_TRUE(driver.Told().value(0).endsWith("a pod nim brakuje 5245.58 m3"));
}
