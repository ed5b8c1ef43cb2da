/*
 * Works forms, grids and bound controls through a Driver and compares three things: what the
 * controls show, what the user was told and what the database holds. Most tests follow one path:
 * text is typed and stays pending, then a command, a move to another row or the closing of the
 * window stores it or is refused, and Stored reads the tables. Where someone else changes the
 * data, a second Table or Database works on the same file. Driver::Wait lets the queued updates
 * arrive before the controls are looked at.
 */
#include <QClipboard>
#include <QComboBox>
#include <QScrollArea>
#include <QTemporaryDir>
#include <QTest>
#include <QWheelEvent>

#include "PLATFORM/ui/testing/Driver.h"
#include "PLATFORM/ui/tests/TaskForm.h"

namespace platform {
namespace {

// Google Test makes a new fixture for each test, so each one starts with its own folder and newly
// created tables. The folder is declared before the database, and members die in reverse order:
// the database is gone before its file is removed.
struct UiTest : testing::Test {
    QTemporaryDir dir;
    Database db{dir.filePath("POINTS.DB")};
    UiTest() { CreateTaskTables(db); }
    // The rows of a table as "1 100a | 2 ...".
    QString Stored(const QByteArray& columns) {
        // The argument is all that follows "select", with its from and where. Only the first
        // column is read, which is why tests join several with ||. An empty result means no rows,
        // but also a single row whose value is null or empty.
        QStringList rows;
        auto& s = db.Sql("select " + columns);
        while (s.Step()) rows << s.Text(0);
        return rows.join(" | ");
    }
};

// F1 still has the focus when the button is pressed, so its text has not been stored by leaving
// the edit. The decimal comma is taken as a point: "1,55" becomes 1.55.
TEST_F(UiTest, ACommandStoresWhatIsBeingTyped) {
    Driver driver;
    driver.Open(new TFTachim(db));
    driver.Type("N1", "100a");
    driver.Type("F1", "1,55");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("N1 || ' ' || F1 from MASTER"), "100a 1.55");
}

TEST_F(UiTest, OneCellOrAListIsPastedFromASpreadsheet) {
    // Key_Home puts the cursor first, so what is pasted stands before the old text: "5" before "7"
    // gives "57". From a row of several cells only the first is taken: "1001" before "7" gives
    // "10017". Several rows give their first one where the field has size 20, but a list where it
    // has 255: "5, 9" before "7" is "5, 97".
    const struct {
        int size;
        const char *before, *pasted, *after;
    } cases[] = {{20, "", "101\r\n", "101"},
                 {20, "7", "1001\t20,5\t5\r\n", "10017"},
                 {20, "", "1\r\n2\r\n3\r\n", "1"},
                 {255, "7", "5\r\n9\r\n", "5, 97"},
                 {20, "7", "5", "57"}};
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    for (const auto& c : cases) {
        w.Ms[u"N1"].Size = c.size;
        driver.Type("N1", c.before);
        driver.Key(Qt::Key_Home);
        QGuiApplication::clipboard()->setText(c.pasted);
        driver.Key(Qt::Key_V, Qt::ControlModifier);
        driver.Press("SBCalc");
        EXPECT_EQ(Stored("N1 from MASTER"), c.after);
    }
}

TEST_F(UiTest, ATextOfSeveralLinesKeepsThemWhenItIsCorrected) {
    Driver driver;
    // The text is given once before the edit is shown and once while it is open. Both times the
    // letter lands behind it and the line break stays.
    auto& edit = driver.Open(new QLineEdit(QStringLiteral("one\ntwo")));
    QTest::keyClicks(&edit, "x");
    EXPECT_EQ(edit.text(), "one\ntwox");
    edit.setText(QStringLiteral("three\nfour"));
    QTest::keyClicks(&edit, "x");
    EXPECT_EQ(edit.text(), "three\nfourx");
}

TEST_F(UiTest, StoringMayBuildAWindowAnew) {
    struct Builder : QWidget, Typed {
        using QWidget::QWidget;
        // Deletes a sibling while StoreTyped is at work. The label is made after this control, so
        // a list of children taken beforehand would still hold it when it is gone.
        void Flush() override { delete parentWidget()->findChild<QLabel*>(); }
    };
    Form form;
    new Builder(&form);
    new QLabel(&form);
    // Flush is reached through the Typed interface; the label being gone afterwards shows that it
    // was called.
    form.StoreTyped();
    EXPECT_FALSE(form.findChild<QLabel*>());
}

TEST_F(UiTest, WhatIsTypedAfterAQuestionReplacesTheTextThatStandsThere) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    driver.Type("N2", "1");
    driver.Type("N1", "5");
    // Stands for the window of a question, which takes the activation away while N1 is being
    // stored. It is set only now, so that the first text of N1 goes in undisturbed.
    w.Ms[u"N1"].OnChange = [](Field&) { QApplication::setActiveWindow(nullptr); };
    driver.Type("N1", "7");
    driver.Key(Qt::Key_Return);
    QApplication::setActiveWindow(&w);  // some desktops give the focus back later
    // The whole text is marked, so the next key replaces it. Without the mark a typed 7 would join
    // the 1.
    EXPECT_EQ(driver.Find<QLineEdit>("N2").selectedText(), "1");
}

TEST_F(UiTest, WhatIsTypedInAWindowThatOpensAgainReplacesTheTextThatStandsThere) {
    Form form;
    auto *edit = new QLineEdit(&form), *inner = new QLineEdit;
    auto* list = new QComboBox(&form);
    list->setEditable(true);
    list->setLineEdit(inner);
    // An editable combo box has the focus itself while its text stands in the inner edit, so
    // control and text are tried as a pair. The 7 must replace "5800025.00" and not be added to
    // it.
    for (auto [control, text] : {std::pair<QWidget*, QLineEdit*>(edit, edit), {list, inner}}) {
        form.show();
        control->setFocus();
        text->setText("5800025.00");
        // The form lives on the stack and is shown again afterwards, so closing it must leave it
        // and its controls alive.
        form.Close();
        form.show();
        QTest::keyClicks(control, "7");
        EXPECT_EQ(text->text(), "7");
        form.Close();
    }
}

TEST_F(UiTest, ARefusedNumberKeepsTextAndFocusAndStopsEverythingElse) {
    Driver driver;
    MdiFrame frame;
    driver.Open(&frame);
    // The first of two windows has nothing wrong in it. It must still be there after the frame has
    // refused to close on account of the second.
    auto& other = driver.Open(new TFTachim(db, &frame));
    auto& w = driver.Open(new TFTachim(db, &frame));
    driver.Type("F1", "1,5x");
    driver.Press("&Oblicz wszystko");
    EXPECT_EQ(driver.Told(), QStringList("'1,5x' nie jest liczbą"));
    EXPECT_EQ(w.calculated, 0);
    EXPECT_FALSE(w.Close());
    EXPECT_FALSE(frame.close());
    // Told() hands over what was told since it was last read. The message of the button was taken
    // above, so these two belong to w.Close() and frame.close(), one each.
    EXPECT_EQ(driver.Told(), QStringList({"'1,5x' nie jest liczbą", "'1,5x' nie jest liczbą"}));
    EXPECT_EQ(driver.Text("F1"), "1,5x");
    EXPECT_TRUE(driver.Find("F1").hasFocus());
    EXPECT_TRUE(w.isVisible() && other.isVisible());

    // Escape gives up the refused text. After that nothing holds the windows back, and no row has
    // been stored for them.
    driver.Key(Qt::Key_Escape);
    EXPECT_EQ(driver.Text("F1"), "");
    EXPECT_TRUE(frame.close());
    EXPECT_EQ(frame.Children().size(), 0);
    EXPECT_EQ(Stored("* from MASTER"), "");
}

TEST_F(UiTest, TypedTextGoesIntoTheRowItWasTypedFor) {
    db.Execute("insert into MASTER(N1) values('1')");
    db.Execute("insert into MASTER(N1) values('2')");
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    driver.Type("N1", "1a");
    driver.Press("Next");
    EXPECT_EQ(driver.Text("N1"), "2");
    driver.Type("N1", "2a");
    // Here the table is moved by code and not by a button, while "2a" is still in the edit. It has
    // to go into row 2 before the table stands on row 1.
    w.Ms.First();
    driver.Wait();
    EXPECT_EQ(driver.Text("N1"), "1a");
    EXPECT_EQ(Stored("N1 from MASTER"), "1a | 2a");
    // The new row is last, so Prior leads from it to row 2 and not to row 1.
    w.Ms.Append();
    driver.Wait();
    driver.Press("Prior");
    EXPECT_EQ(driver.Text("N1"), "2a") << "a new one stands behind all others";
}

TEST_F(UiTest, WhoClosesAWindowInTheMiddleOfANumberIsAskedWhetherItReplacesTheStoredOne) {
    db.Execute("insert into MASTER(F1) values(1319)");
    Driver driver;
    // The answer must be laid ready first, because the question comes up inside Close(). The text
    // of the question is part of the check.
    const auto close = [&](Prompts::Answer answer) {
        driver.Reply("Wpisano \"13\" zamiast \"1319\".", answer);
        return driver.Close();
    };
    driver.Open(new TFTachim(db));
    driver.Type("F1", "13");
    // Cancel leaves the window open with the text in it; No closes it without storing, and Yes
    // stores 13.
    EXPECT_FALSE(close(Prompts::Answer::Cancel));
    EXPECT_EQ(driver.Text("F1"), "13");
    EXPECT_TRUE(close(Prompts::Answer::No));
    driver.Open(new TFTachim(db));
    // The same number written otherwise: no answer is laid ready, as no question may come.
    driver.Type("F1", "1319,00");
    EXPECT_TRUE(driver.Close());
    EXPECT_EQ(Stored("F1 from MASTER"), "1319.0");
    driver.Open(new TFTachim(db));
    driver.Type("F1", "13");
    EXPECT_TRUE(close(Prompts::Answer::Yes));
    EXPECT_EQ(Stored("F1 from MASTER"), "13.0");

    // The same in the grid. The row gets the ID of the MASTER row so that it belongs to the record
    // that the form shows.
    db.Execute("insert into DETAIL(Master, Typ1) select ID, 1319 from MASTER");
    auto& grid = *driver.Open(new TFTachim(db)).Grid;  // in a cell with proposals
    grid.setFocus();
    grid.SelectField(u"Typ1");
    grid.BeginEdit("13");
    EXPECT_TRUE(close(Prompts::Answer::No));
    EXPECT_EQ(Stored("Typ1 from DETAIL"), "1319");
}

TEST_F(UiTest, ARoundedNumberThatIsTypedAgainKeepsItsDigits) {
    db.Execute("insert into MASTER(F1) values(12.3456)");
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    w.Ms[u"F1"].DisplayFormat = "0.00";
    // The format is changed after the window was opened; the refresh brings the rounded text into
    // the edit.
    w.Ms.Refresh();
    driver.Wait();
    ASSERT_EQ(driver.Text("F1"), "12.35");
    // The typed text equals the rounded one on show. Storing it as a number would turn 12.3456
    // into 12.35.
    driver.Fill("F1", "12.35");
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("F1 from MASTER"), "12.3456");
    // The stored number in full is longer than the text on show, yet it is the same number, so the
    // window closes without a question.
    driver.Type("F1", "12.3456");
    EXPECT_TRUE(driver.Close()) << "and is no other one when all are typed";
}

TEST_F(UiTest, WhatIsTypedCountsAlsoWhenItStoodThere) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    // Each new row starts with these proposals. The texts typed below repeat them, so only the
    // typing itself can tell a row that is wanted from one that is not.
    w.Dt.NewRecord = [&] {
        w.Dt[u"Nr"].Set(QString("7"));
        w.Dt[u"F1"].Set(20.5);
    };
    w.Dt[u"F1"].DisplayFormat = "0.00";
    driver.Fill("N1", "1");
    int lookedUp = 0;
    // Set after the first Fill, so the count covers only the second "1", typed over an equal one.
    // Merely passing through N1 afterwards must not raise it.
    w.Ms[u"N1"].OnValidate = [&](Field&) { ++lookedUp; };
    driver.Fill("N1", "1");
    EXPECT_EQ(lookedUp, 1);
    driver.Enter("N1");
    driver.Enter("F1");
    EXPECT_EQ(lookedUp, 1);

    // Count() is the row behind the last, the new one. F1 is typed once as it is shown, "20.50",
    // and once in its short form. Leaving the row with First() stores it each time.
    for (const auto& [field, text] : {std::pair("Nr", "7"), std::pair("F1", "20.50"), std::pair("F1", "20.5")}) {
        w.Grid->GoToCell(w.Dt.Count(), 0);
        w.Grid->SelectField(QString(field));
        w.Grid->BeginEdit(text);
        w.Dt.First();
    }
    w.Grid->GoToCell(w.Dt.Count(), 0);  // this one nobody touches
    w.Dt.First();
    // Three rows from three typings; the fourth, only visited, is not stored.
    EXPECT_EQ(Stored("Nr || ' ' || F1 from DETAIL"), "7 20.5 | 7 20.5 | 7 20.5");
}

// Each number is wrong: the first one had better be mended first.
TEST_F(UiTest, TwoRefusedTextsDoNotFightForTheFocus) {
    Driver driver;
    driver.Open(new TFTachim(db));
    driver.Type("F1", "1.5m");
    auto& other = driver.Find<QLineEdit>("N1");
    auto& ms = dynamic_cast<TFTachim&>(driver.Window()).Ms;
    ms[u"N1"].OnValidate = [](Field&) { throw DataError(QString("nie")); };
    // Setting a text from code emits no textEdited, so the signal is sent by hand. N1 then holds
    // typed text that will be refused, without having had the focus that F1 keeps.
    other.setText("x");
    emit other.textEdited("x");
    driver.Enter("N1");
    EXPECT_TRUE(driver.Find("F1").hasFocus());
    // Only the refusal of F1 is told. Once Escape has taken that text back, N1 can be entered.
    EXPECT_EQ(driver.Told(), QStringList("'1.5m' nie jest liczbą"));
    driver.Key(Qt::Key_Escape);
    driver.Enter("N1");
    EXPECT_TRUE(driver.Find("N1").hasFocus());
    ms.Cancel();
}

TEST_F(UiTest, ARefusalIsToldOnceWhateverIsClicked) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    driver.FillRow("Grid", -1, {{"Nr", "10"}});
    // Three targets that handle a click differently: a button inside the group Typ1, the area of
    // the grid and the button of the command. Told() is read in each round, so each click may
    // bring one message only.
    QWidget* const controls[] = {driver.Find("Typ1").findChild<QAbstractButton*>(), w.Grid->viewport(),
                                 &driver.Find("SBCalc")};
    for (QWidget* control : controls) {
        driver.Type("F1", "1,5x");
        QTest::mouseClick(control, Qt::LeftButton, {}, QPoint(8, 8));
        driver.Wait();
        EXPECT_EQ(driver.Told(), QStringList("'1,5x' nie jest liczbą")) << control->objectName().toStdString();
        EXPECT_TRUE(driver.Find("F1").hasFocus());
    }
    // The first click hit a choice. Besides keeping the focus in F1, the refusal must have kept
    // that choice from being stored.
    EXPECT_TRUE(w.Ms[u"Typ1"].IsNull());
    driver.Key(Qt::Key_Escape);
    // With the refused text gone, the same click on the grid goes through.
    QTest::mouseClick(w.Grid->viewport(), Qt::LeftButton);
    EXPECT_TRUE(w.Grid->hasFocus());
    w.Ms.Cancel();
}

TEST_F(UiTest, AProposedNumberIsTypedOver) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    // Storing N2 proposes a number for F1, the field to which Return leads. The 7 must replace
    // "119.5" and not make "119.57" of it.
    w.Ms[u"N2"].OnChange = [&](Field&) { w.Ms[u"F1"].Set(119.5); };
    driver.Type("N2", "Rp14");
    driver.Key(Qt::Key_Return);
    QTest::keyClicks(w.focusWidget(), "7");
    EXPECT_EQ(driver.Text("F1"), "7");
    // Escape takes back the 7. The text that returns is marked again, so 8 replaces that as well.
    driver.Key(Qt::Key_Escape);  // what comes back is typed over, too
    QTest::keyClicks(w.focusWidget(), "8");
    EXPECT_EQ(driver.Text("F1"), "8");
    w.Ms.Cancel();
}

TEST_F(UiTest, ARefusedCellKeepsTheUserInIt) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"Typ1", "1"}});
    w.Grid->GoToCell(0, 1);
    w.Grid->BeginEdit("1x");
    // Return, Tab and Down would each leave the cell in another direction. Each is refused with
    // one message, and the editor stays open with its text.
    for (Qt::Key key : {Qt::Key_Return, Qt::Key_Tab, Qt::Key_Down}) {
        driver.Key(key);
        EXPECT_EQ(driver.Told().size(), 1);
        ASSERT_TRUE(w.Grid->Editor());
        EXPECT_EQ(w.Grid->Editor()->text(), "1x");
        EXPECT_EQ(w.Grid->SelectedField(), "F1");
    }
    driver.Enter("N1");  // the focus comes back
    EXPECT_EQ(driver.Told().size(), 1);
    EXPECT_TRUE(w.Grid->Editor() && w.Grid->Editor()->hasFocus());
    driver.Key(Qt::Key_Escape);
    // The row exists, but its F1 is null, which Stored gives as an empty text.
    EXPECT_EQ(Stored("F1 from DETAIL"), "");
}

TEST_F(UiTest, WhatIsTypedAfterARefusedClickReplacesTheTextThatWasRefused) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    driver.FillRow("Grid", -1, {{"Nr", "10"}});
    driver.FillRow("Grid", -1, {{"Nr", "11"}});
    // Set only after both rows are typed, since the first one is itself a 10.
    w.Dt.BeforePost = [&] {
        if (w.Dt[u"Nr"].Text() == "10") throw DataError(QString("10 już istnieje"));
    };
    w.Grid->GoToCell(1, 0);
    w.Grid->BeginEdit("10");
    // The click goes near the upper left corner, into the first row, and so makes the grid post
    // the second one, which is refused.
    QTest::mouseClick(w.Grid->viewport(), Qt::LeftButton, {}, QPoint(8, 8));
    driver.Wait();
    EXPECT_EQ(driver.Told(), QStringList("10 już istnieje"));
    // Sent to whatever has the focus: that must be the cell again, with its text marked. Otherwise
    // "1012" or nothing would come of it.
    QTest::keyClicks(QApplication::focusWidget(), "12");
    driver.Key(Qt::Key_Up);
    EXPECT_EQ(Stored("Nr from DETAIL"), "10 | 12");
}

// As for an unknown point, whose coordinates are asked for. Meanwhile the grid has been left, and its cell is closed.
TEST_F(UiTest, ACellThatAClickHasLeftMayAskInAWindow) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    driver.FillRow("Grid", -1, {{"Nr", "10"}});
    // ShowModal returns only when the window is closed, so the validation is suspended in an event
    // loop of its own while the click on N1 is taking the focus away.
    w.Dt[u"Nr"].OnValidate = [](Field&) { Form().ShowModal(); };
    // Must be laid ready before the click, for the dialog runs inside it.
    driver.OnDialog("Form", [](Driver& question) {
        question.Wait();
        question.Close();
    });
    w.Grid->GoToCell(0, 0);
    w.Grid->BeginEdit("11");
    QTest::mouseClick(&driver.Find("N1"), Qt::LeftButton);
    driver.Press("SBCalc");
    // The text reaches the row although its cell was closed while the question was open.
    EXPECT_EQ(Stored("Nr from DETAIL"), "11");
}

// It would delete the row that was refused, not the one below the mouse.
TEST_F(UiTest, ARefusedRightClickOpensNoMenu) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    driver.FillRow("Grid", -1, {{"Nr", "10"}});
    driver.FillRow("Grid", -1, {{"Nr", "11"}});
    // Three outcomes are tried: "1x" is refused as a number, "2" is a number but its row is
    // refused here, and "1" is accepted.
    w.Dt.BeforePost = [&] {
        if (w.Dt[u"F1"].Text() == "2") throw DataError(QString("punkt 11 już istnieje"));
    };
    w.Grid->GoToCell(1, 1);
    for (const char* typed : {"1x", "2", "1"}) {
        w.Grid->BeginEdit(typed);
        // Sent to the native window and not to the widget, so that Qt finds the receiver itself
        // and makes the context menu event out of the click.
        QTest::mouseClick(w.windowHandle(), Qt::RightButton, {}, w.Grid->viewport()->mapTo(&w, QPoint(8, 8)));
        driver.Wait();
        // Either a message or a menu, not both and not neither. The last round leaves a menu open,
        // which is closed below.
        EXPECT_EQ(bool(QApplication::activePopupWidget()), driver.Told().isEmpty()) << typed;
    }
    QApplication::activePopupWidget()->close();
}

TEST_F(UiTest, RowsAreTypedIntoTheGrid) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    driver.Fill("N1", "1");
    QStringList left;
    // Notes the columns in the order in which they are left. F2 is among them although nothing was
    // typed there.
    w.Grid->OnColExit = [&] { left << w.Grid->SelectedField(); };
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"F1", "2,25"}});
    driver.FillRow("Grid", -1, {{"Nr", "11"}, {"F1", "3.5"}, {"Typ1", "2"}});
    EXPECT_EQ(left, QStringList({"Nr", "F1", "F2", "Nr", "F1", "Typ1"}));
    driver.FillRow("Grid", 0, {{"Nr", "12"}});
    EXPECT_EQ(driver.Cell("Grid", 0, "Nr"), "12");
    // Two rows pasted into one cell: as with an edit, the first one counts and makes the 13.
    QGuiApplication::clipboard()->setText("13\r\n14\r\n");
    w.Grid->GoToCell(1, 0);
    driver.Key(Qt::Key_V, Qt::ControlModifier);
    driver.Key(Qt::Key_Return);
    EXPECT_EQ(driver.Cell("Grid", 1, "Nr"), "13");
    EXPECT_TRUE(driver.Close());
    // Both numbers were replaced later, while the F1 typed at first stayed with its row.
    EXPECT_EQ(Stored("Master || ' ' || Nr || ' ' || F1 from DETAIL"), "1 12 2.25 | 1 13 3.5");
}

TEST_F(UiTest, CopyingFromAnEmptyGridLeavesTheClipboardAlone) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    // A known text is put there first, so that an empty copy would be seen to overwrite it.
    QGuiApplication::clipboard()->setText("7");
    w.Grid->setFocus();
    QTest::keyClick(w.Grid, Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "7");
}

// The shortcut is the edit's own as well: there it copies.
TEST_F(UiTest, TheRowMenuWorksWhileACellIsEdited) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    driver.FillRow("Grid", -1, {{"Nr", "10"}, {"Typ1", "1"}});
    driver.FillRow("Grid", 0, {{"Nr", "11"}});
    w.Grid->GoToCell(0, 0);
    w.Grid->BeginEdit();
    // The key goes to the editor and not to the grid. In a line edit Ctrl+Delete removes the text
    // up to the end of the word; here the whole row has to go.
    QTest::keyClick(w.Grid->Editor(), Qt::Key_Delete, Qt::ControlModifier);
    driver.Wait();
    EXPECT_EQ(Stored("* from DETAIL"), "");
}

// After a look at the result the surveyor corrects the reading: at once, after a click there, or after a double click.
TEST_F(UiTest, WhatIsTypedAfterACommandReplacesTheNumberThatItCountedWith) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    driver.FillRow("Grid", -1, {{"F1", "50.25"}});
    using Press = void (*)(QWindow*, Qt::MouseButton, Qt::KeyboardModifiers, QPoint, int);
    // Both functions are overloaded, and the pointer type picks the versions for a QWindow. A null
    // pointer stands for no click at all.
    const Press once = QTest::mouseClick, twice = QTest::mouseDClick;
    const auto type4 = [&](Press press, QWidget& in, const QRect& place) {
        driver.Press("SBCalc");
        // The click goes through the native window to the middle of the cell or edit. The -1 asks
        // for the usual delay of QTest.
        if (press) press(w.windowHandle(), Qt::LeftButton, {}, in.mapTo(&w, place.center()), -1);
        driver.Wait();
        QTest::keyClicks(QApplication::focusWidget(), "4");
        driver.Press("SBCalc");
    };
    for (const Press press : {Press(), once, twice}) {
        w.Grid->GoToCell(0, w.Grid->IndexOf(u"F1"));
        w.Grid->BeginEdit("50.25");
        type4(press, *w.Grid->viewport(), w.Grid->visualRect(w.Grid->currentIndex()));
        // "50.25" was replaced as a whole; a 4 added at its end would have given 50.254.
        EXPECT_EQ(Stored("F1 from DETAIL"), "4.0");
    }
    QWidget& header = driver.Find("F1");
    // A single click is left out for the edit, which is tried only without a click and with a
    // double one.
    for (const Press press : {Press(), twice}) {
        driver.Type("F1", "50.25");
        type4(press, header, header.rect());
        EXPECT_EQ(Stored("F1 from MASTER"), "4.0");
    }
}

TEST_F(UiTest, ADoubleClickInACellOfSeveralWordsMarksOne) {
    Driver driver;
    auto& w = driver.Open(new TFTachim(db));
    // The handler starts editing on a double click, though the cell is open already. That must not
    // mark the whole text anew, or "mur" would replace both words.
    w.Grid->OnDblClick = [&] { w.Grid->BeginEdit(); };
    driver.FillRow("Grid", -1, {{"Nr", "dom stary"}});
    w.Grid->GoToCell(0, 0);
    w.Grid->BeginEdit();
    QTest::mouseDClick(w.windowHandle(), Qt::LeftButton, {}, w.Grid->Editor()->mapTo(&w, QPoint(8, 8)));
    QTest::keyClicks(QApplication::focusWidget(), "mur");
    EXPECT_EQ(w.Grid->Editor()->text(), "mur stary");
}

TEST_F(UiTest, MarksStayWithTheirRows) {
    for (int i = 1; i <= 40; ++i) db.Sql("insert into DETAIL(Nr) values(?)").Bind(1, Value(std::int64_t(i))).Run();
    Driver driver;
    Table rows(db, "DETAIL"), other(db, "DETAIL");
    rows.Stored("Nr");
    rows.Open();
    other.Open();
    auto* grid = new DataGrid(rows);
    grid->SetMultiSelect(true);
    driver.Open(grid);
    for (int row : {5, 4, 30}) {
        // The comma makes the grid scroll before the rectangle is asked for, since row 30 may be
        // out of sight until then. The first click, on row 5, begins the marking, and the others
        // add to it with Ctrl.
        const QPoint at =
            (grid->scrollTo(grid->model()->index(row, 0)), grid->visualRect(grid->model()->index(row, 0)).center());
        QTest::mouseClick(grid->viewport(), Qt::LeftButton, row == 5 ? Qt::NoModifier : Qt::ControlModifier, at);
    }
    // Marks are kept by ID: row 5 of the grid, counted from 0, holds ID 6. The IDs come in
    // ascending order and not in that of the clicks.
    EXPECT_EQ(grid->MarkedRows(), (std::vector<std::int64_t>{5, 6, 31}));
    other.GoTo(2);
    other.Delete();
    other.GoTo(6);
    other.Delete();
    driver.Wait();
    EXPECT_EQ(grid->MarkedRows(), (std::vector<std::int64_t>{5, 31}));
    // IDs 2 and 6 are gone, so ID 31 has moved from row 30 up to row 28 and its mark with it.
    EXPECT_TRUE(grid->selectionModel()->isRowSelected(28));
}

TEST_F(UiTest, ShiftMarksFromTheRowThatTheKeysHaveReached) {
    db.Execute("insert into DETAIL(Nr) values('1'), ('2'), ('3'), ('4'), ('5'), ('6')");
    Driver driver;
    Table rows(db, "DETAIL");
    rows.Stored("Nr");
    rows.Open();
    auto* grid = new DataGrid(rows);
    grid->SetMultiSelect(true);
    driver.Open(grid);
    const auto click = [&](int row, Qt::KeyboardModifier modifier) {
        const QPoint at = grid->visualRect(grid->model()->index(row, 0)).center();
        QTest::mouseClick(grid->viewport(), Qt::LeftButton, modifier, at);
    };
    click(0, Qt::NoModifier);
    // Three steps down lead from row 0 to row 3, and Shift on row 4 marks rows 3 and 4, which are
    // IDs 4 and 5. Counted from the clicked row it would be five rows.
    for (int i = 0; i < 3; ++i) driver.Key(Qt::Key_Down);
    click(4, Qt::ShiftModifier);
    EXPECT_EQ(grid->MarkedRows(), (std::vector<std::int64_t>{4, 5}));
}

// Storing the row before it, another program, or scrolling it into sight would bring the next one below the mouse.
TEST_F(UiTest, WhatIsTypedAfterAClickGoesIntoTheRowClicked) {
    // A connection of its own to the same file, in the place of another program.
    Database other(dir.filePath("POINTS.DB"));
    const struct {
        const char *name, *typedBefore, *meanwhile;
        int clicked;
    } cases[] = {{"row renumbered", "95", "", 20},
                 {"row deleted elsewhere", "", "delete from DETAIL where Nr = '11'", 20},
                 {"row half in sight", "", "", 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        db.Execute("delete from DETAIL");
        for (int nr = 10; nr < 90; ++nr) db.Execute("insert into DETAIL(Nr) values('" + QByteArray::number(nr) + "')");
        Driver driver;
        Table rows(db, "DETAIL");
        for (const char* column : {"Nr", "F1"}) rows.Stored(column);
        rows.SetOrder("Nr");
        rows.Open();
        auto* grid = new DataGrid(rows);
        grid->OnEnter = [] {};  // a step of its own, which looks for what others stored
        driver.Open(grid);
        grid->resize(400, 400 + grid->rowHeight(0) / 2 - grid->viewport()->height() % grid->rowHeight(0));
        driver.Wait();
        const int last = grid->indexAt(grid->viewport()->rect().bottomLeft()).row();
        // The numbers begin at 10, so Nr 20 stands in row 10. With 0 the lowest row in sight is
        // taken instead.
        const QModelIndex cell = grid->model()->index(c.clicked ? c.clicked - 10 : last, 1);
        // Typed into Nr of the first row: once stored, 95 sorts behind 89 and the rows above it
        // move up by one.
        if (*c.typedBefore) grid->BeginEdit(c.typedBefore);
        // The grid gives up the focus before the row is deleted, so that it learns of the change
        // only when the click brings the focus back.
        if (*c.meanwhile) grid->clearFocus(), driver.Wait(), other.Execute(c.meanwhile);
        QTest::mouseClick(grid->viewport(), Qt::LeftButton, {}, grid->visualRect(cell).topLeft() + QPoint(5, 2));
        grid->BeginEdit("7");
        driver.Key(Qt::Key_Down);
        // The row number was taken before the click, so it still names the record that was then
        // below the mouse, wherever it stands now.
        EXPECT_EQ(Stored("Nr from DETAIL where F1 = 7"), QString::number(cell.row() + 10));
    }
}

// Whoever shares the job may store a point above this one at any time.
TEST_F(UiTest, ATypedCellStaysOpenWhenItsRowMoves) {
    db.Execute("insert into DETAIL(Nr) values('1'), ('2'), ('3')");
    Database other(dir.filePath("POINTS.DB"));
    Driver driver;
    Table rows(db, "DETAIL");
    for (const char* column : {"Nr", "F1"}) rows.Stored(column);
    rows.SetOrder("Nr");
    rows.Open();
    auto* grid = new DataGrid(rows);
    driver.Open(grid);
    grid->GoToCell(2, 1);
    // Nr 3 is edited. With 1 deleted it moves from row 2 up to row 1, and the 0 inserted below
    // moves it down again, while its editor is open.
    other.Execute("delete from DETAIL where Nr = '1'");
    grid->BeginEdit("8");
    driver.Wait();
    other.Execute("insert into DETAIL(Nr) values('0')");
    ASSERT_TRUE(grid->Editor());
    QTest::keyClicks(grid->Editor(), "88");
    driver.Key(Qt::Key_Down);
    // The three digits came in before and after the second move, yet they form one text in the row
    // of Nr 3.
    EXPECT_EQ(Stored("Nr || ' ' || F1 from DETAIL where F1 > 0"), "3 888.0");
}

TEST_F(UiTest, ABigTableIsReadOnlyWhereItIsSeen) {
    // A single statement counts up to 100000 and inserts the rows, which is far quicker than one
    // insert for each.
    db.Sql(
          "with recursive n(i) as (select 1 union all select i + 1 from n where i < 100000) "
          "insert into DETAIL(F1) select i from n")
        .Run();
    Driver driver;
    Table rows(db, "DETAIL");
    rows.Stored("F1");
    auto& twice = rows.Calculated("Twice");
    int calculated = 0;
    // Runs for each row whose calculated field is worked out, so the counter shows how many rows
    // the grid asked for.
    rows.CalcFields = [&] {
        ++calculated;
        twice.Set(*rows[u"F1"].Number() * 2);
    };
    rows.Open();
    auto* grid = new DataGrid(rows, {{"F1"}, {"Twice"}});
    grid->setObjectName("Grid");
    driver.Open(grid);
    driver.Use(*grid);
    rows.Last();
    driver.Wait();
    // Draws the grid, so that the rows needed for painting are in the count.
    grid->grab();
    EXPECT_LT(calculated, 200);
    EXPECT_EQ(grid->model()->index(99999, 1).data().toString(), "200000");
    EXPECT_TRUE(grid->viewport()->rect().contains(grid->visualRect(grid->currentIndex())));
}

TEST_F(UiTest, ControlsAndTablesDieInEitherOrder) {
    Driver driver;
    auto* window = new QWidget;
    auto* column = new QVBoxLayout(window);
    // Held by a pointer, so that the table can be destroyed while its controls still stand in the
    // window.
    auto table = std::make_unique<Table>(db, "MASTER");
    for (const char* c : {"ID", "N1", "Typ1"}) table->Stored(c);
    table->Open();
    auto* grid = new DataGrid(*table);
    auto* edit = new BoundEdit(*table, "N1");
    for (QWidget* control : std::initializer_list<QWidget*>{
             edit, grid, new BoundCheck(*table, "Typ1", "x"), new BoundRadioGroup(*table, "Typ1", "y", {"a", "b"}),
             new BoundCombo(*table, "N1", {"c"}), new BoundLabel(*table, "N1"), new Navigator(*table)})
        column->addWidget(control);
    driver.Open(window);
    driver.Type("N1", "12");
    // Once a control dies first, in the middle of typing, and then the table, with a new record
    // just begun.
    delete edit;
    driver.Wait();
    table->Append();
    table.reset();
    driver.Wait();
    // The controls left over are focused, clicked, given a key and drawn without their table.
    // Nothing is compared: the test passes when it gets through.
    for (auto* control : window->findChildren<QWidget*>()) control->setFocus();
    for (auto* button : window->findChildren<QAbstractButton*>()) button->click();
    grid->setFocus();
    driver.Key(Qt::Key_Down);
    window->grab();
}

TEST_F(UiTest, ChoicesShowAndStoreTheirValues) {
    Driver driver;
    Table row(db, "MASTER"), other(db, "MASTER");
    for (Table* t : {&row, &other}) {
        for (const char* c : {"ID", "N1", "Typ1"}) t->Stored(c);
        t->Open();
    }
    auto* window = new QWidget;
    auto* column = new QVBoxLayout(window);
    // The box stores "1" or "0" as text, and the group stores the value that belongs to the button
    // and not its position: "b" is 9. Joined, the row reads "19".
    auto* check = new BoundCheck(row, "N1", "Atrybuty", nullptr, QString("1"), QString("0"));
    auto* group =
        new BoundRadioGroup(row, "Typ1", "Rodzaj", {"a", "b"}, 2, {Value(std::int64_t(7)), Value(std::int64_t(9))});
    column->addWidget(check);
    column->addWidget(group);
    driver.Open(window);
    driver.Check("N1");
    driver.Choose("Typ1", "b");
    row.Post();
    EXPECT_EQ(Stored("N1 || Typ1 from MASTER"), "19");

    other.First();
    // 7 is the value of the first button, so the group of the other table has to move from "b" to
    // index 0.
    other[u"Typ1"].Set(7);
    other.Post();
    driver.Wait();
    EXPECT_EQ(group->ItemIndex(), 0);  // another window posted
}

TEST_F(UiTest, TheWheelRollsOnAfterAChoice) {
    Driver driver;
    auto* area = new QScrollArea;
    auto* list = new QComboBox;
    list->setObjectName("List");
    list->addItems({"a", "b", "c"});
    area->setWidget(list);
    driver.Open(area);
    driver.Choose("List", "b");
    driver.Enter("List");
    // One notch towards the user: 120 is the usual step of a wheel. A list that took it would go
    // on from "b" to "c", and it has the focus here.
    QWheelEvent notch({3, 3}, list->mapToGlobal(QPoint(3, 3)), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
    QApplication::sendEvent(list, &notch);
    EXPECT_EQ(list->currentText(), "b");
}

}  // namespace
}  // namespace platform
