#include "support/TestClock.h"

#include "support/Patience.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QElapsedTimer>

#include <thread>

void TestClock::add(Alarm alarm) {
    const std::lock_guard lock(mutex);
    const Duration due = alarm.due;
    alarms.emplace(due, std::move(alarm));
}

void TestClock::advance(Duration duration) {
    settle();
    pass(duration, settle);
}

void TestClock::pass(Duration duration, const Queue::Job &afterEach) {
    const Duration end = elapsed() + duration;
    while (true) {
        {
            const std::lock_guard lock(mutex);
            if (alarms.empty() || alarms.begin()->first > end)
                break;
            auto due = alarms.extract(alarms.begin());
            time = std::max(elapsed(), due.key());
            if (ring(due.mapped(), elapsed())) {
                due.key() = due.mapped().due;
                alarms.insert(std::move(due));
            }
        }
        afterEach();
    }
    time = std::max(elapsed(), end);
}

void settle() {
    EXPECT_TRUE(waitUntil([] {
        return Queue::unfinishedJobs() == 0 && isElsewhereAtRest() && Queue::unfinishedJobs() == 0;
    })) << "The program is still at work.";
}

bool waitUntil(const std::function<bool()> &condition) {
    // After a failure most further steps fail, too: they are given less time.
    const auto longest = testing::Test::HasFailure() ? 2s : patience;
    QElapsedTimer timer;
    timer.start();
    do {
        QCoreApplication::processEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        if (condition())
            return true;
        // A long wait leaves the processor to whatever is waited for.
        timer.elapsed() < 2 ? std::this_thread::yield() : std::this_thread::sleep_for(200us);
    } while (timer.elapsed() * 1ms < longest);
    return false;
}
