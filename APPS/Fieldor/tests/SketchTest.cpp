#include <QPrintDialog>
#include <QTest>

#include "APPS/Fieldor/core/services/windows/DrawingPrinter.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "APPS/Fieldor/sketch/windows/SketchWindow.h"

using namespace fieldor;
using namespace Qt::StringLiterals;

namespace {

// Calculations get the program's own editor.
struct OwnEditor {
    const KnownSketchEditor::Maker own = KnownSketchEditor::Now();
};

}  // namespace

struct Sketch : OwnEditor, TaskFixture {
    const KnownSketchEditor used{own};
    TMainForm* main;
    platform::Form* task;
    TFSzkic* szkic;

    // Of two lines that cross.
    Sketch() {
        qputenv("HOME", fDir.path().toUtf8());
        main = &driver.Open(new TMainForm(session));
        AddPoints({{"1", 5510, 6520}, {"2", 5580, 6610}, {"3", 5515, 6605}, {"4", 5590, 6525}});
        main->Command(u"Po&miary>&Przecięcie prostych"_s)->trigger();
        driver.Wait();
        task = main->ActiveChild();
        driver.Use(*task);
        FillHeader(driver, "N1=1 N2=2 N3=3 N4=4 Nr1=100");
        driver.Press("SBSzkic");
        szkic = dynamic_cast<TFSzkic*>(main->ActiveChild());
        if (!szkic) throw std::runtime_error("no sketch");
    }
};

TEST_F(Sketch, OfACalculationOpensInsideTheMainWindow) {
    EXPECT_TRUE(szkic->ObjectList.FindPoint(u"100"_s));
    // Its keys come before those of the main window.
    QApplication::setActiveWindow(main);
    szkic->Paper->setFocus();
    QTest::keyClick(szkic->Paper, Qt::Key_A, Qt::ControlModifier);
    EXPECT_TRUE(szkic->ObjectList.SthSelected());

    szkic->parentWidget()->showMaximized();
    szkic->Close();
    driver.Wait();
    EXPECT_FALSE(task->parentWidget()->isMaximized());
    EXPECT_EQ(main->ActiveChild(), task);
}

TEST_F(Sketch, IsPrintedOnThePaperThatIsSetUpForTheProgram) {
    driver.OnDialog(u"QPrintDialog"_s, [](platform::Driver& d) {
        auto& dialog = static_cast<QPrintDialog&>(d.Window());
        dialog.printer()->setPageOrientation(QPageLayout::Landscape);
        dialog.QDialog::accept();
    });
    main->Command(u"&System>&Drukarka..."_s)->trigger();
    EXPECT_EQ(session.The<DrawingPrinter>().pageLayout().orientation(), QPageLayout::Landscape);
}

TEST_F(Sketch, SelectedPointsAreShownInATable) {
    driver.Told();  // by the calculation
    driver.Use(*szkic);
    driver.Press("ExportBtn");
    EXPECT_EQ(driver.Told(), QStringList(u"Zaznacz jakieś punkty na rysunku"_s));
    for (const char* number : {"2", "4"}) szkic->ObjectList.FindPoint(QString::fromLatin1(number))->Selected = true;
    driver.Press("ExportBtn");
    driver.Use(*main->ActiveChild());
    EXPECT_EQ(driver.Rows("Grid"), 2);
    EXPECT_EQ(driver.Cell("Grid", 1, "Nr"), "4");
}
