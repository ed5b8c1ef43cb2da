#include "PLATFORM/system/Clock.h"

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QTimer>

namespace platform {
namespace {

Clock* inUse = nullptr;

}  // namespace

Clock& Clock::The() {
    static Clock real;
    return inUse ? *inUse : real;
}

void Clock::Use(Clock* clock) { inUse = clock; }

qint64 Clock::Milliseconds() {
    static const QElapsedTimer timer = [] {
        QElapsedTimer started;
        started.start();
        return started;
    }();
    return timer.elapsed();
}

QDateTime Clock::Now() { return QDateTime::currentDateTime(); }

void Clock::Wait(int milliseconds) {
    QEventLoop loop;
    QTimer::singleShot(milliseconds, Qt::PreciseTimer, &loop, &QEventLoop::quit);
    loop.exec();
}

bool Clock::WaitUntil(const std::function<bool()>& done, int milliseconds) {
    constexpr int kStep = 10;
    const qint64 end = Milliseconds() + milliseconds;
    while (!done()) {
        if (Milliseconds() >= end) return false;
        Wait(kStep);
    }
    return true;
}

void StandingClock::Wait(int milliseconds) {
    fElapsed += milliseconds;
    QCoreApplication::processEvents();
}

}  // namespace platform
