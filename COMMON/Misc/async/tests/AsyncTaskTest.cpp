#include "COMMON/Misc/async/AsyncTask.h"

#include <gtest/gtest.h>

#include <QThread>
#include <stdexcept>

#include "PLATFORM/system/Clock.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

using namespace misc;
using namespace Qt::StringLiterals;

namespace {

bool WaitFor(const std::function<bool()>& done) { return platform::Clock::The().WaitUntil(done, 10'000); }

bool InWindowThread() { return QThread::currentThread() == qApp->thread(); }

struct Report {
    QString steps;
    int returnValue = 0;
    std::vector<int> result;
};

// Counts to `limit` in the background, until it is cancelled or fails at a negative limit.
TAsyncTask<int, std::vector<int>> Counting(Report& report) {
    return {
        .OnPreExecute = [&] { report.steps += u"before "_s; },
        .DoInBackground =
            [](int& limit, const ICancelable& task) {
                EXPECT_FALSE(InWindowThread());
                if (limit < 0) throw std::runtime_error("no such number");
                std::vector<int> numbers;
                while (int(numbers.size()) < limit && !task.IsCanceled()) numbers.push_back(int(numbers.size()));
                return numbers;
            },
        .OnPostExecute =
            [&](std::vector<int>& numbers) {
                EXPECT_TRUE(InWindowThread());
                report.result = numbers;
                report.steps += u"after"_s;
            },
        .OnCanceled =
            [&](std::vector<int>&, int returnValue) {
                EXPECT_TRUE(InWindowThread());
                report.returnValue = returnValue;
                report.steps += u"cancelled"_s;
            },
    };
}

}  // namespace

TEST(AsyncTask, TheResultComesBackToTheWindows) {
    Report report;
    const auto task = Counting(report).Start(3);
    EXPECT_EQ(report.steps, u"before "_s);
    ASSERT_TRUE(WaitFor([&] { return report.steps == u"before after"_s; }));
    EXPECT_EQ(report.result, (std::vector{0, 1, 2}));
    task->Cancel();  // too late
    EXPECT_FALSE(task->IsCanceled());
}

TEST(AsyncTask, CancellingEndsWithTheCancelledStep) {
    Report report;
    const auto task = Counting(report).Start(std::numeric_limits<int>::max());
    task->Cancel();
    ASSERT_TRUE(WaitFor([&] { return report.steps == u"before cancelled"_s; }));
    EXPECT_EQ(report.returnValue, 0);
    EXPECT_TRUE(task->IsCanceled());
}

TEST(AsyncTask, AFailureIsNoResult) {
    Report report;
    Counting(report).Start(-1);
    ASSERT_TRUE(WaitFor([&] { return report.steps == u"before cancelled"_s; }));
    EXPECT_EQ(report.returnValue, kThreadFailed);
}

TEST(Threads, WorkThatNeverStartedIsNotFinished) {
    struct Work : IThreadRunable {
        void Run(const ICancelable&) override { heard += u"ran "_s; }
        void ThreadFinished() override { heard += u"finished"_s; }
        void ThreadCanceled(int returnValue) override { heard += u"cancelled %1"_s.arg(returnValue); }
        QString heard;
    };
    const auto late = std::make_shared<Work>(), ready = std::make_shared<Work>();
    const auto start = std::make_shared<QSemaphore>();
    StartThread(late, start, 20);
    ASSERT_TRUE(WaitFor([&] { return late.use_count() == 1; }));
    EXPECT_EQ(late->heard, u"cancelled -1"_s);
    StartThread(ready, start, 10'000);
    start->release();
    ASSERT_TRUE(WaitFor([&] { return ready.use_count() == 1; }));
    EXPECT_EQ(ready->heard, u"ran finished"_s);
}

TEST(Threads, WhatAThreadHandsOverRunsInOrderAndInTheGuard) {
    platform::ScriptedPrompts prompts;
    struct Object {
        ~Object() { freed = InWindowThread(); }
        bool& freed;
    };
    bool freed = false;
    QString heard;
    const std::unique_ptr<QThread> thread(QThread::create([&] {
        AsyncExec([&] {
            heard += u"1"_s;
            throw std::runtime_error("broken");
        });
        AsyncExec([&] { heard += u"2"_s; });
        AsyncDestroy(std::unique_ptr<Object>(new Object{freed}));
    }));
    thread->start();
    thread->wait();
    EXPECT_EQ(heard, u""_s);
    ASSERT_TRUE(WaitFor([&] { return freed; }));
    EXPECT_EQ(heard, u"12"_s);
    EXPECT_EQ(prompts.Told(), QStringList(u"broken"_s));
}
