#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "PLATFORM/data/Query.h"

using namespace fieldor;

struct StoredResults : TaskFixture {
    StoredResults() {
        session.Setup().kolizja = kOverwrite;
        AddPoints({{"1", 100, 100, 10}, {"2", 200, 100, 11}, {"A", 0, 0, 20}, {"B", 0, 0, 21}});
    }
};

TEST_F(StoredResults, TheMeanOfTwoBenchmarksIsAHeight) {
    TaskWindow& window = Open("TFPorownXY");
    window.Ms[u"TYP1"].Set(2);
    driver.FillRow("Grid", -1, {{"Nr", "A"}, {"Nr1", "B"}});
    window.Dt.First();
    driver.Press("Zapisz uśredniony punkt");
    EXPECT_EQ(Stored("A"), "0 0 20.5");
}

TEST_F(StoredResults, ASpatialIntersectionKeepsItsHeight) {
    Open("TFWcieciep");
    FillHeader(driver, "N1=1 N2=2 F1=0 F3=50 F2=0 F4=50 X4=2 Y4=1 Nr1=w");
    driver.Reply("Zapisać go", platform::Prompts::Answer::No);
    ASSERT_TRUE(driver.Close());
    EXPECT_EQ(Count("select H3 from MASTER"), 12);
}

// Once, and only for what the window has shown as a point of that number.
TEST_F(StoredResults, WhoLeavesAPointUnsavedIsAsked) {
    using enum platform::Prompts::Answer;
    const struct {
        const char *window, *header, *asked = "", *stored = "";
    } cases[] = {
        {"TFWcieciel", "N1=1 N2=2 F1=60 F2=80 Nr1=w", "Punkt w jest", "136 148 0"},
        {"TFWpas3p", "N1=1 N2=2 N3=3 Nr1=w", "Punkt w jest", "150 150 0"},
        {"TFPrzecoo", "N1=1 N2=2 F1=60 F2=80 Nr1=v Nr2=w", "Punkt v jest", "136 148 0"},
        {"TFWcieciel", "N1=1 N2=2 F1=60 F2=80"},        // no number
        {"TFWcieciel", "N1=1 N2=2 F1=60 Nr1=w"},        // not computed yet
        {"TFWcieciel", "N1=1 N2=2 F1=60 F2=80 Nr1=3"},  // checks a known point
    };
    AddPoints({{"3", 200, 200}});
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.window) + ' ' + c.header);
        for (const auto answer : {No, Yes}) {
            Open(c.window);
            FillHeader(driver, c.header);
            driver.Told();
            if (*c.asked) driver.Reply(c.asked, answer);
            EXPECT_TRUE(driver.Close());
            EXPECT_EQ(Stored("w"), answer == Yes ? c.stored : "");
        }
        platform::Query(session.Database(), "delete from POINTS where Nr in ('v', 'w')").Execute();
    }
}

TEST_F(StoredResults, WhoLeavesARenamedMeanIsAskedOnce) {
    AddPoints({{"1a", 100.02, 100, 10}});
    Open("TFSrednia");
    FillHeader(driver, "N1=w");
    for (const char* nr : {"1", "1a"}) driver.FillRow("Grid", -1, {{"Nr", nr}});
    driver.Press("SBCalc");
    driver.Fill("N1", "v");
    driver.Reply("Zmieniono dane", platform::Prompts::Answer::No);
    EXPECT_TRUE(driver.Close());
    EXPECT_EQ(Stored("w") + Stored("v"), "100.01 100 10");
}

TEST_F(StoredResults, APointMeasuredTwiceInATaskIsNotSaidToStay) {
    AddPoints({{"3", 200, 200}});
    Open("TFDomiar");
    FillHeader(driver, "N1=1 N2=2");
    for (const char* chainage : {"20", "20.005"}) driver.FillRow("Grid", -1, {{"Nr", "w"}, {"F1", chainage}});
    driver.Reply("Zacząć od 3 nowe zadanie ?", platform::Prompts::Answer::No);
    driver.Fill("N2", "3");
    driver.Reply("Zmieniono dane", platform::Prompts::Answer::Yes);
    driver.Close();
    EXPECT_EQ(Stored("w"), "114.146 114.146 0");
    EXPECT_EQ(driver.Told(), QStringList());
}

TEST_F(StoredResults, WhoCorrectsBothEndsOfALineKeepsItsTask) {
    AddPoints({{"3", 200, 200}, {"4", 300, 200}, {"1a", 100, 100, 10}});
    const struct {
        const char* header;
        QStringList starts;
        const char* stored;
    } cases[] = {{"N1=3 N2=4", {"3", "4"}, "220 200 0"},
                 {"N1=1a N2=4", {"4"}, "117.889 108.944 0"}};  // 1a is only another number of 1
    for (const auto& c : cases) {
        Open("TFDomiar");
        FillHeader(driver, "N1=1 N2=2");
        driver.FillRow("Grid", -1, {{"Nr", "w"}, {"F1", "20"}});
        for (const QString& start : c.starts)
            driver.Reply("Zacząć od " + start + " nowe zadanie ?", platform::Prompts::Answer::No);
        FillHeader(driver, c.header);
        driver.Reply("Zmieniono dane", platform::Prompts::Answer::Yes);
        driver.Close();
        EXPECT_EQ(Stored("w"), c.stored);
    }
}

TEST_F(StoredResults, OneDistanceCanBeDeleted) {
    TaskWindow& window = Open("TFOdlAz");
    for (int row : {0, 1}) driver.FillRow("Grid", -1, {{"N1", row ? "2" : "1"}, {"N2", row ? "1" : "2"}});
    window.Ms.First();
    driver.Press("Kasujwiersz1");
    EXPECT_EQ(Count("select sum(N1) from MASTER"), 2);
}
