#pragma once

#include "Base/Queue.h"

#include <QDateTime>

#include <chrono>
#include <memory>
#include <mutex>
#include <stop_token>

using namespace std::chrono_literals;

// A job that a clock will run. Destroying or replacing the timer cancels it: the clock then touches its queue no more,
// and a job that was posted already does not begin, provided that the timer is cancelled on that queue.
class Timer {
public:
    class Ticket : public std::enable_shared_from_this<Ticket> {
    public:
        void cancel();
        bool isWanted() const;
        // Posts `job` to `queue`, unless it is still waiting there: it would pile up in one that hangs. False if it
        // isn't wanted any more.
        bool post(Queue &queue, const Queue::Job &job);

    private:
        mutable std::mutex mutex; // nobody cancels a job while it is being posted
        bool wanted = true;
        bool waiting = false;
    };

    Timer() = default;
    explicit Timer(std::shared_ptr<Ticket> ticket) : ticket(std::move(ticket)) {}
    Timer(Timer &&) = default;
    Timer &operator=(Timer &&other) {
        cancel();
        ticket = std::move(other.ticket);
        return *this;
    }
    ~Timer() { cancel(); }

    void cancel() {
        if (ticket)
            ticket->cancel();
        ticket.reset();
    }

    // Lets the job run whatever becomes of this object; its queue must outlive the clock.
    void release() { ticket.reset(); }

    // Whether the job is still to come.
    bool isActive() const { return ticket && ticket->isWanted(); }

private:
    std::shared_ptr<Ticket> ticket;
};

// Every delay, period and "now" of the program, so that a test runs twenty seconds of waiting in no time.
// Usable from any thread.
class Clock {
public:
    using Duration = std::chrono::microseconds;

    virtual ~Clock() = default;

    // The date and time of day of the person at the computer.
    virtual QDateTime now() const = 0;

    // Time that only ever goes forward, from an unspecified start.
    virtual Duration elapsed() const = 0;

    // Holds up the calling thread. Never on the main thread.
    virtual void sleep(Duration duration) = 0;

    // The same for a thread that has to end soon after `ending` was requested. False then.
    virtual bool pause(Duration duration, const std::stop_token &ending);

    // Posts `job` to `queue` once, after `delay`.
    [[nodiscard]] Timer after(Duration delay, Queue &queue, Queue::Job job);

    // Posts `job` to `queue` after every `period`. A job that is late is not made up for.
    [[nodiscard]] Timer every(Duration period, Queue &queue, Queue::Job job);

protected:
    struct Alarm {
        Duration due;
        Duration period; // 0: once
        Queue *queue;
        Queue::Job job;
        std::shared_ptr<Timer::Ticket> ticket;
    };

    virtual void add(Alarm alarm) = 0;

    // Posts the job of a due alarm and moves the alarm on to its next time; false when there is none.
    static bool ring(Alarm &alarm, Duration now);
};
