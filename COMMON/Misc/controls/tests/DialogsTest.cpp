#include "COMMON/Misc/controls/Dialogs.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTest>

#include "COMMON/Misc/controls/ButtonEditDialogs.h"
#include "COMMON/Misc/controls/HelpHook.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Help.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/testing/Driver.h"

using namespace misc;
using namespace Qt::StringLiterals;
using platform::Driver;

TEST(Dialogs, AsksForATextWithAProposal) {
    const struct {
        const char* name;
        std::function<void(Driver&)> work;
        bool confirmed;
        QString value;
    } cases[] = {
        {"confirmed unchanged", [](Driver& d) { d.Key(Qt::Key_Return); }, true, u"abc"_s},
        {"changed",
         [](Driver& d) {
             d.Type("Edit1", "B<7");
             d.Press("OK");
         },
         true, u"B<7"_s},
        {"cleared",
         [](Driver& d) {
             d.Type("Edit1", "");
             d.Press("OK");
         },
         true, u""_s},
        {"cancelled",
         [](Driver& d) {
             d.Type("Edit1", "x");
             d.Key(Qt::Key_Escape);
         },
         false, u"abc"_s},
        {"closed", [](Driver& d) { d.Close(); }, false, u"abc"_s},
    };
    Driver driver;
    for (const auto& c : cases) {
        QString value = u"abc"_s;
        driver.OnDialog("TNvInputQueryFrm", c.work);
        EXPECT_EQ(InputQueryDlg(u"Kreślenie bloków"_s, u"Wpisz nazwę bloku"_s, value), c.confirmed) << c.name;
        EXPECT_EQ(value, c.value) << c.name;
        driver.OnDialog("TNvInputQueryFrm", c.work);
        EXPECT_EQ(InputQueryStr(u"Kreślenie"_s, u"Nazwa"_s, u"abc"_s), c.confirmed ? c.value : QString()) << c.name;
    }
    driver.OnDialog("TNvInputQueryFrm", [](Driver& d) {
        EXPECT_EQ(d.Text("Label1"), u"a && b"_s);
        d.Key(Qt::Key_Escape);
    });
    ShowInfoBox(u"Uwaga"_s, u"a && b"_s);
}

TEST(Dialogs, ThereIsOneWaitMessage) {
    const auto shown = [] {
        QStringList texts;
        for (QWidget* window : QApplication::topLevelWidgets())
            if (auto* message = qobject_cast<TSmallMessageFrm*>(window)) texts << message->findChild<QLabel*>()->text();
        return texts;
    };
    CloseWaitMessage();
    ShowWaitMessage(u"Analiza..."_s);
    ShowWaitMessage(u"Zapis..."_s);
    EXPECT_EQ(shown(), QStringList(u"Zapis..."_s));
    CloseWaitMessage();
    EXPECT_EQ(shown(), QStringList());
}

TEST(Dialogs, CaptionsAreSetForPlainControlsOnly) {
    QLabel label;
    QPushButton button;
    QLineEdit edit(u"12"_s);
    for (QObject* control : std::initializer_list<QObject*>{&label, &button, &edit})
        SetControlCaption(*control, u"Filtr:"_s);
    EXPECT_EQ(label.text() + button.text() + edit.text(), u"Filtr:Filtr:12"_s);
}

TEST(FileDialogs, HaveAButtonAndAnEditOfTheCaller) {
    QTemporaryDir folder;
    ASSERT_TRUE(platform::WriteFile(folder.filePath(u"a.dwg"_s), "x"));
    Driver driver;
    TButtonEditOpenDialog dialog;
    dialog.setDirectory(folder.path());
    dialog.selectFile(u"a.dwg"_s);
    dialog.BottomButton().setText(u"Konfiguracja..."_s);
    dialog.OnButtonClick = [&] { dialog.BottomEdit().setText(u"K1"_s); };
    driver.OnDialog("TButtonEditOpenDialog", [](Driver& d) {
        d.Press("BottomButton");
        d.Press("&Otwórz");
    });
    EXPECT_EQ(dialog.Execute(), folder.filePath(u"a.dwg"_s));
    EXPECT_EQ(dialog.BottomEdit().text(), u"K1"_s);
}

#ifdef Q_OS_UNIX
TEST(HelpHook, OpensATopicAndClosesTheFormerViewer) {
    QTemporaryDir folder;
    const QString log = folder.filePath(u"log"_s);
    THvHtmlHelpHook help;
    help.HelpFile = folder.filePath(u"Moja pomoc.chm"_s);
    help.Viewer = folder.filePath(u"viewer"_s);
    ASSERT_TRUE(platform::WriteFile(help.Viewer,
                                    "#!/bin/bash\ntrap 'echo closed >>log; exit' TERM\n"
                                    "printf '<%s>' \"$@\" >>log\necho >>log\nwhile :; do sleep 0.01; done\n"));
    QFile(help.Viewer).setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    const auto logged = [&](const QString& text) {
        return platform::Clock::The().WaitUntil(
            [&] {
                QFile file(log);
                return file.open(QIODevice::ReadOnly) && QString::fromUtf8(file.readAll()) == text;
            },
            10'000);
    };
    const QString first = u"<-mapid><1200><ms-its:%1>\n"_s.arg(help.HelpFile);
    platform::Driver driver;
    QWidget& window = driver.Open(new QWidget);
    platform::Help::SetContext(window, 1200);
    QTest::keyClick(new QWidget(&window), Qt::Key_F1);
    EXPECT_TRUE(driver.Told().value(0).startsWith(u"Brak pliku pomocy"));
    ASSERT_TRUE(platform::WriteFile(help.HelpFile, "help"));
    QTest::keyClick(new QWidget(&window), Qt::Key_F1);
    EXPECT_TRUE(logged(first));
    EXPECT_TRUE(help.OnHelp());
    EXPECT_TRUE(logged(first + u"closed\n<ms-its:%1>\n"_s.arg(help.HelpFile)));
}
#endif
