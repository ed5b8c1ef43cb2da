#include <gtest/gtest.h>

#include <QApplication>

#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "APPS/Fieldor/sample/SampleJob.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/testing/Print.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/testing/WillingUser.h"

using namespace fieldor;
using platform::CommandsOf;

namespace {

constexpr int kShares = 4;  // of the commands, for as many processes

// The whole program, and the sample job as new for every command.
struct EveryCommand : testing::TestWithParam<int> {
    const QTemporaryDir dir;
    const QString sample = dir.filePath("Olszynek"), points = dir.filePath("punkty.txt");
    const bool isOwnFolder = (platform::SetProgramFolder(dir.path()), qputenv("HOME", dir.path().toUtf8()));
    platform::WillingUser user{{points}};

    void SetUp() override {
        ASSERT_TRUE(MakeSampleJob(TEST_DATA "/../sample/Olszynek.txt", sample));
        ASSERT_TRUE(platform::WriteFile(points, "9001 5785010.12 7500020.34 118.20 OSP\r\n"));
        QDir::setCurrent(dir.path());
    }
    ~EveryCommand() override { QDir::setCurrent("/"); }

    QString CopyOfSample(int number) const {
        const QString copy = sample + QString::number(number);
        std::filesystem::copy(sample.toStdString(), copy.toStdString(), std::filesystem::copy_options::recursive);
        return copy;
    }
};

}  // namespace

TEST_P(EveryCommand, IsBuiltAndRunsToItsEnd) {
    Session session;
    TMainForm main(session);
    ASSERT_TRUE(main.OpenJob(sample));
    const auto commands = CommandsOf(main.MainMenus());
    QStringList unbuilt;
    for (int i = GetParam(); i < int(commands.size()); i += kShares) {
        const auto& [path, action] = commands[i];
        if (main.PathOf(*action).isEmpty() || path.endsWith("Wyjście")) continue;  // recent jobs, open windows
        SCOPED_TRACE(path.toStdString());
        main.show();
        ASSERT_TRUE(main.OpenJob(CopyOfSample(i)));
        QApplication::setActiveWindow(&main);
        if (path.startsWith("&Okno")) user.Give(*main.Command("&System>&Menedżer zadań"));
        if (!action->isEnabled()) unbuilt << path;
        user.Give(*action);
        // A window that the command opened calculates and reports with whatever it shows.
        for (const char* name : {"SBCalc", "SBPrint"})
            if (const platform::Form* window = main.ActiveChild())
                if (auto* button = window->findChild<QAbstractButton*>(name)) button->click();
        ASSERT_TRUE(main.CloseChildren());
    }
    EXPECT_EQ(unbuilt, QStringList()) << "grey, because nobody has built them";
}

INSTANTIATE_TEST_SUITE_P(Menus, EveryCommand, testing::Range(0, kShares));
