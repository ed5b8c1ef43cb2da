#pragma once
#include <QDateTime>
#include <functional>

namespace platform {

// The time, and waiting for it. Tests put one in whose waits end at once.
class Clock {
public:
    static Clock& The();
    static void Use(Clock* clock);  // nullptr: the real one
    virtual ~Clock() = default;

    virtual qint64 Milliseconds();  // since some moment; never goes back
    virtual QDateTime Now();

    // Windows, ports and timers go on working meanwhile. Never call it where a second start of the same command would
    // do harm without locking that command first.
    virtual void Wait(int milliseconds);

    // Waits until `done`, at most `milliseconds`; false when they are over.
    bool WaitUntil(const std::function<bool()>& done, int milliseconds);
};

// A clock that goes only when somebody waits.
class StandingClock : public Clock {
public:
    qint64 Milliseconds() override { return fElapsed; }
    QDateTime Now() override { return start.addMSecs(fElapsed); }
    void Wait(int milliseconds) override;

    QDateTime start = QDateTime(QDate(2024, 5, 17), QTime(12, 0));

private:
    qint64 fElapsed = 0;
};

}  // namespace platform
