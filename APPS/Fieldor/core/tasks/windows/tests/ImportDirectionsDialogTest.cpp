#include "APPS/Fieldor/core/tasks/windows/ImportDirectionsDialog.h"

#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

using namespace fieldor;
using platform::Driver;

struct ImpKier : TaskFixture {
    std::optional<ObservationImport> Ask(TDlgImpKier::Kind kind, std::function<void(Driver&)> work) {
        driver.OnDialog("TDlgImpKier", std::move(work));
        return session.The<TDlgImpKier>().Ask(kind);
    }
};

TEST_F(ImpKier, LimitsCountWithAveragingOnly) {
    const auto plain = Ask(TDlgImpKier::Directions, [](Driver& d) {
        EXPECT_FALSE(d.Find("MaxDHz").isVisible());
        EXPECT_FALSE(d.Find("WagujCB").isVisible());
        d.Choose("Typ", "Wszystkie pomiary");
        d.Press("OK");
    });
    EXPECT_TRUE(plain->all);
    EXPECT_FALSE(plain->average);

    const auto heights = Ask(TDlgImpKier::HeightDifferences, [&](Driver& d) {
        d.Check("Usredniaj");
        d.Check("WagujCB");
        d.Fill("MaxDh", "ok. 1");
        d.Press("OK");
        EXPECT_EQ(driver.Told(), QStringList("'ok. 1' nie jest liczbą"));
        EXPECT_TRUE(d.IsOpen());
        if (qEnvironmentVariableIsSet("PICTURES")) d.Picture(qEnvironmentVariable("PICTURES") + "/DlgImpKier.png");
        d.Fill("MaxDh", "0,015");
        d.Press("OK");
    });
    EXPECT_TRUE(heights->weighted);
    EXPECT_EQ(heights->maxDh, 0.015);
    EXPECT_EQ(heights->maxDHz, 0.002);
    EXPECT_FALSE(Ask(TDlgImpKier::Directions, [](Driver& d) { d.Press("Anuluj"); }));
}
