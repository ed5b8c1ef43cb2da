#include <QDialog>
#include <QScrollBar>
#include <QWindow>

#include "APPS/Fieldor/core/services/windows/MessageLogWindow.h"
#include "APPS/Fieldor/core/services/windows/MessageOnceDialog.h"
#include "PLATFORM/ui/testing/Driver.h"

using namespace fieldor;
using namespace Qt::StringLiterals;
using platform::Driver;

namespace {

struct MessageWindowsTest : testing::Test {
    Driver driver;
    QWidget owner;
    TMesg mesg;
    MessageWindowsTest() {
        UseMessageWindows(mesg, &owner);
        driver.Use(Log());
    }
    TDlgMsg& Log() { return *owner.findChild<TDlgMsg*>(); }
};

TEST_F(MessageWindowsTest, TheLogShowsWhenABatchHasSomethingToSay) {
    mesg.msgoff();
    EXPECT_FALSE(Log().isVisible());
    mesg.error(u"Brak punktu 12"_s);
    mesg.msg(u"Wczytano 7 punktów"_s);
    EXPECT_TRUE(Log().isVisible());
    EXPECT_EQ(driver.Text("MsgMemo"), u"Brak punktu 12\nWczytano 7 punktów");
    driver.Press("OKBtn");
    EXPECT_FALSE(Log().isVisible());
    mesg.msg(u"nowy"_s);
    EXPECT_EQ(driver.Text("MsgMemo"), u"nowy");
    driver.Key(Qt::Key_Return);
    EXPECT_FALSE(Log().isVisible());
    mesg.msg(u"nowszy"_s);
    EXPECT_EQ(driver.Text("MsgMemo"), u"nowszy");
    Log().close();  // by its frame, perhaps by chance
    mesg.msg(u"najnowszy"_s);
    EXPECT_EQ(driver.Text("MsgMemo"), u"nowszy\nnajnowszy");
}

// The test platform activates whatever is shown, so the window's own wish is looked at.
TEST_F(MessageWindowsTest, ARemarkLeavesTheKeyboardToWhoeverIsTyping) {
    mesg.log(u"Punkt 7: domiar większy od 25 m"_s);
    EXPECT_TRUE(Log().isVisible() && Log().testAttribute(Qt::WA_ShowWithoutActivating));
    driver.Press("OKBtn");
    mesg.msgoff();
    mesg.msg(u"Obliczam pikiety"_s);
    EXPECT_FALSE(Log().testAttribute(Qt::WA_ShowWithoutActivating));
    driver.Press("OKBtn");
    mesg.msgoff();
    mesg.msgon();  // nothing to say
    mesg.log(u"Punkt 8: domiar większy od 25 m"_s);
    EXPECT_TRUE(Log().testAttribute(Qt::WA_ShowWithoutActivating));
}

// One that belongs to no window falls behind the main one, with all that it is told from then on.
TEST_F(MessageWindowsTest, TheLogStaysAboveTheMainWindowAfterADialog) {
    owner.show();
    {
        QDialog above;
        above.setModal(true);
        above.show();
        mesg.log(u"Brak punktu 12"_s);
        EXPECT_EQ(Log().windowHandle()->transientParent(), above.windowHandle());
    }
    QApplication::processEvents();
    EXPECT_EQ(Log().windowHandle()->transientParent(), owner.windowHandle());
    EXPECT_TRUE(Log().isVisible());
}

TEST_F(MessageWindowsTest, AQuestionOverTheLinesMayLeaveThemInSight) {
    mesg.msgoff();
    mesg.warning(u"Odchyłka 0.12"_s);
    driver.OnDialog("TDlgMsg", [](Driver& d) { d.Press("YesBtn"); });
    EXPECT_TRUE(mesg.askMsg());
    EXPECT_FALSE(Log().isVisible());
    driver.OnDialog("TDlgMsg", [](Driver& d) {
        d.Check("Niezamykaj");
        d.Press("NoBtn");
    });
    EXPECT_FALSE(mesg.askMsg());
    EXPECT_TRUE(Log().isVisible());
    EXPECT_EQ(driver.Text("MsgMemo"), u"Odchyłka 0.12");
    driver.OnDialog("TDlgMsg", [](Driver& d) { d.Key(Qt::Key_Return); });
    EXPECT_FALSE(mesg.askMsg());
}

// It once showed nothing but the end of a warning.
TEST_F(MessageWindowsTest, AQuestionUnderATableShowsAllOfIt) {
    mesg.msgoff();
    mesg.FontOn();
    mesg.warning(u"Nawiązania 2 i 5 różnią się o 3.0020, a jeżeli przestawiono koło, podziel stanowisko na dwa"_s);
    mesg.msg(u"Liczyć pikiety?"_s);
    driver.OnDialog("TDlgMsg", [](Driver& d) {
        EXPECT_EQ(d.Find<QPlainTextEdit>("MsgMemo").horizontalScrollBar()->maximum(), 0);
        d.Press("NoBtn");
    });
    EXPECT_FALSE(mesg.askMsg());
}

TEST_F(MessageWindowsTest, AnAnswerForTheRestOfTheRun) {
    driver.OnDialog("TDlgMessageOnce", [](Driver& d) {
        EXPECT_EQ(d.Text("MessageLabel"), u"Usunąć punkt?");
        d.Check("DontShow");
        d.Press("&Tak");
    });
    EXPECT_TRUE(mesg.AskOnce(u"Usunąć punkt?"_s));
    EXPECT_TRUE(mesg.AskOnce(u"Usunąć punkt?"_s));
}

// Also after a click on the check box.
TEST_F(MessageWindowsTest, EnterLosesNothing) {
    for (const auto icon : {platform::Prompts::Icon::Information, platform::Prompts::Icon::Loss}) {
        driver.OnDialog("TDlgMessageOnce", [](Driver& d) { d.Key(Qt::Key_Return); });
        EXPECT_EQ(mesg.AskOnce(u"Zamienić?"_s, icon), icon != platform::Prompts::Icon::Loss);
        driver.OnDialog("TDlgMessageOnce", [](Driver& d) {
            d.Enter("DontShow");
            d.Key(Qt::Key_Return);
        });
        EXPECT_EQ(mesg.AskOnce(u"Zamienić?"_s, icon), icon != platform::Prompts::Icon::Loss);
    }
}

}  // namespace
