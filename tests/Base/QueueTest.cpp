/*
 * Checks the order in which queues run their jobs, what becomes of those still waiting at the end,
 * and when the timers of both clocks ring. A serial queue works on a thread of its own, so its
 * results are read after its end or after a job that was waited for; the main queue gets its turns
 * from settle().
 */
#include "Base/MainQueue.h"
#include "Base/SerialQueue.h"
#include "Base/SystemClock.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QElapsedTimer>

#include <sys/resource.h>

TEST(SerialQueue, RunsJobsOfManyThreadsOneAtATimeAndEachThreadsInOrder) {
    std::vector<std::vector<int>> seen(4);
    {
        // Ends with this block: its destructor has to run what is left of the 4,000 jobs before
        // `seen` is read.
        SerialQueue queue("test");
        std::vector<std::thread> threads;
        for (int thread = 0; thread < 4; ++thread)
            threads.emplace_back([&, thread] {
                for (int number = 0; number < 1000; ++number)
                    queue.post([&, thread, number] { seen[thread].push_back(number); });
            });
        for (std::thread &thread : threads)
            thread.join();
    }
    for (const auto &numbers : seen) {
        ASSERT_EQ(numbers.size(), 1000u);
        EXPECT_TRUE(std::is_sorted(numbers.begin(), numbers.end()));
    }
}

TEST(SerialQueue, WaitsForAJobAndRunsItDirectlyFromItsOwnThread) {
    SerialQueue queue("test");
    QStringList order;
    queue.runAndWait([&] {
        queue.post([&] { order << "posted"; });
        // Queued, this would never end, as the thread would wait for itself; so it runs at once,
        // ahead of the posted job.
        queue.runAndWait([&] { order << "direct"; });
    });
    // Queued behind the posted job, which has therefore run when this returns.
    queue.runAndWait([] {});
    EXPECT_EQ(order, QStringList({"direct", "posted"}));
}

TEST(SerialQueue, IsAloneInBeingNice) {
    int niceness = 0;
    // On Linux, 0 asks about the calling thread, hence two values in one process.
    SerialQueue("test", 5).runAndWait([&] { niceness = getpriority(PRIO_PROCESS, 0); });
    EXPECT_EQ(niceness, getpriority(PRIO_PROCESS, 0) + 5);
}

TEST(MainQueue, RunsAJobInALaterTurn) {
    MainQueue queue;
    QStringList order;
    queue.post([&] {
        queue.post([&] { order << "inner"; });
        order << "outer";
    });
    order << "caller";
    settle();
    EXPECT_EQ(order, QStringList({"caller", "outer", "inner"}));
}

TEST(MainQueue, TakesItsPendingJobsWithIt) {
    // The queue is gone at the end of this statement, before its job has had a turn.
    MainQueue().post([] { FAIL(); });
    settle();
}

TEST(TestClock, RunsTimersInTheirOrderAndTime) {
    TestClock clock;
    MainQueue queue;
    QStringList order;
    const auto note = [&](const QString &name) { order << name + " " + QString::number(clock.elapsed() / 1ms); };
    const Timer late = clock.after(300ms, queue, [&] { note("late"); });
    const Timer repeated = clock.every(200ms, queue, [&] { note("repeated"); });
    Timer cancelled = clock.after(100ms, queue, [&] { note("cancelled"); });
    cancelled.cancel();
    clock.advance(400ms);
    EXPECT_EQ(order, QStringList({"repeated 200", "late 300", "repeated 400"}));
    EXPECT_FALSE(late.isActive());
    EXPECT_TRUE(repeated.isActive());
}

TEST(TestClock, MakesUpForNoRingThatABusyQueueHasMissed) {
    struct BusyQueue : Queue {
        std::vector<Job> jobs;
        void post(Job job) override { jobs.push_back(std::move(job)); }
        bool isCurrent() const override { return false; }
    } queue;
    TestClock clock;
    int rings = 0;
    const Timer repeated = clock.every(1s, queue, [&] { ++rings; });
    for (const int passed : {1, 2}) {
        // A hundred rings fall due, but while one waits in the queue no other is posted.
        clock.advance(100s);
        ASSERT_EQ(queue.jobs.size(), 1u);
        std::exchange(queue.jobs, {}).front()();
        EXPECT_EQ(rings, passed);
    }
}

TEST(SystemClock, RingsInTime) {
    SystemClock clock;
    SerialQueue queue("test");
    std::atomic<int> rings = 0;
    QElapsedTimer elapsed;
    elapsed.start();
    const Timer repeated = clock.every(5ms, queue, [&] { ++rings; });
    while (rings < 4 && elapsed.elapsed() < 5000)
        clock.sleep(1ms);
    // The fourth ring is due at 4 × 5 = 20 ms. Without any, the loop ends after 5 s.
    EXPECT_GE(elapsed.elapsed(), 20);
    EXPECT_LT(elapsed.elapsed(), 500);
}
