#include "APPS/Fieldor/core/tasks/testing/KnownTerrain.h"
#include "PLATFORM/text/Numbers.h"

using namespace fieldor;
using platform::Prompts;

namespace {

struct KnownPoints : KnownTerrain {
    using Header = std::vector<std::pair<const char*, QString>>;
    void Finds5(const char* kind, const char* code, const Header& header, bool withHeight = false) {
        SCOPED_TRACE(testing::Message() << now.name << ' ' << kind);
        TaskWindow& window = Open(kind);
        if (withHeight) driver.Choose("TYP1", "Kąt pionowy");
        for (const auto& [column, text] : header) driver.Fill(column, text);
        driver.Fill("Nr1", "5");
        driver.Reply("OK, Następne", Prompts::Answer::No);
        driver.Press("SBCalc");
        EXPECT_EQ(driver.Told(), QStringList());
        ExpectFound("5", withHeight);
        const auto id = window.Ms.Id();
        driver.Close();
        EXPECT_TRUE(RunInBatch(code, id, "SBCalc"));
        ExpectFound("5", withHeight);
    }
};

}  // namespace

TEST_F(KnownPoints, IntersectionsFindThem) {
    for (const Conditions& c : kAllConditions) {
        Use(c);
        for (const char* nr : {"1", "2", "3", "4"}) Know(nr);
        // 5 lies to the right of the way from 1 to 2
        Finds5("TFWcieciel", "WCL", {{"N1", "1"}, {"N2", "2"}, {"F1", Level("1", "5")}, {"F2", Level("2", "5")}});
        Finds5("TFWcieciek", "WCK",
               {{"N1", "2"}, {"N2", "1"}, {"F1", AngleAt("2", "5", "1")}, {"F2", AngleAt("1", "2", "5")}});
        Finds5("TFWcieciew", "WCW",
               {{"N1", "1"},
                {"N2", "2"},
                {"N3", "3"},
                {"F1", Azimuth("5", "1", 1)},
                {"F2", Azimuth("5", "2", 1)},
                {"F3", Azimuth("5", "3", 1)}});
        Finds5("TFWcieciem", "WCM",
               {{"N1", "1"},
                {"N2", "2"},
                {"F1", Level("5", "1")},
                {"F2", Level("5", "2")},
                {"F4", Azimuth("5", "1", 1)},
                {"F3", Azimuth("5", "2", 1)}});
        Finds5("TFWciecieb", "WCB",
               {{"N1", "1"}, {"N2", "2"}, {"F1", AngleAt("5", "1", "2")}, {"F2", Level("5", "1")}});
        Finds5("TFWcieciep", "WCP",
               {{"N1", "2"},
                {"N2", "1"},
                {"F1", Azimuth("2", "5", 1)},
                {"F3", Azimuth("2", "1", 1)},
                {"F2", Azimuth("1", "2", 2)},
                {"F4", Azimuth("1", "5", 2)},
                {"X4", Vertical("2", "5")},
                {"Y4", Vertical("1", "5")}},
               true);
    }
}

TEST_F(KnownPoints, MeasuresToThemAndBack) {
    const auto read = [](const QString& shown) { return *platform::ReadNumber(shown, platform::DecimalMark::Either); };
    for (const Conditions& c : kAllConditions) {
        SCOPED_TRACE(c.name);
        Use(c);
        for (const char* nr : {"1", "4", "5"}) Know(nr);
        session.Setup().ndig = session.Setup().ndigkt = 6;

        Open("TFRzutowanie");
        FillHeader(driver, "N1=1 N2=4");
        driver.FillRow("Grid", -1, {{"Nr", "5"}});
        const QString along = driver.Cell("Grid", 0, "F1"), aside = driver.Cell("Grid", 0, "F2");
        EXPECT_NEAR(std::hypot(read(along), read(aside)), read(Level("1", "5")), 0.001);
        driver.Close();
        Open("TFDomiar");
        FillHeader(driver, "N1=1 N2=4");
        driver.FillRow("Grid", -1, {{"Nr", "5"}, {"F1", along}, {"F2", aside}});
        ExpectFound("5", false);
        driver.Close();

        Know("5");
        Open("TFKierunki");
        FillHeader(driver, "N1=1 N2=4 F1=" + Azimuth("1", "4", 1));
        driver.FillRow("Grid", -1, {{"Nr", "5"}});
        EXPECT_NEAR(read(driver.Cell("Grid", 0, "F1")), read(Azimuth("1", "5", 1)), 5e-6);
        EXPECT_NEAR(read(driver.Cell("Grid", 0, "F2")), read(Level("1", "5")), 0.0001);
        driver.Close();
    }
}
