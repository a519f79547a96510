#include "support/TestClock.h"

#include "support/Patience.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QElapsedTimer>

#include <thread>

namespace {

std::atomic<int> unfinishedJobs = 0; // of all queues

// From its posting until it has ended, or was forgotten.
struct CountedJob {
    explicit CountedJob(Queue::Job job) : job(std::move(job)) { ++unfinishedJobs; }
    ~CountedJob() {
        job = nullptr;
        --unfinishedJobs;
    }
    Queue::Job job;
};

Queue::Job counted(Queue::Job job) {
    return [counted = std::make_shared<CountedJob>(std::move(job))] { counted->job(); };
}

[[maybe_unused]] const auto isCounting = Queue::watched = counted;

// A thread that pauses. It counts as resting until the clock wakes it, or its program ends.
struct PausingThread : Queue {
    void post(Job) override { wake(); }
    bool isCurrent() const override { return true; }

    void wake() {
        const std::lock_guard lock(mutex);
        if (!std::exchange(isAwake, true))
            ++unfinishedJobs;
        changed.notify_one();
    }

    void wait(const std::stop_token &ending) {
        --unfinishedJobs;
        std::unique_lock lock(mutex);
        changed.wait(lock, ending, [this] { return isAwake; });
    }

    std::mutex mutex;
    std::condition_variable_any changed;
    bool isAwake = false;
};

} // namespace

bool TestClock::pause(Duration duration, const std::stop_token &ending) {
    if (!holdsPauses || duration <= 0ms)
        return Clock::pause(duration, ending);
    PausingThread thread;
    const Timer end = after(duration, thread, [] {});
    thread.wait(ending);
    thread.wake();
    return !ending.stop_requested();
}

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
    EXPECT_TRUE(waitUntil([] { return unfinishedJobs == 0 && isElsewhereAtRest() && unfinishedJobs == 0; }))
        << "The program is still at work.";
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
