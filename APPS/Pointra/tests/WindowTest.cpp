#include <QTest>

#include "APPS/Pointra/sketch/SketchWindow.h"
#include "APPS/Pointra/testing/Viewer.h"
#include "APPS/Pointra/window/DegreesWindow.h"
#include "COMMON/CAD/bridge/State.h"
#include "COMMON/CAD/bridge/windows/BridgeSession.h"
#include "COMMON/CAD/standin/testing/TestHost.h"
#include "COMMON/GisCommons/services/testing/LocalServices.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "PLATFORM/ui/testing/WillingUser.h"

using namespace pointra;
using Answer = platform::Prompts::Answer;
using platform::Driver;

TEST(EveryCommand, RunsToItsEnd) {
    using namespace cad::standin;
    Viewer::UseShippedFiles();
    const QString sample = TEST_DATA "/../sample/Olszynek.txt";
    const gis::LocalServices services;
    platform::WillingUser user({sample});
    const cad::BridgeSession bridge;
    TPnMain main({sample});
    main.FormShow();
    QApplication::processEvents();
    if (const QString folder = qEnvironmentVariable("PICTURES"); !folder.isEmpty())
        main.grab().save(folder + "/main.png");
    main.Kept<TWgsTransformFrm>().Ask();  // which only a geographic file brings up
    for (const auto& [path, action] : platform::CommandsOf(main.MainMenus())) {
        if (path.contains("Koniec")) continue;
        SCOPED_TRACE(path.toStdString());
        // Each has a host of its own, since some choose another. MicroStation takes clicks at any time.
        TestHost host(action->objectName().contains("SendClick") ? kUstn8 : kAcad);
        host.drawing.Add("POINT", Groups{{10, ValueOf({7483453.27, 5796218.90})}});
        host.drawing.selection = host.drawing.entities;
        host.user = {Click(7483400, 5796200), Click(7483600, 5796300), Click(7483400, 5796300), kReset};
        ASSERT_TRUE(main.DbLoadGeoPntBase(sample, false));
        main.StringGrid1.SelectRow(2);
        main.SetOptions(main.Options());  // shows what this host serves
        EXPECT_TRUE(action->isEnabled());
        user.Give(*action);
        host.user.clear();
    }
}

TEST_F(Viewer, AsksAboutChangesAndKeepsTheLastPoints) {
    misc::AppIniWriteBool("setup", "SaveLastPoints", true);
    Restart({Write("a.txt", "1 10 20 K\n")});
    EXPECT_FALSE(Main().TableModified());
    QTest::keyClick(&Main().StringGrid1, '7');  // and it is still being typed
    driver.Reply("Czy na pewno zamknąć?", Answer::No);
    EXPECT_FALSE(Main().close());
    Give("frz3");
    driver.Reply("Czy na pewno zamknąć?", Answer::Yes);
    EXPECT_TRUE(Main().close());

    Restart({"none.txt"});
    EXPECT_EQ(Rows(), QStringList("7;10.00;20.00;;K"));
    EXPECT_EQ(Main().CadHeightDecimals(), 3);
    misc::AppIniWriteString("run", "defaultfilename", "none.txt");
    Restart();
    EXPECT_EQ(Rows(), QStringList());
}

TEST_F(Viewer, OptionsAreStoredAndDialogsAreNotCovered) {
    const auto onTop = [&] { return Main().windowHandle()->flags().testFlag(Qt::WindowStaysOnTopHint); };
    Give("MenuItemStayOnTop");
    driver.OnDialog("TPnSetupFrm", [&](Driver& d) {
        EXPECT_FALSE(onTop());
        d.Check("CheckBoxDisableCADoptions");
        d.Fill("EditCADSetTextHeight", "2,5");
        d.Choose("CBCADSetTextJust", "Prawy - Dół");
        d.Press("OK");
    });
    Give("MenuItemOptions");
    EXPECT_TRUE(onTop());
    driver.OnDialog("TTxtOutSetupFrm", [](Driver& d) {
        d.Fill("EditFormat", "nr x y kod");
        d.Press("RadioButtonTab");
        d.Press("OK");
    });
    Give("MenuItemExportSetup");
    EXPECT_EQ(misc::AppIniReadString("setup", "CADSetTextHeightValue"), "2.500");
    EXPECT_EQ(misc::AppIniReadString("ExportSetup", "TxtOutSep"), "#9");
    cad::ChangeBridge() = {};
    Restart();
    EXPECT_EQ(Main().Options().CADSetTextJustValue, 14);
    EXPECT_EQ(Main().Options().TxtOutFrmt + Main().Options().TxtOutSep, "NXYK\t");
    EXPECT_FALSE(Main().Item("MenuItemZoomToPoint").isEnabled());
}

TEST_F(Viewer, TypingIsCompletedFromTheRowAbove) {
    SetRows({"A9;5712345.67", ""});
    Give("MenuItemAutoComplete");
    Main().StringGrid1.GoTo(kColNr, 2);
    for (const char key : std::string_view("\r\r5.5\r")) {
        QTest::keyClick(Main().focusWidget(), key);
        QApplication::processEvents();
    }
    EXPECT_EQ(Rows().last(), "A10;5712345.5");
}

TEST_F(Viewer, TheSketchShowsPlacedPointsAndZoomsAboutThePointer) {
    SetRows({"1;100;0", "2;100;50", "3;;25"});
    Select({2});
    Give("MenuItemSketch");
    TSzkicF& sketch = *Main().Sketch();
    QWidget& box = *sketch.findChild<QWidget*>("PaintBox");
    const QImage picture = box.grab().toImage();
    EXPECT_EQ(picture.pixelColor(sketch.PixelOf(100, 0).toPoint()), Qt::white);
    EXPECT_EQ(picture.pixelColor(sketch.PixelOf(100, 50).toPoint()), Qt::magenta);
    const QPointF at = sketch.PixelOf(100, 50);
    const double scale = sketch.sc;
    QWheelEvent wheel(at, at, {}, {0, 120}, {}, {}, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&box, &wheel);
    EXPECT_DOUBLE_EQ(sketch.sc, scale / 0.75);
    EXPECT_LT((sketch.PixelOf(100, 50) - at).manhattanLength(), 1e-6);
    sketch.SketchTracePoints = true;
    for (const int row : {2, 3}) Main().StringGrid1.GoTo(kColX, row);
    EXPECT_EQ(sketch.ymin0, 50);
}
