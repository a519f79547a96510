#include "Base/Clock.h"

Timer Clock::after(Duration delay, Queue &queue, Queue::Job job) {
    const auto ticket = std::make_shared<Timer::Ticket>();
    add({elapsed() + std::max(delay, Duration(0)), Duration(0), &queue, std::move(job), ticket});
    return Timer(ticket);
}

Timer Clock::every(Duration period, Queue &queue, Queue::Job job) {
    const auto ticket = std::make_shared<Timer::Ticket>();
    add({elapsed() + period, period, &queue, std::move(job), ticket});
    return Timer(ticket);
}

bool Clock::ring(Alarm &alarm, Duration now) {
    const bool once = alarm.period == Duration(0);
    const bool posted = alarm.ticket->ifWanted([&] {
        alarm.queue->post([job = alarm.job, ticket = alarm.ticket, once] {
            if (!ticket->isWanted())
                return;
            if (once)
                ticket->cancel();
            job();
        });
    });
    while (!once && alarm.due <= now)
        alarm.due += alarm.period;
    return posted && !once;
}
