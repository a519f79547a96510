#include "Base/Clock.h"

namespace {

struct ClockTicket : Timer::Ticket {
    std::atomic<bool> isWaiting = false; // the job has been posted and has not begun
};

} // namespace

Timer Clock::after(Duration delay, Queue &queue, Queue::Job job) {
    const auto ticket = std::make_shared<ClockTicket>();
    add({elapsed() + std::max(delay, Duration(0)), Duration(0), &queue, std::move(job), ticket});
    return Timer(ticket);
}

Timer Clock::every(Duration period, Queue &queue, Queue::Job job) {
    const auto ticket = std::make_shared<ClockTicket>();
    add({elapsed() + period, period, &queue, std::move(job), ticket});
    return Timer(ticket);
}

bool Clock::ring(Alarm &alarm, Duration now) {
    const bool once = alarm.period == Duration(0);
    const auto ticket = std::static_pointer_cast<ClockTicket>(alarm.ticket);
    const bool isWanted = ticket->ifWanted([&] {
        if (ticket->isWaiting.exchange(true)) // they would pile up in a queue that hangs
            return;
        alarm.queue->post([job = alarm.job, ticket, once] {
            ticket->isWaiting = false;
            if (!ticket->isWanted())
                return;
            if (once)
                ticket->cancel();
            job();
        });
    });
    while (!once && alarm.due <= now)
        alarm.due += alarm.period;
    return isWanted && !once;
}
