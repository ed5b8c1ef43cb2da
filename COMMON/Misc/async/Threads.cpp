#include "COMMON/Misc/async/Threads.h"

#include <QCoreApplication>
#include <QThread>
#include <atomic>

#include "PLATFORM/data/Guard.h"

namespace misc {
namespace {

constexpr int kLastMoment = 3000;  // milliseconds

class Cancelable : public ICancelable {
public:
    void Cancel() override {
        if (!ended) fCanceled = true;
    }
    bool IsCanceled() const override { return fCanceled; }
    std::atomic<bool> ended = false;

private:
    std::atomic<bool> fCanceled = false;
};

// Frees itself after its report.
class Thread : public QThread {
public:
    Thread(std::shared_ptr<IThreadRunable> work, std::shared_ptr<QSemaphore> startEvent, int startTimeout)
        : fWork(std::move(work)), fStartEvent(std::move(startEvent)), fStartTimeout(startTimeout) {
        moveToThread(qApp->thread());
        connect(this, &QThread::finished, this, &Thread::Report);
        connect(qApp, &QCoreApplication::aboutToQuit, this, [this] {
            cancelable->Cancel();
            wait(kLastMoment);
        });
    }
    const std::shared_ptr<Cancelable> cancelable = std::make_shared<Cancelable>();

protected:
    void run() override try {
        if (fStartEvent && !fStartEvent->tryAcquire(1, fStartTimeout)) return;
        fWork->Run(*cancelable);
        fReturnValue = 0;
    } catch (...) {
        // The report tells.
    }

private:
    void Report() {
        cancelable->ended = true;
        platform::Guard([this] {
            if (fReturnValue != 0 || cancelable->IsCanceled())
                fWork->ThreadCanceled(fReturnValue);
            else
                fWork->ThreadFinished();
        });
        fWork.reset();
        deleteLater();
    }

    std::shared_ptr<IThreadRunable> fWork;
    std::shared_ptr<QSemaphore> fStartEvent;
    int fStartTimeout, fReturnValue = kThreadFailed;
};

}  // namespace

std::shared_ptr<ICancelable> StartThread(std::shared_ptr<IThreadRunable> work, std::shared_ptr<QSemaphore> startEvent,
                                         int startTimeout) {
    auto* thread = new Thread(std::move(work), std::move(startEvent), startTimeout);
    const auto cancelable = thread->cancelable;  // the thread may be gone soon
    thread->start();
    return cancelable;
}

void AsyncExec(std::function<void()> work) {
    QMetaObject::invokeMethod(
        qApp, [work = std::move(work)] { platform::Guard(work); }, Qt::QueuedConnection);
}

}  // namespace misc
