#include <gtest/gtest.h>

#include <QApplication>
#include <QLineEdit>
#include <QTest>

#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "APPS/Fieldor/sample/SampleJob.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/testing/Print.h"
#include "PLATFORM/testing/ScriptedProgress.h"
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

    // What passes both for a point of the sample and for a length or an angle goes into every empty field. Instruments
    // stand lower, and slopes are smaller.
    void Fill(platform::Form& window) {
        const char* texts[] = {"1201", "1202", "1205", "1206", "1203", "1204"};
        size_t typed = 0;
        const auto found = window.findChildren<QLineEdit*>();
        for (const QPointer<QLineEdit>& edit : QList<QPointer<QLineEdit>>(found.begin(), found.end())) {
            if (!edit || !edit->isVisible() || !edit->isEnabled() || edit->isReadOnly() || !edit->text().isEmpty())
                continue;
            for (const char* text : {texts[typed++ % std::size(texts)], "0.2"}) {
                edit->setFocus();
                edit->selectAll();
                QTest::keyClicks(edit, text);
                if (edit) edit->clearFocus();
                QApplication::processEvents();
                if (!edit || !edit->hasFocus()) break;
            }
        }
    }

    // A window that a command opened is filled, calculates and reports, and gets the commands of its own menus.
    void WorkIn(const QPointer<platform::Form> window) {
        Fill(*window);
        for (const char* name : {"SBCalc", "SBPrint"})
            if (auto* button = window ? window->findChild<QAbstractButton*>(name) : nullptr) button->click();
        if (!window) return;
        QList<std::pair<QString, QPointer<QAction>>> own;
        for (const auto& [path, action] : CommandsOf(window->Menus())) own.emplaceBack(path, action);
        static const QRegularExpression empties(">(&Wyczyść|&Nowy|&Nowy...|&Wyjście)$");
        std::ranges::stable_partition(own, [](const auto& command) { return !command.first.contains(empties); });
        for (const auto& [path, action] : own) {
            if (!window || !window->IsOpen()) return;
            if (!action || givenInWindows.contains(path)) continue;  // many windows share their menus
            SCOPED_TRACE(path.toStdString());
            window->Show();
            if (action->isEnabled()) givenInWindows << path;
            user.Give(*action);
        }
    }
    QSet<QString> givenInWindows;
};

// Saves whatever he saves under one name.
struct SavingUser : platform::WillingUser {
    const QString file;
    explicit SavingUser(const QString& name) : WillingUser({}), file(name) {}
    std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return QStringList(file); }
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
        if (platform::Form* window = main.ActiveChild()) WorkIn(window);
        ASSERT_TRUE(main.CloseChildren());
    }
    EXPECT_EQ(unbuilt, QStringList()) << "grey, because nobody has built them";
}

// Another program works in it.
TEST_P(EveryCommand, LeavesAJobThatItOnlyReadsAsItIs) {
    Session writer, session;
    ASSERT_TRUE(writer.OpenJob(sample));
    const auto contents = [this] {
        QMap<QString, QByteArray> files;
        for (const QString& name : QDir(sample).entryList(QDir::AllEntries | QDir::NoDotAndDotDot))
            if (QFile file(sample + u'/' + name); file.open(QIODevice::ReadOnly)) files[name] = file.readAll();
        return files;
    };
    const QMap<QString, QByteArray> before = contents();
    TMainForm main(session);
    session.Setup().LocalBufor = 1;  // reports are filed with the job
    main.show();
    const auto commands = CommandsOf(main.MainMenus());
    for (int i = GetParam(); i < int(commands.size()); i += kShares) {
        const auto& [path, action] = commands[i];
        if (main.PathOf(*action).isEmpty() || path.endsWith("Wyjście")) continue;
        SCOPED_TRACE(path.toStdString());
        ASSERT_TRUE(main.OpenJob(sample));
        QApplication::setActiveWindow(&main);
        user.Give(*action);
        if (platform::Form* window = main.ActiveChild()) WorkIn(window);
        ASSERT_TRUE(main.CloseChildren());
        const auto after = contents();
        for (const QString& file : before.keys() + after.keys())
            ASSERT_TRUE(after.contains(file) && after[file] == before.value(file)) << file.toStdString();
    }
}

INSTANTIATE_TEST_SUITE_P(Menus, EveryCommand, testing::Range(0, kShares));

TEST(EveryExport, CanBeStoppedAndThenNeitherWritesNorClaimsAnything) {
    const QTemporaryDir dir;
    platform::SetProgramFolder(dir.path());
    qputenv("HOME", dir.path().toUtf8());
    const QString job = dir.filePath("Olszynek");
    ASSERT_TRUE(MakeSampleJob(TEST_DATA "/../sample/Olszynek.txt", job));
    SavingUser user(dir.filePath("eksport.txt"));
    Session session;
    TMainForm main(session);
    main.show();
    ASSERT_TRUE(main.OpenJob(job));
    const auto folders = [&] { return QDir(job).entryList(QDir::Dirs); };
    const QStringList before = folders();
    int exports = 0;
    for (const auto& [path, action] : CommandsOf(main.MainMenus())) {
        if (!QString(path).remove(u'&').contains("Eksport")) continue;
        SCOPED_TRACE(path.toStdString());
        ++exports;
        platform::ScriptedProgress progress;
        progress.StopAfter(1, "Eksport");
        user.Give(*action);
        EXPECT_TRUE(progress.HasStopped());
        EXPECT_FALSE(QFile::remove(user.file));
        EXPECT_EQ(folders(), before);
        EXPECT_EQ(user.Told().filter(QRegularExpression("OK|[Zz]apisano|Koniec")), QStringList());
    }
    EXPECT_GT(exports, 20);
}
