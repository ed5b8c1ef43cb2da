#include <QAction>
#include <QLineEdit>
#include <QTest>

#include "PLATFORM/system/Clock.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/GuiProgress.h"
#include "PLATFORM/ui/GuiPrompts.h"
#include "PLATFORM/ui/testing/Driver.h"

namespace platform {
namespace {

TEST(ModalGuard, AKeyPressedDuringACommandStartsNoOtherInsideIt) {
    StandingClock clock;
    Clock::Use(&clock);
    const auto realClock = qScopeGuard([] { Clock::Use(nullptr); });
    const GuiProgress display;
    std::optional<Progress> progress;
    const std::pair<const char*, std::function<void()>> interruptions[] = {
        {"question", [] { GuiPrompts().AskYesNo("Rozrzucić?"); }},
        {"dialog", [] { Form().ShowModal(); }},
        {"progress", [&] { (void)progress->GoOn(); }},
    };
    for (const auto& [name, interrupt] : interruptions) {
        SCOPED_TRACE(name);
        QLineEdit window;
        int commands = 0;
        // As in the menu of a grid.
        window.addAction("Kasuj wiersz", Qt::Key_F8, [&] { ++commands; })
            ->setShortcutContext(Qt::WidgetWithChildrenShortcut);
        window.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
        const auto press = [&] { QTest::keyClick(window.windowHandle(), Qt::Key_F8); };
        press();
        ASSERT_EQ(commands, 1);

        progress.emplace("Przeliczanie zadań");
        clock.Wait(1000);
        const auto pressAndAnswer = [&] {
            press();
            QApplication::activeModalWidget()->close();
        };
        QMetaObject::invokeMethod(&window, pressAndAnswer, Qt::QueuedConnection);
        interrupt();
        EXPECT_EQ(commands, 1);
    }
}

TEST(ModalGuard, NoPinnedWindowHidesADialogAndNoneStaysWhereTheMainWindowWas) {
    QWidget main, pinned;
    pinned.setWindowFlag(Qt::WindowStaysOnTopHint);
    main.resize(300, 200);
    main.show();
    pinned.show();
    const auto isOnTop = [&] { return pinned.windowHandle()->flags().testFlag(Qt::WindowStaysOnTopHint); };
    Form dialog;
    dialog.resize(100, 80);
    for (const QPoint place : {QPoint(400, 300), QPoint(20, 40)}) {
        main.move(place);
        main.activateWindow();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&main));
        QMetaObject::invokeMethod(
            &dialog,
            [&] {
                EXPECT_FALSE(isOnTop());
                EXPECT_TRUE(main.frameGeometry().contains(dialog.geometry().center()));
                dialog.close();
            },
            Qt::QueuedConnection);
        dialog.ShowModal();
        EXPECT_TRUE(isOnTop());
    }
}

}  // namespace
}  // namespace platform
