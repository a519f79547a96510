#pragma once

#include "Base/Clock.h"

#include <vector>

// Whoever keeps it is told of changes. As with a timer, destroying or replacing it ends that.
using Subscription = Timer;

// Those who want to hear of a change that may be noticed on any thread. Usable from any thread.
//
//     changes = output.changes.add(main, [this] { report(); });
class Listeners {
public:
    // Posts `job` to `queue` at every change from now on. Several changes before it has begun run it once.
    [[nodiscard]] Subscription add(Queue &queue, Queue::Job job);

    void notify();

private:
    struct Listener {
        Queue *queue;
        Queue::Job job;
        std::shared_ptr<Subscription::Ticket> ticket;
    };

    std::mutex mutex;
    std::vector<Listener> listeners;
};
