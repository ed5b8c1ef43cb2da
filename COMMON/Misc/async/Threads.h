#pragma once
#include <QSemaphore>
#include <functional>
#include <memory>

// Work beside the thread of the windows, and the way back to it.
namespace misc {

class ICancelable {
public:
    virtual ~ICancelable() = default;
    virtual void Cancel() = 0;  // asks the work to stop; does nothing once its end was reported
    virtual bool IsCanceled() const = 0;
};

// What a thread does. One of the two reports follows in the thread of the windows; after it the object is let go there.
class IThreadRunable {
public:
    virtual ~IThreadRunable() = default;
    virtual void Run(const ICancelable& thread) = 0;  // looks at `thread` now and then
    virtual void ThreadFinished() = 0;
    virtual void ThreadCanceled(int returnValue) = 0;  // 0: cancelled; kThreadFailed: it threw, or never ran
};
constexpr int kThreadFailed = -1;

// Starts a thread that nobody has to keep. With `startEvent` the work waits for its release, at most `startTimeout`
// milliseconds (-1: for ever). When the program ends, threads are cancelled and given a moment.
std::shared_ptr<ICancelable> StartThread(std::shared_ptr<IThreadRunable> work,
                                         std::shared_ptr<QSemaphore> startEvent = {}, int startTimeout = -1);

// Runs `work` later in the thread of the windows, in the command guard. From any thread; what one thread hands over
// runs in that order.
void AsyncExec(std::function<void()> work);

// Frees an object that only the thread of the windows may free.
template <class T>
void AsyncDestroy(std::unique_ptr<T> object) {
    AsyncExec([object = std::shared_ptr<T>(std::move(object))] {});
}

}  // namespace misc
