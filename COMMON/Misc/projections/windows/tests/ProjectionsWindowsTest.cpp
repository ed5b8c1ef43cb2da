#include <QDir>
#include <QFile>
#include <QListWidget>

#include "COMMON/Misc/projections/windows/CountriesWindow.h"
#include "COMMON/Misc/projections/windows/ProjectionListWindow.h"
#include "COMMON/Misc/projections/windows/ProjectionsWindows.h"
#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/testing/Driver.h"

using namespace misc;
using namespace Qt::StringLiterals;
using platform::Driver;
using Answer = platform::Prompts::Answer;

namespace {

class ProjectionsWindows : public testing::Test {
protected:
    ProjectionsWindows() {
        home = qgetenv("XDG_CONFIG_HOME");
        qputenv("XDG_CONFIG_HOME", folder.path().toUtf8());
        platform::SetProgramFolder(QString::fromUtf8(TEST_DATA) + u"/../../program"_s);
    }
    ~ProjectionsWindows() override {
        TLanguage::The().LanguageFile.clear();
        platform::SetProgramFolder({});
        qputenv("XDG_CONFIG_HOME", home);
    }

    static QStringList Rows(const Driver& driver) {
        QStringList rows;
        const auto& list = driver.Find<QListWidget>(u"CheckListBoxProjections"_s);
        for (int i = 0; i < list.count(); ++i) rows += list.item(i)->text();
        return rows;
    }
    static void Tick(Driver& driver, const QString& list, const QString& text, bool on = true) {
        const auto found = driver.Find<QListWidget>(list).findItems(text, Qt::MatchExactly);
        ASSERT_EQ(found.size(), 1) << text.toStdString();
        found[0]->setCheckState(on ? Qt::Checked : Qt::Unchecked);
    }
    static QStringList Stored() {
        TProjectionsManager manager;
        return manager.CreateNamesList(true);
    }

    QByteArray home;
    QTemporaryDir folder;
    Driver driver;
};

}  // namespace

TEST_F(ProjectionsWindows, SystemsAreFilteredAndMoved) {
    driver.OnDialog(u"TProjectionsFrm"_s, [](Driver& d) {
        d.Type(u"EditFilterText"_s, u"2180"_s);
        EXPECT_EQ(Rows(d), QStringList({u"1992 (EPSG:2180)"_s, u"1992 ETRF89 (EPSG:2180)"_s}));
        d.Type(u"EditFilterText"_s, u"2000/"_s);
        EXPECT_EQ(Rows(d).size(), 8);
        d.Choose(u"CheckListBoxProjections"_s, u"2000/7 (EPSG:2178)"_s);
        d.Press(u"BtnUp"_s);
        d.Press(u"BtnUp"_s);
        EXPECT_FALSE(d.Find(u"BtnUp"_s).isEnabled());
        EXPECT_EQ(Rows(d).value(0), u"2000/7 (EPSG:2178)");
        Tick(d, u"CheckListBoxProjections"_s, u"2000/5 (EPSG:2176)"_s, false);
        d.Press(u"MenuItemShowEnabledOnly"_s);
        EXPECT_FALSE(Rows(d).contains(u"2000/5 (EPSG:2176)"_s));
        d.Press(u"ButtonOK"_s);
    });
    EXPECT_TRUE(EditProjections());
    EXPECT_EQ(Stored().first(3), QStringList({u"2000/7"_s, u"2000/6"_s, u"2000/8"_s}));

    driver.OnDialog(u"TProjectionsFrm"_s, [](Driver& d) {
        d.Press(u"MenuItemAllOff"_s);
        d.Press(u"ButtonCancel"_s);
    });
    const QStringList before = Stored();
    EXPECT_FALSE(EditProjections());
    EXPECT_EQ(Stored(), before);
    EXPECT_EQ(TProjectionsManager::The().CreateNamesList(true), before);  // nor do other windows offer them
}

TEST_F(ProjectionsWindows, CountriesBringTheirSystems) {
    driver.OnDialog(u"TProjectionsFrm"_s, [](Driver& d) {
        d.OnDialog(u"TCountriesListFrm"_s, [](Driver& countries) {
            countries.Press(u"MenuItemAllOn"_s);
            countries.Press(u"MenuItemAllOff"_s);
            Tick(countries, u"ListViewCountries"_s, u"Litwa"_s);
            Tick(countries, u"ListViewCountries"_s, u"Litwa"_s, false);
            countries.Press(u"ButtonOK"_s);
            EXPECT_EQ(countries.Told(), QStringList(u"Nie wybrano żadnego kraju!"_s));
            EXPECT_TRUE(countries.IsOpen());
            Tick(countries, u"ListViewCountries"_s, u"Litwa"_s);
            countries.Type(u"EditFilter"_s, u"sło"_s);
            Tick(countries, u"ListViewCountries"_s, u"Słowacja"_s);
            countries.Reply(u"pozostawić zaznaczone wcześniej"_s, Answer::No);
            countries.Press(u"ButtonOK"_s);
        });
        d.Press(u"MenuItemSelectProjectionsByCountry"_s);
        d.Press(u"ButtonOK"_s);
    });
    EXPECT_TRUE(ShowProjectionsWindow(true));
    EXPECT_EQ(Stored(),
              QStringList({u"S-JTSK [JTSK03] / Krovak East North"_s, u"LKS94 / Lithuania TM"_s, u"WGS 84"_s}));
}

TEST_F(ProjectionsWindows, ANewUserWithoutACountryChoosesForHimself) {
    TLanguage::The().LanguageFile = u"/opt/Français.lng"_s;
    driver.OnDialog(u"TCountriesListFrm"_s, [](Driver& d) { d.Press(u"ButtonCancel"_s); });
    driver.OnDialog(u"TProjectionsFrm"_s, [](Driver& d) { d.Press(u"ButtonCancel"_s); });
    EnsureProjectionsSelected(u"Pierwszy raz"_s);
    EXPECT_EQ(driver.Told(), QStringList(u"Pierwszy raz"_s));
    EnsureProjectionsSelected(u"Pierwszy raz"_s);  // once
    EXPECT_EQ(driver.Told(), QStringList());
}

// The file is edited beside the open window.
TEST_F(ProjectionsWindows, ChangesOfATextEditorAreTakenOver) {
    driver.OnDialog(u"TProjectionsFrm"_s, [](Driver& d) {
        const QString path = TProjectionsManager::The().ProjectionsDatabasePath();
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::ReadWrite | QIODevice::Append));
        file.write("Budowa,1,0,,0,0,500,500,,\r\n");
        file.close();
        QEvent back(QEvent::ActivationChange);
        QApplication::sendEvent(&d.Window(), &back);
        EXPECT_EQ(Rows(d).last(), u"Budowa");
        d.Press(u"ButtonCancel"_s);
    });
    EditProjections();
}
