#include <gtest/gtest.h>

#include "COMMON/GisCommons/application/HalvaneApplication.h"
#include "COMMON/GisCommons/application/RecentFiles.h"
#include "COMMON/GisCommons/application/UpdatesChecker.h"
#include "COMMON/Misc/internet/Internet.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/testing/LocalServer.h"
#include "PLATFORM/testing/ScriptedPrompts.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/DialogTexts.h"

using namespace gis;
using Answer = platform::Prompts::Answer;

namespace {

struct Application : testing::Test {
    const QTemporaryDir dir;
    platform::ScriptedPrompts user;
    platform::LocalServer server;
    std::optional<QByteArray> offer;
    QStringList opened;

    Application() {
        platform::SetProgramFolder(dir.path());
        QCoreApplication::setApplicationName("N");
        QCoreApplication::setApplicationVersion("2.5");
        QFile::remove(misc::GetAppIniFileName());
        misc::AppIniWriteString("Updates", "Address", server.Address() + "/upd");
        InitApplicationLanguage("N.chm");
        server.Answer = [this](const auto&) { return offer; };
        platform::UseLauncher(
            [this](const QString&, const QStringList& arguments) { return opened << arguments, true; });
    }
    ~Application() override {
        platform::UseLauncher({});
        platform::Clock::Use(nullptr);
        misc::TLanguage::The().LanguageFile.clear();
    }
};

}  // namespace

TEST_F(Application, TheLanguageDecidesButtonsAndUpdateFiles) {
    EXPECT_EQ(platform::DialogText("&Yes"), "&Tak");
    ASSERT_TRUE(platform::WriteFile(dir.filePath("Languages.ini"), "[Language]\nName=Deutsch\n"));
    ASSERT_TRUE(
        platform::WriteFile(dir.filePath("Deutsch.lng"), "[Messages]\nISO_639_1_LanguageCode=DE\nupdmsg6=Weg\n"));
    InitApplicationLanguage("N.chm");
    EXPECT_EQ(platform::DialogText("&Yes"), "&Ja");
    CheckForUpdatesNow();
    ShowHelpContents();
    EXPECT_EQ(user.Told(), QStringList({"Weg", "Hilfe nicht verfügbar"}));
    QStringList asked;
    for (const auto& request : server.heard) asked << request.path;
    EXPECT_EQ(asked, QStringList({"/upd/N.Deutsch.upd", "/upd/N.English.upd", "/upd/N.Polski.upd"}));
}

TEST_F(Application, TheMenuCommandTellsEveryOutcome) {
    for (const auto& [file, told] : {std::pair{"2,50\r\n", "Masz zainstalowaną"},
                                     {"2.4", "Używasz najnowszej"},
                                     {"<html>404</html>", "Nie mogę połączyć"}}) {
        offer = file;
        CheckForUpdatesNow();
        EXPECT_TRUE(user.Told().join("").startsWith(told)) << file;
    }
    offer = "2.60\nhttps://example.invalid/n\na#13b";
    user.Reply("do wersji 2.60\n\na\nb\n\nCzy", Answer::Yes);
    CheckForUpdatesNow();
    offer = "2.60\nfile:///bin/sh\n";
    user.Reply("do wersji 2.60\n\nCzy", Answer::Yes);
    TUpdatesChecker().CheckForUpdatesAsync();
    bool asked = false;
    user.WhileAsked = [&] { asked = true; };
    EXPECT_TRUE(platform::Clock::The().WaitUntil([&] { return asked; }, 20'000));
    EXPECT_EQ(opened, QStringList("https://example.invalid/n"));

    misc::AppIniWriteString("Updates", "Address", "");
    CheckForUpdatesQuietly();
    CheckForUpdatesNow();
    EXPECT_TRUE(user.Told().join("").startsWith("Nie ustawiono adresu"));
}

TEST_F(Application, TheQuietCheckWaitsAWeekAndRemembersWhatIsIgnored) {
    if (!misc::IsInternetConnected()) GTEST_SKIP() << "this machine is in no network";
    platform::StandingClock clock;  // 45429.5
    platform::Clock::Use(&clock);
    offer = "3";
    misc::AppIniWriteString("Updates", "RecentCheckAge", "45422,5");
    CheckForUpdatesQuietly();
    EXPECT_TRUE(server.heard.empty());
    clock.start = clock.start.addSecs(60);
    user.Reply("do wersji 3", Answer::Ignore);
    CheckForUpdatesQuietly();
    clock.start = clock.start.addDays(10);
    CheckForUpdatesQuietly();
    EXPECT_EQ(server.heard.size(), 2u);
    user.Reply("do wersji 3", Answer::No);
    CheckForUpdatesNow();
}

TEST_F(Application, RecentFilesMoveToTheTopAndTenAreKept) {
    QMenu first, second;
    for (QMenu* menu : {&first, &second}) menu->addSeparator(), menu->addAction("Koniec");
    RecentFiles before, after;
    before.InitRecentFiles(first, {});
    for (int i = 0; i < 12; ++i) before.AddRecentFile("a&" + QString::number(i), true);
    before.AddRecentFile("a&5", true);
    before.SaveRecentFiles();
    after.InitRecentFiles(second, [&](const QString& file) { opened << file; });
    for (QAction* item : second.actions()) item->trigger();
    EXPECT_EQ(opened.join(u' '), "a&5 a&11 a&10 a&9 a&8 a&7 a&6 a&4 a&3 a&2");
}
