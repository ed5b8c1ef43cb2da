#include <QMenuBar>
#include <QTemporaryDir>

#include "PLATFORM/ui/Component.h"
#include "PLATFORM/ui/testing/Driver.h"
#include "PLATFORM/ui/tests/TaskForm.h"

namespace platform {
namespace {

struct FrameTest : testing::Test {
    QTemporaryDir dir;
    Database db{dir.filePath("POINTS.DB")};
    Driver driver;
    MdiFrame frame;
    FrameTest() {
        CreateTaskTables(db);
        frame.AddMenu("&System");
        frame.SetWindowMenu(frame.AddMenu("&Okno", 20));
        frame.resize(900, 600);
        driver.Open(&frame);
    }
    QStringList Menus() {
        QStringList captions;
        for (QAction* menu : frame.menuBar()->actions())
            if (menu->isVisible()) captions << menu->text();
        return captions;
    }
};

TEST_F(FrameTest, ClosingAWindowLeadsBackToTheOneUsedBefore) {
    driver.Open(new TFTachim(db, &frame));
    auto& before = driver.Open(new TFTachim(db, &frame));
    driver.Open(new TFTachim(db, &frame)).Close();
    driver.Wait();
    EXPECT_EQ(frame.ActiveChild(), &before);
}

TEST_F(FrameTest, WhatIsTypedOnceTheUserIsBackFromAnotherWindowReplacesTheStoredValue) {
    auto& other = driver.Open(new TFTachim(db, &frame));
    auto& window = driver.Open(new TFTachim(db, &frame));
    driver.Type("F1", "1,580");
    window.Ms.Post();
    driver.Enter("F1");
    for (Form* form : {static_cast<Form*>(&other), static_cast<Form*>(&window)}) frame.ShowChild(*form);
    QTest::keyClicks(&driver.Find("F1"), "5");
    EXPECT_EQ(driver.Text("F1"), "5");
}

TEST_F(FrameTest, ShowsTheMenusOfTheActiveChildAndListsTheWindows) {
    EXPECT_EQ(Menus(), QStringList({"&System", "&Okno"}));
    auto& first = driver.Open(new TFTachim(db, &frame));
    auto& second = driver.Open(new TFTachim(db, &frame));
    second.setWindowTitle("Kąty & odległości");
    EXPECT_EQ(Menus(), QStringList({"&System", "&Tachimetria", "&Okno"}));
    QTest::keyClick(&frame, Qt::Key_O, Qt::ControlModifier);
    EXPECT_EQ(second.calculated, 1);
    EXPECT_EQ(first.calculated, 0);

    QMenu& windows = *frame.menuBar()->actions().last()->menu();
    emit windows.aboutToShow();
    ASSERT_EQ(windows.actions().size(), 3);
    EXPECT_EQ(windows.actions()[2]->text(), "&2 Kąty && odległości");
    windows.actions()[1]->trigger();
    EXPECT_EQ(frame.ActiveChild(), &first);

    EXPECT_TRUE(frame.CloseChildren());
    driver.Wait();
    EXPECT_EQ(Menus(), QStringList({"&System", "&Okno"}));
}

TEST_F(FrameTest, AClickOnASpeedButtonLeavesTheFocusAloneButActivatesItsWindow) {
    auto& first = driver.Open(new TFTachim(db, &frame));
    auto& second = driver.Open(new TFTachim(db, &frame));
    driver.Enter("N1");
    int moved = 0;
    QObject::connect(qApp, &QApplication::focusChanged, &second, [&] { ++moved; });
    QTest::mouseClick(second.findChild<SpeedButton*>(), Qt::LeftButton);
    EXPECT_EQ(moved, 0);
    QTest::mouseClick(first.findChild<SpeedButton*>(), Qt::LeftButton);
    EXPECT_EQ(frame.ActiveChild(), &first);
    qApp->disconnect(&second);
}

// Whatever is typed in one window counts for what is done in another.
TEST_F(FrameTest, CommandsAndOtherWindowsSeeWhatWasTyped) {
    QString seen;
    const auto look = [&] {
        auto& s = db.Sql("select N1 || ' ' || Nr || ' ' || F2 from MASTER join DETAIL on Master = MASTER.ID");
        seen = s.Step() ? s.Text(0) : QString();
        s.Reset();
    };
    AddItem(frame.AddMenu("&Wyrównanie"), "Licz", "&Licz", {}, look);
    auto& typed = driver.Open(new TFTachim(db, &frame));
    auto& other = driver.Open(new TFTachim(db, &frame));
    other.findChild<SpeedButton*>("SBPrint")->setObjectName("SBLook");
    OnClick(other.findChild<SpeedButton*>("SBLook"), look);

    const std::pair<const char*, std::function<void()>> cases[] = {
        {"a command of the main window",
         [&] {
             driver.Use(frame);
             driver.Press("Licz");
         }},
        {"one while the window is minimised",
         [&] {
             typed.Frame()->showMinimized();
             driver.Use(frame);
             driver.Press("Licz");
         }},
        {"a command of another window",
         [&] {
             driver.Use(other);
             driver.Press("SBLook");
         }},
        {"another window comes to the front",
         [&] {
             other.Show();
             driver.Wait();
             look();
         }},
    };
    int number = 10;
    for (const auto& [how, goOn] : cases) {
        const QString text = QString::number(++number);
        typed.Show();
        driver.Use(typed);
        driver.Type("N1", text);
        typed.Grid->setFocus();
        typed.Grid->GoToCell(0, 0);
        for (const char* cell : {"Nr", "F1", "F2"}) {
            typed.Grid->SelectField(QString(cell));
            typed.Grid->BeginEdit(text);
        }
        goOn();
        EXPECT_EQ(seen, text + ' ' + text + ' ' + text + ".0") << how;
    }
}

TEST_F(FrameTest, ARowThatCannotBeStoredStopsTheCommandsThatNeedIt) {
    int calculated = 0, arranged = 0;
    QMenu& menu = frame.AddMenu("&Wyrównanie");
    AddItem(menu, "Licz", "&Licz", {}, [&] { ++calculated; });
    AddItem(
        menu, "Kaskada", "&Kaskada", {}, [&] { ++arranged; }, RunAnyway);
    auto& typed = driver.Open(new TFTachim(db, &frame));
    auto& other = driver.Open(new TFTachim(db, &frame));
    typed.Show();
    driver.Use(typed);
    driver.Type("N1", "5");
    typed.Ms.BeforePost = [] { throw DataError(QString("Brak nawiązania")); };
    other.Show();
    driver.Wait();
    EXPECT_EQ(frame.ActiveChild(), &other);  // where the missing number may stand
    driver.Told();
    driver.Use(frame);
    driver.Press("Kaskada");
    EXPECT_EQ(arranged, 1);
    driver.Press("Licz");
    EXPECT_EQ(calculated, 0);
    EXPECT_EQ(driver.Told(), QStringList("Brak nawiązania"));
    EXPECT_EQ(frame.ActiveChild(), &typed);
    driver.Use(typed);
    driver.Press("SBNowy");  // its own commands deal with it themselves
    EXPECT_EQ(driver.Told(), QStringList("Brak nawiązania"));
    other.Show();
    driver.Wait();
    driver.Told();
    driver.Use(other);
    other.Dt.Append();
    driver.Press("Kasujwiersz1");
    EXPECT_EQ(other.Dt.state(), Table::State::Browse);
    emit other.findChild<BoundRadioGroup*>("EditTyp1")->Chosen(1);
    EXPECT_EQ(other.Ms[u"Typ1"].Integer(), 1);
    driver.Press("Zamknij");
    EXPECT_EQ(frame.Children(), QList<Form*>{&typed});
    EXPECT_EQ(driver.Told(), QStringList());
    typed.Show();
    driver.Use(typed);
    typed.Ms.Cancel();
    driver.Type("F1", "1.5m");
    driver.Use(frame);
    driver.Press("Kaskada");
    EXPECT_EQ(arranged, 2);
    typed.Ms.Cancel();
    driver.Press("Licz");
    EXPECT_EQ(calculated, 1);
}

TEST_F(FrameTest, AKeyThatBothKnowIsTheChilds) {
    int opened = 0;
    QMenu& menu = frame.AddMenu("&Plik");
    const QAction* item = AddItem(menu, "Otworz", "&Otwórz", "Ctrl+O", [&] { ++opened; });
    auto& child = driver.Open(new TFTachim(db, &frame));
    QTest::keyClick(&frame, Qt::Key_O, Qt::ControlModifier);
    EXPECT_EQ(child.calculated, 1);
    EXPECT_EQ(opened, 0);
    EXPECT_TRUE(frame.CloseChildren());
    driver.Wait();
    EXPECT_EQ(item->shortcut(), QKeySequence("Ctrl+O"));
    QTest::keyClick(&frame, Qt::Key_O, Qt::ControlModifier);
    EXPECT_EQ(opened, 1);

    AddItem(menu, "Pole", "&Pole", "Ctrl+W", [&] { ++opened; });
    Form plain(&frame);
    plain.Show();
    QTest::keyClick(&frame, Qt::Key_W, Qt::ControlModifier);
    EXPECT_EQ(opened, 2);
    EXPECT_TRUE(plain.isVisible());
}

TEST_F(FrameTest, AChildThatRefusesKeepsAllOpen) {
    auto& first = driver.Open(new TFTachim(db, &frame));
    auto& second = driver.Open(new TFTachim(db, &frame));
    int asked = 0;
    first.OnCloseQuery = [&] { return ++asked > 0; };
    second.OnCloseQuery = [&] { return Prompts::The().AskYesNo("Zapisać szkic ?"); };
    first.Show();
    driver.WhileAsked = [&] { EXPECT_EQ(frame.ActiveChild(), &second); };  // the one that it is about
    driver.Reply("Zapisać szkic ?", Prompts::Answer::No);
    EXPECT_FALSE(frame.close());
    EXPECT_EQ(frame.Children().size(), 2);
    driver.Reply("Zapisać szkic ?", Prompts::Answer::Yes);
    EXPECT_TRUE(frame.close());
    EXPECT_EQ(frame.Children().size(), 0);
    EXPECT_EQ(asked, 2);
}

TEST_F(FrameTest, AToolBesideItsWindowGoesWithIt) {
    auto& sketch = driver.Open(new TFTachim(db, &frame));
    const QPointer<Form> tool = new Form(&sketch);
    tool->setWindowFlags(Qt::Tool);
    tool->show();
    tool->Show();  // brought to the front
    EXPECT_EQ(frame.Children().size(), 1);
    sketch.Close();
    driver.Wait();
    EXPECT_FALSE(tool);
}

TEST_F(FrameTest, TabAndEnterGoThroughAFormAsItIsLaidOutAndChangeNothing) {
    auto& form = driver.Open(new TFTachim(db, &frame));
    for (Qt::Key key : {Qt::Key_Tab, Qt::Key_Return}) {
        driver.Enter("N1");
        QStringList order;
        for (int i = 0; i < 5; ++i) {
            order << QApplication::focusWidget()->objectName();
            driver.Key(key);
        }
        EXPECT_EQ(order, QStringList({"EditN1", "EditN2", "EditF1", "EditComment", ""}));
        EXPECT_EQ(QApplication::focusWidget()->objectName(), "Grid");
    }
    EXPECT_FALSE(form.Ms.Modified());
}

TEST_F(FrameTest, AWindowWiderThanItsAreaBeginsAtTheLeftEdge) {
    auto* wide = new Form(&frame);
    wide->setMinimumWidth(frame.width() + 300);
    driver.Open(wide);
    EXPECT_EQ(wide->parentWidget()->x(), 0);
}

TEST_F(FrameTest, HintsOfAChildReachTheMainWindow) {
    driver.Open(new TFTachim(db, &frame));
    QStringList hints;
    frame.OnHint = [&](const QString& hint) { hints << hint; };
    QEnterEvent enter({1, 1}, {1, 1}, {1, 1});
    QApplication::sendEvent(&driver.Find("SBCalc"), &enter);
    EXPECT_EQ(hints, QStringList("Oblicz wszystko"));
}

TEST_F(FrameTest, AWindowThatComesBackFromBeingMinimisedIsWhereTheUserWas) {
    std::vector<std::pair<Form*, const char*>> windows;
    for (const char* field : {"N1", "F1", "Grid"}) {
        windows.emplace_back(&driver.Open(new TFTachim(db, &frame)), field);
        if (*field != 'N') driver.Enter(field);  // there he begins
    }
    frame.MinimizeAll();
    driver.Wait();
    for (const auto& [window, field] : windows) {
        frame.ShowChild(*window);
        driver.Wait();
        driver.Use(*window);
        EXPECT_EQ(QApplication::focusWidget(), &driver.Find(field)) << field;
    }
}

// The edit of a cell closes when what was typed is stored.
TEST_F(FrameTest, WhoComesBackToAnOpenCellGoesOnThere) {
    auto& other = driver.Open(new TFTachim(db, &frame));
    auto& window = driver.Open(new TFTachim(db, &frame));
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"by a key", [&] { frame.ShowChild(window); }},
        {"by a click on the title",
         [&] {
             QTest::mouseClick(window.Frame(), Qt::LeftButton, {}, {60, 8});
         }},
        {"by a click on a speed button", [&] { QTest::mouseClick(window.findChild<SpeedButton*>(), Qt::LeftButton); }},
    };
    for (const auto& [name, comeBack] : ways) {
        SCOPED_TRACE(name);
        driver.Use(window);
        driver.FillRow("Grid", -1, {{"Nr", "11"}});
        window.Grid->GoToCell(0, 2);
        window.Grid->setFocus();
        QTest::keyClicks(QApplication::focusWidget(), "2");
        frame.ShowChild(other);
        driver.Wait();
        comeBack();
        driver.Wait();
        EXPECT_EQ(QApplication::focusWidget(), window.Grid);
        EXPECT_EQ(window.Grid->currentIndex().column(), 2);
    }
}

// QLineEdit has Ctrl+E for itself on some systems.
TEST_F(FrameTest, ItsCommandsWorkFromTheToolBar) {
    int given = 0;
    QAction* command = frame.findChild<QMenu*>()->addAction("&Edycja", &frame, [&] { ++given; });
    command->setShortcut(QKeySequence("Ctrl+E"));
    auto* edit = new QLineEdit;
    frame.addToolBar("")->addWidget(edit);
    edit->setFocus();
    driver.Wait();
    QTest::keyClick(edit, Qt::Key_E, Qt::ControlModifier);
    EXPECT_EQ(given, 1);
}

TEST_F(FrameTest, WindowsComeBackWhereTheyWere) {
    const QRect place(40, 30, 600, 420);
    for (int i = 0; i < 4; ++i) {
        auto* form = new TFTachim(db, &frame);
        driver.Open(form);
        if (i == 0) form->parentWidget()->setGeometry(place);
        EXPECT_EQ(form->parentWidget()->geometry(), place);
        if (i == 1) frame.MinimizeAll();                    // not as a title bar
        if (i == 2) form->parentWidget()->showMaximized();  // nor as large as the desk
        form->Close();
        driver.Wait();
    }
    const auto& first = driver.Open(new TFTachim(db, &frame));
    const auto& second = driver.Open(new TFTachim(db, &frame));
    EXPECT_NE(first.parentWidget()->pos(), second.parentWidget()->pos());
    EXPECT_EQ(second.parentWidget()->size(), place.size());
    frame.resize(500, 400);  // another screen
    frame.CloseChildren();
    const QWidget* narrow = driver.Open(new TFTachim(db, &frame)).parentWidget();
    EXPECT_TRUE(narrow->parentWidget()->rect().contains(narrow->geometry()));
}

TEST_F(FrameTest, ComponentsAndTheirTextsAreFoundWhateverTheLetterCase) {
    auto& form = driver.Open(new TFTachim(db, &frame));
    QObject* button = FindComponent(form, u"sbcalc");
    ASSERT_TRUE(button);
    EXPECT_EQ(FindComponent(form, u"Ms"), &form.Ms);
    EXPECT_TRUE(SetComponentProperty(*button, u"caption", "Compute"));
    EXPECT_EQ(driver.Text("SBCalc"), "Compute");
    EXPECT_TRUE(SetComponentProperty(form, u"Caption", "Tacheometry"));
    EXPECT_EQ(form.windowTitle(), "Tacheometry");
    EXPECT_FALSE(SetComponentProperty(*button, u"Lines", QStringList("x")));
}

}  // namespace
}  // namespace platform
