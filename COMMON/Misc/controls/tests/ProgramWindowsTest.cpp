#include <gtest/gtest.h>

#include <QLabel>
#include <QPlainTextEdit>
#include <QTest>

#include "COMMON/Misc/controls/AboutBox.h"
#include "COMMON/Misc/controls/Dialogs.h"
#include "COMMON/Misc/controls/Styles.h"
#include "COMMON/Misc/controls/UrlLabel.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/ui/testing/Driver.h"

using namespace misc;
using namespace Qt::StringLiterals;
using Styles = THalvaneApplicationStylesUtils;

TEST(UrlLabel, OpensItsAddress) {
    platform::ScriptedPrompts prompts;
    QString opened;
    platform::UseLauncher([&](const QString&, const QStringList& arguments) {
        opened = arguments.last();
        return true;
    });
    using Type = TRUrllabel::TUrlType;
    const struct {
        Type type;
        QString url, opened;
    } cases[] = {
        {Type::Http, u"example.org/a"_s, u"http://example.org/a"_s},
        {Type::Ftp, u"example.org"_s, u"ftp://example.org"_s},
        {Type::Custom, u"example.org"_s, u"https://example.org"_s},
        {Type::Mail, u"jan@example.org"_s, u"mailto:jan@example.org?Subject=Pytanie"_s},
    };
    for (const auto& c : cases) {
        TRUrllabel label(u"Strona"_s);
        label.UrlType = c.type;
        label.URL = c.url;
        label.CustomUrlType = u"https://"_s;
        label.SetMailSubject(u"Pytanie"_s);
        EXPECT_EQ(prompts.Told().size(), c.type == Type::Mail ? 0 : 1);
        QTest::mouseClick(&label, Qt::LeftButton);
        EXPECT_EQ(opened, c.opened);
    }
    platform::UseLauncher({});

    TRUrllabel label(u"Strona"_s);
    SetControlCaption(label, u"Filtr:"_s);
    EXPECT_EQ(label.text(), u"Strona"_s) << "it is no plain label";
}

TEST(AboutBox, ShowsNameVersionAndText) {
    QGuiApplication::setApplicationDisplayName(u"Morvel"_s);
    QCoreApplication::setApplicationVersion(u"7.1"_s);
    platform::Driver driver;
    driver.OnDialog("TAboutBox", [](platform::Driver& d) {
        EXPECT_EQ(d.Window().windowTitle(), u"O programie..."_s);
        EXPECT_EQ(d.Text("ProductName"), u"Morvel 7.1"_s);
        EXPECT_TRUE(d.Find<QPlainTextEdit>("InfoBox").isVisible());
        d.Press("OK");
    });
    TAboutBox about;
    about.SetInfoBoxVisible(true);
    about.ShowModal();
}

TEST(Styles, TheChosenOneIsAppliedAtTheNextStart) {
    const QTemporaryDir folder;
    qputenv("XDG_DATA_HOME", folder.path().toUtf8());
    SetExecutablePath(folder.filePath(u"Morvel.exe"_s));
    platform::Driver driver;
    const QPalette usual = QApplication::palette();

    QMenu menu;
    QAction* after = menu.addAction(u"Pomoc"_s);
    Styles::AddVclStyleSelectorMenu(menu, after);
    QMenu* styles = menu.actions().first()->menu();
    EXPECT_EQ(styles->title(), u"Styl kolorów"_s);
    QStringList items;
    for (const QAction* item : styles->actions()) items << item->text() + (item->isChecked() ? u"*"_s : QString());
    EXPECT_EQ(items, (QStringList{u"Windows"_s, u""_s, u"Jasny*"_s, u"Ciemny"_s}));

    styles->actions().last()->trigger();
    const QPalette dark = QApplication::palette();
    EXPECT_LT(dark.color(QPalette::Window).lightness(), dark.color(QPalette::WindowText).lightness());
    QApplication::setPalette(usual);
    EXPECT_EQ(Styles::GetCurrentStyleName(), u"Carbon"_s);
    EXPECT_TRUE(Styles::TrySetActiveStyle());
    EXPECT_EQ(QApplication::palette(), dark);

    QApplication::setPalette(usual);
    AppIniWriteString(u"Apperance"_s, u"VisualStyle"_s, u"Nieznany"_s);
    EXPECT_FALSE(Styles::TrySetActiveStyle());
    EXPECT_EQ(QApplication::palette(), usual);
    SetExecutablePath({});
    qunsetenv("XDG_DATA_HOME");
}
