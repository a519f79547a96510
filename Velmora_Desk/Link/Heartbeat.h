#pragma once

#include "Base/Clock.h"

#include <atomic>

// Tells the device now and then that the program is there, and notices when nothing has come from the device for too
// long. While a transfer runs, it does neither. Runs on the link's queue.
class Heartbeat {
public:
    struct Actions {
        std::function<bool()> isTransferring;
        Queue::Job beat;    // at once, and then every two seconds
        Queue::Job timeOut; // nothing has come for ten seconds
    };

    Heartbeat(Clock &clock, Queue &queue, Actions actions) : clock(clock), queue(queue), actions(std::move(actions)) {}

    void start();
    void stop();

    // Something has come from the device, or the time until now doesn't count. From any thread.
    void noteActivity() { lastActivity = clock.elapsed(); }
    // From the first sign of the device on, its silence counts.
    void watch();

private:
    void beat();

    Clock &clock;
    Queue &queue;
    const Actions actions;
    Timer beats, silence;
    std::atomic<Clock::Duration> lastActivity = Clock::Duration(0);
};
