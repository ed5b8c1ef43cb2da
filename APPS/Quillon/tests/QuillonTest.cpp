#include <gmock/gmock.h>

#include <QProcess>

#include "APPS/Fieldor/sketch/windows/CadHost.h"
#include "APPS/Fieldor/sketch/windows/tests/SketchFixture.h"
#include "PLATFORM/automation/Automation.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/TemporaryFiles.h"

namespace fieldor {
namespace {

using platform::HostValue;

// The fixtures go on to give the program another folder.
struct LoadedLibrary {
    LoadedLibrary() {
        platform::SetProgramFolder(BIN);
        EXPECT_TRUE(HasCadHost());
    }
};

struct Quillon : LoadedLibrary, Szkic {
    ~Quillon() override { StopHost(); }

    HostValue StartHost() {
        host.start(BIN "/standin", {"--as", "acad"});
        HostValue application;
        const auto answers = [&] {
            return platform::Try([&] { application = platform::Automation::The().Running("AutoCAD.Application"); });
        };
        if (!platform::Clock::The().WaitUntil(answers, 30'000))
            throw std::runtime_error("the stand-in does not answer");
        return application["ActiveDocument"];
    }
    void StopHost() {
        host.kill();
        host.waitForFinished();
    }

    QProcess host;
};

TEST_F(Quillon, TheSketchArrivesTheRightWayRoundAndAMissingHostIsTold) {
    DrawPlot();  // 1000 to 1040 north, 2000 to 2030 east
    const HostValue drawing = StartHost();
    driver.OnDialog("TTandemdetectFrm", [](platform::Driver& dialog) {
        EXPECT_TRUE(platform::Clock::The().WaitUntil([&] { return !dialog.IsOpen(); }, 20'000));
    });
    driver.Press("ExportTSBtn");
    EXPECT_EQ(driver.Told(), QStringList());

    cad::Ref<cad::ICadModelApplication> App;
    ASSERT_TRUE(GetCadModelApplication(App));
    const auto arrived = App->Get_ActiveDocument()->Get_ModelSpace();
    const cad::TCadPoint3D corner{2030, 1040};
    ASSERT_TRUE(arrived->GetClosestKeyPoint(corner, false));
    EXPECT_LT(arrived->GetClosestKeyPoint(corner, false)->DistanceHorizontal(corner), 0.001);
    EXPECT_TRUE(arrived->IsInsideRect({1950, 950}, {2080, 1090}));
    App = nullptr;

    const TerrainRect shown = szkic->Viewport.Window();
    const platform::HostArray middle = drawing("GetVariable", "VIEWCTR").Array();
    EXPECT_NEAR(middle[0].Number(), (shown.miny + shown.maxy) / 2, 0.01);
    EXPECT_NEAR(middle[1].Number(), (shown.minx + shown.maxx) / 2, 0.01);
    EXPECT_EQ(QDir(platform::TemporaryFolder()).entryList({"*.dxf"}), QStringList());

    StopHost();
    bool isTold = false;
    driver.OnDialog("TTandemrunerrFrm", [&](platform::Driver& dialog) { isTold = dialog.Close(); });
    driver.Press("ExportTSBtn");
    EXPECT_TRUE(isTold);
}

}  // namespace
}  // namespace fieldor
