#pragma once

#include "Base/Clock.h"

#include <map>
#include <mutex>

// A clock that a test moves. Usable from any thread.
class TestClock : public Clock {
public:
    explicit TestClock(const QDateTime &start = QDateTime(QDate(2026, 3, 14), QTime(9, 26, 53))) : start(start) {}

    QDateTime now() const override { return start.addMSecs(elapsed() / 1ms); }
    Duration elapsed() const override { return time; }

    // Returns at once; the time has passed.
    void sleep(Duration duration) override { time = time.load() + duration; }

    // So does this, unless pauses are held: until the test has let their time pass.
    bool pause(Duration duration, const std::stop_token &ending) override;
    bool holdsPauses = false;

    // Lets `duration` pass: runs every timer that falls due, at its own time, and all that follows from it on any
    // queue, before the next. Call it on the main thread.
    void advance(Duration duration);

    // The same while something hangs: posts what falls due once no thread has anything to do, and waits for nothing
    // but `afterEach`.
    void pass(
        Duration duration, const Queue::Job &afterEach = [] {});

    // Sets the date and time of day and leaves the timers alone.
    void setNow(const QDateTime &now) { start = now.addMSecs(-(elapsed() / 1ms)); }

protected:
    void add(Alarm alarm) override;

private:
    QDateTime start;
    std::atomic<Duration> time{Duration(0)};
    std::mutex mutex;
    std::multimap<Duration, Alarm> alarms;
};

// Runs the event loop until every queue of the program is idle; the test fails if that never comes.
void settle();

// What must be at rest besides the queues before settle() returns, such as a virtual USB bus.
inline std::function<bool()> isElsewhereAtRest = [] { return true; };

// Runs the event loop until something outside the program has led to `condition`; false if that never comes.
bool waitUntil(const std::function<bool()> &condition);
