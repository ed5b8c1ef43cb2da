#include "APPS/Fieldor/core/tasks/testing/KnownTerrain.h"
#include "PLATFORM/text/Numbers.h"

using namespace fieldor;

namespace {
using KnownArea = KnownTerrain;
}

// By Heron's formula, from the sides that a tape would measure.
TEST_F(KnownArea, APlotIsAsLargeAsItsSidesMakeIt) {
    const auto read = [](const QString& shown) { return *platform::ReadNumber(shown, platform::DecimalMark::Either); };
    for (const Conditions& c : kAllConditions) {
        if (c.system == 6) continue;  // there, areas stay on the map
        SCOPED_TRACE(c.name);
        Use(c);
        session.Setup().ndigpl = 2;
        for (const char* nr : {"1", "2", "3"}) Know(nr);
        const double a = read(Level("1", "2")), b = read(Level("2", "3")), d = read(Level("3", "1"));
        const double s = (a + b + d) / 2, area = std::sqrt(s * (s - a) * (s - b) * (s - d));
        Open("TFPole");
        driver.FillRow("Grid", -1, {{"Name", "7"}, {"Str", "1 2 3"}});
        EXPECT_NEAR(read(driver.Cell("Grid", 0, "Area")), area, 0.05);
        driver.Close();
    }
}
