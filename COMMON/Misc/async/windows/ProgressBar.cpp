#include "COMMON/Misc/async/windows/ProgressBar.h"

#include <QApplication>
#include <QCloseEvent>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QScopeGuard>
#include <QScreen>

#include "COMMON/Misc/async/MessageBus.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;

namespace misc {

TfrmProgressBar::TfrmProgressBar(std::function<void()> work)
    : fWork(std::move(work)), fMessage(new QLabel), fBar(new QProgressBar), fCancel(new QPushButton(u"Przerwij"_s)) {
    setWindowTitle(u"Proszę czekać..."_s);
    setWindowFlags(Qt::Dialog);
    fMessage->setObjectName(u"lblMessage"_s);
    fMessage->setTextFormat(Qt::PlainText);
    fMessage->setWordWrap(true);
    fBar->setObjectName(u"pbMain"_s);
    fCancel->setObjectName(u"btnCancel"_s);
    fCancel->setIcon(style()->standardIcon(QStyle::SP_DialogCancelButton));
    platform::OnClick(fCancel, [this] { Cancel(true); });
    OnKeyDown = [this](QKeyEvent& key) {
        if (key.key() == Qt::Key_Escape) fCancel->click();
        return key.key() == Qt::Key_Escape;
    };

    auto* column = new QVBoxLayout(this);
    column->setSpacing(8);
    column->addWidget(fMessage, 1);
    column->addWidget(fBar);
    column->addWidget(fCancel, 0, Qt::AlignHCenter);
    setFixedSize(420, 100);
}

void TfrmProgressBar::SetDelay(Delay delay, int limit) {
    fDelay = delay;
    fLimit = limit;
    Restart();
}

void TfrmProgressBar::Restart() {
    fStart = fDelay == Delay::Time ? platform::Clock::The().Milliseconds() : 0;
    // One that the work hasn't heard of yet still counts.
    if (fCancelTold) Cancel(false);
    fMessage->clear();
}

void TfrmProgressBar::Cancel(bool on) {
    fCanceled = on;
    fCancelTold = false;
    fCancel->setEnabled(!on);
}

ModalResult TfrmProgressBar::ShowModal() {
    Cancel(false);
    Restart();
    fStays = false;
    TMessageBusSubscribers bus;
    bus.Subscribe<TMSB_ProgressBar>(TMSB_ProgressBar::kTopic, [this](TMSB_ProgressBar& step) { Update(step); });
    {
        fWorking = true;
        const auto end = qScopeGuard([this] {
            fWorking = false;
            close();
        });
        fWork();
    }
    return fStays ? Form::ShowModal() : ModalResult::Ok;
}

void TfrmProgressBar::closeEvent(QCloseEvent* event) {
    if (!fWorking) return Form::closeEvent(event);
    event->ignore();
    Cancel(true);
}

void TfrmProgressBar::Update(TMSB_ProgressBar& step) {
    using Window = TMSB_ProgressBar::Window;
    if (step.window != Window::ClosesByItself) fStays = step.window == Window::Own;
    if (step.window == Window::Close && !fWorking) SetResult(ModalResult::Ok);
    if (step.Position == step.Min) Restart();
    ShowStep(step);
    Answer(step);
    // As long as nothing is seen, clicks wait: a window that they are meant for must not act in the middle of the work.
    QCoreApplication::processEvents(isVisible() ? QEventLoop::AllEvents : QEventLoop::ExcludeUserInputEvents);
}

void TfrmProgressBar::ShowStep(const TMSB_ProgressBar& step) {
    if (step.Position < 0) {
        fMessage->setText(step.Message);
        fBar->setValue(fBar->maximum());
    } else if (MayAppear(step.Position)) {
        if (!isVisible()) Appear();
        fBar->setRange(step.Min, step.Max);
        fBar->setValue(step.Position);
        fMessage->setText(step.Message);
    }
}

bool TfrmProgressBar::MayAppear(int position) {
    switch (fDelay) {
        case Delay::Time:
            return platform::Clock::The().Milliseconds() - fStart > fLimit;
        case Delay::Count:
            return ++fStart > fLimit;
        case Delay::Position:
            return position > fLimit;
        case Delay::None:
            break;
    }
    return true;
}

void TfrmProgressBar::Appear() {
    setWindowModality(Qt::ApplicationModal);
    move(screen()->availableGeometry().center() - rect().center());
    show();
}

void TfrmProgressBar::Answer(TMSB_ProgressBar& step) {
    if (fCanceled && step.Position >= 0 && !step.CancelConfirmation.isEmpty() &&
        !platform::Prompts::The().AskToLose(step.CancelConfirmation))
        Cancel(false);
    step.IsCancel = fCancelTold = fCanceled;
    if (!fCanceled) return;
    fBar->setValue(fBar->minimum());
    fMessage->setText(u"Przerwano."_s);
}

}  // namespace misc
