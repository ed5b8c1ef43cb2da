#include "COMMON/Misc/async/windows/ProgressBar.h"

#include <gtest/gtest.h>

#include <QLabel>
#include <QProgressBar>
#include <QPushButton>

#include "COMMON/Misc/async/MessageBus.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

using namespace misc;
using namespace Qt::StringLiterals;
using platform::Prompts;

namespace {

// Posts a step and tells whether to go on.
bool Post(int position, const QString& question = {}, const QString& message = u"Działka 12/3"_s) {
    TMSB_ProgressBar step{.Message = message, .Position = position, .CancelConfirmation = question};
    GetMessageBus().Post(TMSB_ProgressBar::kTopic, step);
    return !step.IsCancel;
}

}  // namespace

TEST(ProgressWindow, AppearsWhenTheWorkProvesToBeLong) {
    platform::StandingClock clock;
    platform::Clock::Use(&clock);
    const struct {
        const char* name;
        void (TfrmProgressBar::*delay)(int);
        int limit, appearsAt;  // steps go from 0 by 10, and each takes a second
    } cases[] = {
        {"at once", nullptr, 0, 0},
        {"after 3 steps", &TfrmProgressBar::StartCountDelay, 3, 30},
        {"after 3 seconds", &TfrmProgressBar::StartTimeDelay, 3000, 40},
        {"beyond 60", &TfrmProgressBar::StartPositionDelay, 60, 70},
        {"never", &TfrmProgressBar::StartPositionDelay, 100, -1},
    };
    for (const auto& c : cases) {
        TfrmProgressBar* window = nullptr;
        int appeared = -1;
        TfrmProgressBar progress([&] {
            for (int position = 0; position <= 100; position += 10) {
                EXPECT_TRUE(Post(position));
                if (appeared < 0 && window->isVisible()) appeared = position;
                clock.Wait(1000);
            }
        });
        window = &progress;
        if (c.delay) (progress.*c.delay)(c.limit);
        EXPECT_EQ(progress.ShowModal(), platform::ModalResult::Ok);
        EXPECT_EQ(appeared, c.appearsAt) << c.name;
        EXPECT_FALSE(progress.isVisible()) << c.name;
    }
    platform::Clock::Use(nullptr);
}

TEST(ProgressWindow, CancellingMayBeTakenBack) {
    platform::ScriptedPrompts prompts;
    TfrmProgressBar* window = nullptr;
    const QString question = u"Czy na pewno przerwać pobieranie danych o działkach ?"_s;
    TfrmProgressBar progress([&] {
        auto* cancel = window->findChild<QPushButton*>(u"btnCancel"_s);
        EXPECT_TRUE(Post(10, question));
        EXPECT_TRUE(window->isVisible());
        cancel->click();
        EXPECT_FALSE(cancel->isEnabled());
        prompts.Reply(question, Prompts::Answer::No);
        EXPECT_TRUE(Post(20, question));
        EXPECT_TRUE(cancel->isEnabled());

        window->close();  // asks for the same, and the window stays
        EXPECT_TRUE(window->isVisible());
        prompts.Reply(question, Prompts::Answer::Yes);
        EXPECT_FALSE(Post(0, question)) << "the first step of the next file must not forget it";
        EXPECT_EQ(window->findChild<QLabel*>(u"lblMessage"_s)->text(), u"Przerwano."_s);
        EXPECT_TRUE(Post(0, question)) << "what is started after the cancelled work runs";
        cancel->click();
        EXPECT_FALSE(Post(-1, question)) << "nobody is asked";
    });
    window = &progress;
    progress.ShowModal();
}

TEST(ProgressWindow, AFailureClosesIt) {
    TfrmProgressBar progress([] {
        Post(10);
        throw std::runtime_error("no answer");
    });
    EXPECT_THROW(progress.ShowModal(), std::runtime_error);
    EXPECT_FALSE(progress.isVisible());
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
    EXPECT_TRUE(Post(20));
}

TEST(ProgressWindow, WorkThatGoesOnClosesItWhenItIsDone) {
    using Window = TMSB_ProgressBar::Window;
    TMSB_ProgressBar own{.Position = 10, .window = Window::Own}, done{.Position = 90, .window = Window::Close};
    bool stayed = false;
    TfrmProgressBar* window = nullptr;
    TfrmProgressBar progress([&] {
        GetMessageBus().Post(TMSB_ProgressBar::kTopic, own);
        QMetaObject::invokeMethod(
            window,
            [&] {
                stayed = window->isVisible();
                GetMessageBus().Post(TMSB_ProgressBar::kTopic, done);
            },
            Qt::QueuedConnection);
    });
    window = &progress;
    EXPECT_EQ(progress.ShowModal(), platform::ModalResult::Ok);
    EXPECT_TRUE(stayed);
}
