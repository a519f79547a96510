#include "Base/Listeners.h"

Subscription Listeners::add(Queue &queue, Queue::Job job) {
    const auto ticket = std::make_shared<Subscription::Ticket>();
    const std::lock_guard lock(mutex);
    listeners.push_back({&queue, std::move(job), ticket, std::make_shared<std::atomic<bool>>(false)});
    return Subscription(ticket);
}

void Listeners::notify() {
    const std::lock_guard lock(mutex);
    std::erase_if(listeners, [](const Listener &listener) {
        return !listener.ticket->ifWanted([&] {
            if (listener.isDue->exchange(true))
                return;
            listener.queue->post([job = listener.job, ticket = listener.ticket, isDue = listener.isDue] {
                *isDue = false;
                if (ticket->isWanted())
                    job();
            });
        });
    });
}
