#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/testing/KnownTerrain.h"

using namespace fieldor;

namespace {

struct KnownNetwork : KnownTerrain {
    void Type(const char* mode, const std::vector<platform::Driver::Cells>& rows) {
        driver.Open(KnownWindow::Find(QStringLiteral("TFEditWyr:") + mode)(session, &owner));
        for (const auto& row : rows) driver.FillRow("Grid", -1, row);
        driver.Close();
    }
    void Run(const char* routine, const QStringList& arguments = {}) {
        KnownRoutine::Find(routine)({session, &owner, arguments});
    }
};

}  // namespace

// From typed observations over approximate coordinates to stored points.
TEST_F(KnownNetwork, TheAdjustmentFindsThePoints) {
    for (const Conditions& c : kAllConditions) {
        SCOPED_TRACE(c.name);
        Use(c);
        session.Database().Execute("delete from DETAIL; delete from MASTER");
        for (const char* nr : {"1", "2", "3"}) Know(nr);
        std::vector<platform::Driver::Cells> sides, angles;
        for (const auto& [from, to] : {std::pair("1", "5"), {"2", "5"}, {"3", "6"}, {"5", "6"}, {"1", "6"}})
            sides.push_back({{"Nr", from}, {"Nr1", to}, {"F2", Level(from, to)}});
        for (const auto& [at, left, right] :
             {std::tuple("1", "2", "5"), {"1", "5", "6"}, {"5", "1", "6"}, {"3", "1", "6"}})
            angles.push_back({{"Nr", at}, {"Nr1", left}, {"Nr2", right}, {"F1", AngleAt(at, left, right)}});
        Type("ShowBoki", sides);
        Type("ShowKaty", angles);
        Run("ComputeApproxCoordinates");
        driver.Reply("Wykonać obliczenia", platform::Prompts::Answer::Yes);
        Run("RunNetworkAdjustment", {"0"});
        for (auto* window : owner.findChildren<platform::Form*>())
            if (window->isVisible()) driver.Use(*window);
        driver.Wait();
        driver.OnDialog("TDlgTypWyrPkt", [](platform::Driver& d) { d.Press("OK"); });
        driver.Press("BitBtn1");
        for (const char* nr : {"5", "6"}) ExpectFound(nr, false);
        driver.Close();
    }
}
