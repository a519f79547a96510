#pragma once

#include "Base/Clock.h"
#include "Base/SerialQueue.h"

// Does what takes seconds, one thing after another, so that two rapid tasks never mix. When the program ends, it stops
// in the middle of a pause.
class SlowWorker {
public:
    explicit SlowWorker(Clock &clock) : clock(clock) {}
    ~SlowWorker() { end(); }

    void post(Queue::Job job);

    // Returns when nothing is being done any more. What is posted from then on is forgotten. Call it before anything
    // ends that the jobs need.
    void end();

    // These are for its jobs, which end soon after a "false": the program does.
    bool pause(Clock::Duration duration);
    // Waits until what `begin` has begun calls `done`, on any thread.
    bool await(const std::function<void(Queue::Job done)> &begin);

private:
    Clock &clock;

    // Also held by what is still awaited.
    struct State {
        std::mutex mutex;
        std::condition_variable changed;
        bool isEnding = false;
    };
    const std::shared_ptr<State> state = std::make_shared<State>();

    SerialQueue queue{"rapid tasks"};
};
