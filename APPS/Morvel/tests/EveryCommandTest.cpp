#include <QDir>

#include "APPS/Morvel/base/testing/TestMorvel.h"
#include "APPS/Morvel/shell/MainWindow.h"
#include "COMMON/CAD/bridge/windows/BridgeSession.h"
#include "COMMON/GisCommons/services/testing/LocalServices.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/testing/WillingUser.h"

using namespace cad::standin;

namespace morvel {
namespace {

constexpr int kShares = 4;  // of the commands, for each of two hosts
const QString kSample = TEST_DATA "/../sample/Olszynek.gml";

// Its user does what he has in mind for as long as he is asked, and then turns everything down, so that no command
// waits for ever.
struct WillingHost : TestHost {
    explicit WillingHost(const Road& road) : TestHost(road) {
        AwaitUser = [this] { FromUser(Next()); };
    }
    void Wait(int milliseconds) override {
        TestHost::Wait(milliseconds);
        if (AsksUser()) FromUser(Next());
    }
    Input Next() { return done < plan.size() ? plan[done++] : kEscape; }

    // On the first line of that layer, a third of the way along the side.
    Input ClickOn(const QString& layer, size_t side) const {
        for (const Ref& entity : drawing.entities)
            if (const auto points = entity->Points(); entity->Get(8).Text() == layer && points.size() > side + 1)
                return Click((2 * points[side].x + points[side + 1].x) / 3,
                             (2 * points[side].y + points[side + 1].y) / 3);
        throw std::runtime_error("no line on " + layer.toStdString());
    }

    std::vector<Input> plan;
    size_t done = 0;
};

// The whole program, and the sample street as new for every command.
struct EveryCommand : testing::TestWithParam<std::tuple<Road, int>> {
    void SetUp() override {
        ASSERT_TRUE(QFile::copy(ShippedConfiguration(), configuration));
        ASSERT_TRUE(QFile::link(ShippedFolder() + "/Mapa2021", dir.filePath("Mapa2021")));
        ASSERT_TRUE(platform::WriteFile(points, "1 5796200.25 7483500.50 118.20\n2 5796210.75 7483520.25 118.45\n"));
        ASSERT_TRUE(window.LoadConfiguration(configuration));
        services.AddParcel({"1", {{gis::LocalServices::Rectangle(-22000, 3000, -12000, 13000)}}});  // the whole town
        window.show();
        window.OpenFile(points);
        window.OpenFile(kSample);
        host.Save(street);
        const Input a = host.ClickOn("EGBU", 0), b = host.ClickOn("EGBU", 1), c = host.ClickOn("EGBU", 2),
                    d = host.ClickOn("EGBU", 3);
        host.plan = {a, b, c, d, kReset, a, c, b, kReset, d, kReset};
    }

    void StartAnew() {
        ASSERT_TRUE(QFile::copy(street, dir.filePath(QString::number(++copies) + ".dxf")));
        host.Open(dir.filePath(QString::number(copies) + ".dxf"));
        host.FromUser(host.plan.front());  // selects the building
        Morvel().SetActiveTemplate(Morvel().Templates().GetItemByCode("EGBU"), true, true);
        host.done = 0;
    }

    const QTemporaryDir dir;
    const QString configuration = dir.filePath("Mapa.cfg"), points = dir.filePath("punkty.txt"),
                  street = dir.filePath("ulica.dxf");
    const bool hasProjections = (UseShippedProjections(dir.path()), true);
    gis::LocalServices services;
    const cad::BridgeSession bridge;  // its dialogs
    WillingHost host{std::get<Road>(GetParam())};
    platform::WillingUser user{{kSample, configuration, points, street}};
    TMorvelFrm window;
    int copies = 0;
};

TEST_P(EveryCommand, IsBuiltRunsToItsEndAndLeavesTheProgramUsable) {
    const auto commands = platform::CommandsOf(window.MainMenus());
    for (size_t i = std::get<int>(GetParam()); i < commands.size(); i += kShares) {
        const auto& [path, action] = commands[i];
        if (path.endsWith("Wyjście") || path.contains("Styl kolorów")) continue;
        SCOPED_TRACE(path.toStdString());
        StartAnew();
        EXPECT_TRUE(action->isEnabled()) << "grey, because nobody has built it";
        user.Give(*action);
        while (host.AsksUser() && host.done < host.plan.size()) host.FromUser(host.Next());  // the host's own tool
        EXPECT_EQ(std::exchange(host.gaps, {}).join('\n').toStdString(), "");
        EXPECT_TRUE(window.centralWidget()->isEnabled());
        EXPECT_FALSE(cad::Bridge().BatchMode || cad::Bridge().GroupActive);
    }
}

INSTANTIATE_TEST_SUITE_P(Menus, EveryCommand,
                         testing::Combine(testing::Values(kAcad, kUstn8), testing::Range(0, kShares)),
                         [](const auto& info) {
                             return std::get<Road>(info.param).name + ("_" + std::to_string(std::get<int>(info.param)));
                         });

}  // namespace
}  // namespace morvel
