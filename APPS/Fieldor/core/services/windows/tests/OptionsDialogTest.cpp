#include "APPS/Fieldor/core/services/windows/OptionsDialog.h"

#include <QTemporaryDir>

#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/ui/testing/Driver.h"

using namespace fieldor;
using namespace Qt::StringLiterals;
using platform::Driver;

namespace {

// No job is open: the options are the program's own.
struct DlgOpcjeTest : testing::Test {
    QTemporaryDir folder;
    Driver driver;
    Session session;
    TSetup& setup = session.Setup();
    TDlgOpcje* dialog = nullptr;
    DlgOpcjeTest() {
        platform::SetProgramFolder(folder.path());
        setup.DecimalSeparator = u'.';
    }
    ~DlgOpcjeTest() override { platform::SetProgramFolder({}); }
    void Open() { dialog = &driver.Open(new TDlgOpcje(session)); }
    TSetup Saved() {
        TSetup saved;
        ReadOptions(saved, folder.filePath(kOptionsFile));
        return saved;
    }
};

TEST_F(DlgOpcjeTest, WhatNobodyEditsKeepsItsValue) {
    setup.ndig = 0;
    setup.ndigh = 0;
    setup.KRefrakcji = 0.13;
    setup.WyrMCentr = 0.00123456;
    setup.dm0v = 0.0000123;
    setup.FormScale = 1.25;
    Open();
    EXPECT_EQ(driver.Text("KRefrakcji"), u"0.13");
    driver.Choose("jk", "Stopnie ");
    driver.Press("OKBtn");
    EXPECT_EQ(dialog->Result(), platform::ModalResult::Ok);
    EXPECT_FALSE(driver.IsOpen());
    EXPECT_EQ(setup.jk, 0);
    EXPECT_EQ(setup.KRefrakcji, 0.13);
    EXPECT_EQ(setup.WyrMCentr, 0.00123456);
    EXPECT_EQ(setup.dm0v, 0.0000123);
    EXPECT_EQ(setup.FormScale, 1.25);
    EXPECT_EQ(Saved().jk, 0);
}

TEST_F(DlgOpcjeTest, EditedValuesAreReadInTheirUnits) {
    Open();
    driver.Choose("jk", "Grady ");
    driver.Fill("dm0v", "0,0100");
    driver.Fill("stdKod", " G A\tZ0123456789");
    driver.Choose("WyrTypBledow", "Stałe");
    driver.Fill("md", "x");  // nobody sees it any more when the dialog closes
    driver.Choose("WyrTypBledow", "Wyliczane");
    driver.Fill("WyrMCentr", "2.5");
    driver.Fill("WyrMKier", "15");
    driver.Choose("NrStrefy", "lokalny Kraków");
    driver.Choose("TypRamek", "Tekstowe");
    driver.Fill("RapStopka", "Wykonał:");
    driver.Press("Button1");
    EXPECT_TRUE(driver.IsOpen());
    EXPECT_EQ(Saved().nr_strefy, kSystemKrakow);
    EXPECT_DOUBLE_EQ(setup.dm0v, 0.01 * std::numbers::pi / 200);
    EXPECT_EQ(setup.stdKod, u"GAZ012345678");
    EXPECT_DOUBLE_EQ(setup.WyrMCentr, 0.0025);
    EXPECT_DOUBLE_EQ(setup.WyrMKier, 0.0015 * std::numbers::pi / 200);
    EXPECT_EQ(setup.md, 0.02);
    EXPECT_TRUE(setup.MirrorRows());
    EXPECT_FALSE(setup.RTFOutput);
    EXPECT_FALSE(driver.Find("Ramki").isEnabled());
    EXPECT_EQ(setup.RapStopka, QStringList(u"Wykonał:"_s));
}

TEST_F(DlgOpcjeTest, AUnitOfAreasBringsItsDecimals) {
    Open();
    driver.Choose("jedn_pol", "Hektary");
    driver.Press("Button1");
    EXPECT_EQ(Saved().ndigpl, 4);
    driver.Choose("jedn_pol", "Ary");
    driver.Fill("ndigpl", "3");
    driver.Press("Button1");
    EXPECT_EQ(Saved().ndigpl, 3) << "as the user has chosen";
}

TEST_F(DlgOpcjeTest, ABadNumberStoresNothingAndKeepsTheDialogThere) {
    Open();
    driver.Choose("autonr", "Wstecz");
    driver.Fill("scale", "0");
    driver.Press("OKBtn");
    EXPECT_EQ(driver.Told(), QStringList(u"Najmniejsza dozwolona wartość to 1"_s));
    driver.Fill("scale", "1000");
    driver.Fill("KRefrakcji", "0,1x");
    driver.Press("OKBtn");
    EXPECT_EQ(driver.Told(), QStringList(u"„0,1x” nie jest liczbą"_s));
    EXPECT_TRUE(driver.IsOpen());
    EXPECT_TRUE(driver.Find("KRefrakcji").isVisible());
    EXPECT_TRUE(driver.Find("KRefrakcji").hasFocus());
    EXPECT_EQ(setup.autonr, 1);
    EXPECT_EQ(setup.scale, 500);
    EXPECT_FALSE(QFile::exists(folder.filePath(kOptionsFile)));
}

TEST_F(DlgOpcjeTest, ChangesHoldWhereTheirFileCannotBeWritten) {
    QDir(folder.path()).mkpath(kOptionsFile + u"/a folder in its place"_s);
    Open();
    driver.Choose("autonr", "Wstecz");
    driver.Press("OKBtn");
    EXPECT_TRUE(driver.Told().value(0).startsWith(u"Nie mogę zapisać opcji"_s));
    EXPECT_FALSE(driver.IsOpen());
    EXPECT_EQ(setup.autonr, 2);
}

}  // namespace
