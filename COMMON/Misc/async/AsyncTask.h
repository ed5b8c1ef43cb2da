#pragma once
#include "COMMON/Misc/async/Threads.h"

namespace misc {

// One piece of work beside the windows, step by step:
//
//     TAsyncTask<Request, Parcel>{
//         .DoInBackground = [](Request& r, const ICancelable& task) { return Download(r.address, task); },
//         .OnPostExecute = [this](Parcel& parcel) { Show(parcel); },
//     }.Start({address});
//
// From the start until the last step the parameters belong to the background; nobody has to keep the task.
template <class TParams, class TResult>
struct TAsyncTask {
    std::function<void()> OnPreExecute = {};                                   // by the caller, before all
    std::function<TResult(TParams&, const ICancelable&)> DoInBackground = {};  // in a thread of its own
    std::function<void(TResult&)> OnPostExecute = {};                          // in the thread of the windows
    std::function<void(TResult&, int returnValue)> OnCanceled = {};            // there too, in place of the former

    std::shared_ptr<ICancelable> Start(TParams params) const {
        if (OnPreExecute) OnPreExecute();
        return StartThread(std::make_shared<Work>(*this, std::move(params)));
    }

private:
    class Work : public IThreadRunable {
    public:
        Work(const TAsyncTask& steps, TParams params) : fSteps(steps), fParams(std::move(params)) {}
        void Run(const ICancelable& thread) override { fResult = fSteps.DoInBackground(fParams, thread); }
        void ThreadFinished() override {
            if (fSteps.OnPostExecute) fSteps.OnPostExecute(fResult);
        }
        void ThreadCanceled(int returnValue) override {
            if (fSteps.OnCanceled) fSteps.OnCanceled(fResult, returnValue);
        }

    private:
        const TAsyncTask fSteps;
        TParams fParams;
        TResult fResult{};
    };
};

}  // namespace misc
