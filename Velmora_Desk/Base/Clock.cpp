#include "Base/Clock.h"

void Timer::Ticket::cancel() {
    const std::lock_guard lock(mutex);
    wanted = false;
}

bool Timer::Ticket::isWanted() const {
    const std::lock_guard lock(mutex);
    return wanted;
}

bool Timer::Ticket::post(Queue &queue, const Queue::Job &job) {
    const std::lock_guard lock(mutex);
    if (!wanted || std::exchange(waiting, true))
        return wanted;
    queue.post([job, ticket = shared_from_this()] {
        {
            const std::lock_guard lock(ticket->mutex);
            ticket->waiting = false;
        }
        if (ticket->isWanted())
            job();
    });
    return true;
}

bool Clock::pause(Duration duration, const std::stop_token &ending) {
    constexpr Duration longest = 50ms;
    for (; duration > 0ms && !ending.stop_requested(); duration -= longest)
        sleep(std::min(duration, longest));
    return !ending.stop_requested();
}

Timer Clock::after(Duration delay, Queue &queue, Queue::Job job) {
    const auto ticket = std::make_shared<Timer::Ticket>();
    const auto onlyOnce = [ticket, job = std::move(job)] {
        ticket->cancel();
        job();
    };
    add({elapsed() + std::max(delay, Duration(0)), Duration(0), &queue, onlyOnce, ticket});
    return Timer(ticket);
}

Timer Clock::every(Duration period, Queue &queue, Queue::Job job) {
    const auto ticket = std::make_shared<Timer::Ticket>();
    add({elapsed() + period, period, &queue, std::move(job), ticket});
    return Timer(ticket);
}

bool Clock::ring(Alarm &alarm, Duration now) {
    const bool isWanted = alarm.ticket->post(*alarm.queue, alarm.job);
    if (alarm.period == Duration(0))
        return false;
    while (alarm.due <= now)
        alarm.due += alarm.period;
    return isWanted;
}
