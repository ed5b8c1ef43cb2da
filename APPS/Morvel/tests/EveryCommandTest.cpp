#include <QDir>

#include "APPS/Morvel/base/testing/TestMorvel.h"
#include "APPS/Morvel/shell/MainWindow.h"
#include "COMMON/GisCommons/services/testing/LocalServices.h"
#include "PLATFORM/ui/testing/WillingUser.h"

using namespace cad::standin;

namespace morvel {
namespace {

// Its user turns down whatever the host asks, so that no command waits for ever.
struct ImpatientHost : TestHost {
    explicit ImpatientHost(const Road& road) : TestHost(road) {
        AwaitUser = [this] { FromUser(kEscape); };
    }
    void Wait(int milliseconds) override {
        user = {kEscape};
        TestHost::Wait(milliseconds);
        user.clear();
    }
};

TEST(EveryCommand, RunsToItsEndAndLeavesTheProgramUsable) {
    const QTemporaryDir dir;
    const QString configuration = dir.filePath("Mapa.cfg");
    ASSERT_TRUE(QFile::copy(ShippedConfiguration(), configuration));
    ASSERT_TRUE(QFile::link(ShippedFolder() + "/Mapa2021", dir.filePath("Mapa2021")));
    UseShippedProjections(dir.path());
    const gis::LocalServices services;
    ImpatientHost host(kAcad);
    platform::WillingUser user({TEST_DATA "/../sample/Olszynek.gml", configuration});
    TMorvelFrm window;
    ASSERT_TRUE(window.LoadConfiguration(configuration));
    window.show();

    for (const auto& [path, action] : platform::CommandsOf(window.MainMenus())) {
        if (path.endsWith("Wyjście") || path.contains("Styl kolorów")) continue;
        SCOPED_TRACE(path.toStdString());
        user.Give(*action);
        EXPECT_TRUE(window.centralWidget()->isEnabled());
        EXPECT_FALSE(cad::Bridge().BatchMode || cad::Bridge().GroupActive);
    }
}

}  // namespace
}  // namespace morvel
