#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "PLATFORM/data/Query.h"

using namespace fieldor;

struct StoredResults : TaskFixture {
    StoredResults() {
        session.Setup().kolizja = 0;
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

TEST_F(StoredResults, AReportNamesAPointThatWasTypedAnew) {
    for (const char* offset : {"-5", "5"}) {  // the first one stood on the wrong side
        Open("TFDomiar");
        FillHeader(driver, "N1=1 N2=2");
        driver.FillRow("Grid", -1, {{"Nr", "w"}, {"F1", "20"}, {"F2", offset}});
        driver.Close();
    }
    Open("TFDomiar");
    FillHeader(driver, "N1=1 N2=2");
    for (const char* offset : {"-5", "5"}) driver.FillRow("Grid", -1, {{"Nr", "v"}, {"F1", "20"}, {"F2", offset}});
    driver.Close();
    for (const char* rises : {" X4=20 Y4=19", " X4=2 Y4=1"}) {
        Open("TFWcieciep");
        FillHeader(driver, QString("N1=1 N2=2 F1=0 F3=50 F2=0 F4=50 Nr1=h") + rises);
        driver.Reply("Następne", platform::Prompts::Answer::No);
        driver.Press("SaveBtn");
        driver.Close();
    }
    for (const auto& [type, task, named] : {std::tuple{"DOM", 1, "usuń je (1): w"},
                                            {"DOM", 2, ""},
                                            {"DOM", 3, "usuń je (1): v"},
                                            {"WCP", 4, "usuń je (1): h"},
                                            {"WCP", 5, ""}}) {
        Open(type, task);
        driver.Press("SBPrint");
        EXPECT_EQ(std::exchange(session.Mesg().Lines, {}).join(' ').right(14), named) << task;
        driver.Close();
    }

    Open("TFTransfo");
    FillHeader(driver, "X1=0 Y1=0 X2=0 Y2=0 F1=0 F2=1 F4=50");
    driver.FillRow("Grid", -1, {{"Nr", "h"}, {"Nr1", "h"}});
    driver.Close();
    session.Mesg().Lines.clear();
    Open("WCP", 5);
    driver.Press("SBPrint");
    EXPECT_EQ(session.Mesg().Lines, QStringList()) << "it was moved to another system of heights";
}

// Once, and only for what the window has shown as a point of that number.
TEST_F(StoredResults, WhoLeavesAPointUnsavedIsAsked) {
    using enum platform::Prompts::Answer;
    const struct {
        const char *window, *header, *asked = "", *stored = "";
    } cases[] = {
        {"TFWcieciel", "N1=1 N2=2 F1=60 F2=80 Nr1=w", "Punkt w jest", "136 148 0"},
        {"TFWpas3p", "N1=1 N2=2 N3=3 Nr1=w", "Punkt w jest", "150 150 0"},
        {"TFPrzecoo", "N1=1 N2=2 F1=60 F2=80 Nr1=v Nr2=w", "Punkty v, w są", "136 148 0"},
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
    for (const char* chainage : {"20", "30"}) driver.FillRow("Grid", -1, {{"Nr", "w"}, {"F1", chainage}});
    driver.Reply("Zacząć od 3 nowe zadanie ?", platform::Prompts::Answer::No);
    driver.Fill("N2", "3");
    driver.Reply("Zmieniono dane", platform::Prompts::Answer::Yes);
    driver.Close();
    EXPECT_EQ(Stored("w"), "121.213 121.213 0");
    EXPECT_EQ(driver.Told(), QStringList());
}

TEST_F(StoredResults, WhoCorrectsBothEndsOfALineIsAskedOnce) {
    AddPoints({{"3", 200, 200}, {"4", 300, 200}, {"1a", 100, 100, 10}});
    const struct {
        const char *header, *question, *stored;
    } cases[] = {{"N1=3 N2=4", "Zacząć od 3 nowe zadanie ?", "220 200 0"},
                 {"N1=1a N2=4", "Zacząć od 4 nowe zadanie ?", "117.889 108.944 0"}};  // 1a is only another number of 1
    for (const auto& c : cases) {
        Open("TFDomiar");
        FillHeader(driver, "N1=1 N2=2");
        driver.FillRow("Grid", -1, {{"Nr", "w"}, {"F1", "20"}});
        driver.Reply(c.question, platform::Prompts::Answer::No);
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
