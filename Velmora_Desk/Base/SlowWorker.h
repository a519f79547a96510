#pragma once

#include "Base/Listeners.h"
#include "Base/SerialQueue.h"

// Does what takes seconds, one thing after another, so that two rapid tasks, for example, never mix. When the program
// ends, it stops in the middle of a pause.
class SlowWorker {
public:
    explicit SlowWorker(Clock &clock, const char *name = "slow worker") : clock(clock), queue(name) {}
    ~SlowWorker() { end(); }

    // If this ends before its turn, it is forgotten.
    void post(Queue::Job job);
    // Does it at every change from now on.
    [[nodiscard]] Subscription follow(Listeners &changes, Queue::Job job) { return changes.add(queue, std::move(job)); }

    [[nodiscard]] Timer after(Clock::Duration delay, Queue::Job job) {
        return clock.after(delay, queue, std::move(job));
    }

    // Returns when nothing is being done any more. Call it before anything ends that the jobs need.
    void end();

    // For its jobs. They return false when the program ends: the job then has to end soon.
    bool pause(Clock::Duration duration) { return clock.pause(duration, ending.get_token()); }
    // Waits until something is so. Also false when it doesn't become so in time.
    bool await(Clock::Duration longest, const std::function<bool()> &isSo);
    // Waits until what `begin` has begun calls `done`, on any thread.
    bool await(const std::function<void(Queue::Job done)> &begin);

private:
    Clock &clock;
    std::stop_source ending;
    SerialQueue queue;
};
