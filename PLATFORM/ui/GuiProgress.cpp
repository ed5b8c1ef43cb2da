#include "PLATFORM/ui/GuiProgress.h"

#include <QApplication>
#include <QDialog>
#include <QLabel>
#include <QProgressBar>
#include <QPushButton>
#include <QVBoxLayout>
#include <algorithm>

#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/ModalGuard.h"

namespace platform {
namespace {

constexpr qint64 kUnseen = 500, kBetweenLooks = 50;  // milliseconds

// Since the last call. The time that the user takes to answer is not that of the work.
bool WasAsked() {
    static bool asked = (Prompts::Listeners().push_back([] { asked = true; }), false);
    return std::exchange(asked, false);
}

}  // namespace

// It has no parent: the work may close any other window.
class GuiProgress::Window : public QDialog {
public:
    Window() {
        setObjectName(QStringLiteral("Progress"));
        setWindowTitle(QStringLiteral("Proszę czekać..."));
        setWindowModality(Qt::ApplicationModal);
        setAttribute(Qt::WA_QuitOnClose, false);
        fTitle->setTextFormat(Qt::PlainText);
        auto* stop = new QPushButton(QStringLiteral("Przerwij"));
        connect(stop, &QPushButton::clicked, this, &Window::reject);
        auto* column = new QVBoxLayout(this);
        column->addWidget(fTitle);
        column->addWidget(fBar);
        column->addWidget(stop, 0, Qt::AlignHCenter);
        setMinimumWidth(380);
    }

    void Show(const Progress& work) {
        constexpr int kWhole = 1000;
        fTitle->setText(work.Title());
        fBar->setMaximum(work.Steps() > 0 ? kWhole : 0);
        if (work.Steps() > 0) fBar->setValue(int(std::min(work.Done(), work.Steps()) * kWhole / work.Steps()));
        show();
    }

    void reject() override { Stopped = true; }  // Esc and the closing cross too
    bool Stopped = false;

private:
    QLabel* fTitle = new QLabel;
    QProgressBar* fBar = new QProgressBar;
    ModalGuard fKeys;
};

GuiProgress::GuiProgress() = default;
GuiProgress::~GuiProgress() = default;

void GuiProgress::Begin() {
    WasAsked();
    fNextLook = Clock::The().Milliseconds() + kUnseen;
}

// No event is handled before the window is there: a click would start a second command in the middle of this one.
bool GuiProgress::Show(const Progress& work) {
    if (WasAsked() && !fWindow) Begin();
    const qint64 now = Clock::The().Milliseconds();
    if (now < fNextLook) return true;
    if (!fWindow) fWindow = std::make_unique<Window>();
    fWindow->Show(work);
    QApplication::processEvents(QEventLoop::AllEvents, 10);  // a click whole, before a waiting call keeps its rest back
    // Other windows follow what the work changes. That may be slow, and must not take more than a fifth of the time.
    const qint64 after = Clock::The().Milliseconds();
    fNextLook = after + std::max(kBetweenLooks, 4 * (after - now));
    return !fWindow->Stopped;
}

void GuiProgress::End() { fWindow.reset(); }

}  // namespace platform
