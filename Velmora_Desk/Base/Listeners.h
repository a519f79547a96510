#pragma once

#include "Base/Clock.h"

#include <vector>

// Keeps a place in a list of listeners, by the rules of a timer: destroying or replacing it gives the place up.
using Subscription = Timer;

// Those who want to hear of a change that may be noticed on any thread. Usable from any thread.
//
//     changes = output.changes.add(main, [this] { report(); });
class Listeners {
public:
    // Posts `job` to `queue` at every change from now on. Changes that come before it has begun are one to it.
    [[nodiscard]] Subscription add(Queue &queue, Queue::Job job);

    void notify();

private:
    struct Listener {
        Queue *queue;
        Queue::Job job;
        std::shared_ptr<Subscription::Ticket> ticket;
        std::shared_ptr<std::atomic<bool>> isDue;
    };

    std::mutex mutex;
    std::vector<Listener> listeners;
};
