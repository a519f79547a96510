#include "Base/Listeners.h"

Subscription Listeners::add(Queue &queue, Queue::Job job) {
    const auto ticket = std::make_shared<Subscription::Ticket>();
    const std::lock_guard lock(mutex);
    listeners.push_back({&queue, std::move(job), ticket});
    return Subscription(ticket);
}

void Listeners::notify() {
    const std::lock_guard lock(mutex);
    std::erase_if(listeners, [](const Listener &each) { return !each.ticket->post(*each.queue, each.job); });
}
