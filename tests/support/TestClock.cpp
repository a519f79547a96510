#include "support/TestClock.h"

#include "support/Patience.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QElapsedTimer>

#include <filesystem>
#include <fstream>
#include <thread>

#include <unistd.h>

namespace {

// What a queue still has to do.
struct Work {
    int jobs = 0;
    bool isPausing = false; // in the first of them, and the others wait for that
};

std::mutex workMutex; // for these
std::map<const Queue *, Work> workOf;
std::condition_variable_any pauseHasEnded;

thread_local const Queue *current = nullptr; // whose job this thread does

// From its posting until it has ended, or was forgotten.
struct CountedJob {
    CountedJob(const Queue &queue, Queue::Job job) : queue(&queue), job(std::move(job)) { count(+1); }
    ~CountedJob() {
        job = nullptr;
        count(-1);
    }

    void run() const {
        current = queue;
        job();
    }

    void count(int change) const {
        const std::lock_guard lock(workMutex);
        workOf[queue].jobs += change;
    }

    const Queue *queue;
    Queue::Job job;
};

Queue::Job counted(const Queue &queue, Queue::Job job) {
    return [counted = std::make_shared<CountedJob>(queue, std::move(job))] { counted->run(); };
}

[[maybe_unused]] const auto isCounting = Queue::watched = counted;

bool areQueuesAtRest() {
    const std::lock_guard lock(workMutex);
    return std::ranges::all_of(workOf, [](const auto &each) { return !each.second.jobs || each.second.isPausing; });
}

// Ends the pause of the thread that has made it, when a timer rings.
struct Waker : Queue {
    void post(Job) override {
        const std::lock_guard lock(workMutex);
        workOf[sleeper].isPausing = false;
        pauseHasEnded.notify_all();
    }
    bool isCurrent() const override { return false; }

    const Queue *const sleeper = current;
};

// Whether another thread of this program runs, or would if a processor were free.
bool isAnotherAtWork() {
    for (const auto &thread : std::filesystem::directory_iterator("/proc/self/task")) {
        std::string status;
        std::getline(std::ifstream(thread.path() / "stat"), status);
        const QString state = QString::fromStdString(status).section(u')', -1).left(2); // behind its name
        if (thread.path().filename() != std::to_string(gettid()) && (state == " R" || state == " D"))
            return true;
    }
    return false;
}

// On a busy machine, a thread would otherwise run out of time before it has had a processor. One that only spins is not
// waited for.
void letOthersWork() {
    QElapsedTimer timer;
    timer.start();
    while (isAnotherAtWork() && timer.elapsed() < 1000)
        std::this_thread::sleep_for(100us);
}

} // namespace

bool TestClock::pause(Duration duration, const std::stop_token &ending) {
    if (!holdsPauses || duration <= 0ms)
        return Clock::pause(duration, ending);
    Waker waker;
    const Timer end = after(duration, waker, [] {});
    std::unique_lock lock(workMutex);
    bool &isPausing = workOf[current].isPausing = true;
    pauseHasEnded.wait(lock, ending, [&] { return !isPausing; });
    isPausing = false;
    lock.unlock(); // the timer may be about to ring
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
    letOthersWork();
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
    EXPECT_TRUE(waitUntil([] { return areQueuesAtRest() && isElsewhereAtRest() && areQueuesAtRest(); }))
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
