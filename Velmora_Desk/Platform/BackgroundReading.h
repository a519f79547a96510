#pragma once

#include "Base/Listeners.h"
#include "Base/SerialQueue.h"

// What another program says, read on a thread of its own, since that program may be slow to answer or hang.
// Usable from any thread. Declare it last in its owner.
template <class Value>
class BackgroundReading {
public:
    // `changes` hears of every reading.
    BackgroundReading(const char *thread, Listeners &changes, std::function<Value()> read)
        : changes(changes), read(std::move(read)), queue(thread) {}

    // What was read last.
    Value get() const {
        const std::lock_guard lock(mutex);
        return value;
    }

    // Runs `job` on that thread, before the next reading. It asks no other program, so that what has piled up behind a
    // slow one is asked only once.
    void refreshAfter(Queue::Job job) {
        {
            const std::lock_guard lock(mutex);
            jobs += std::move(job);
        }
        refresh();
    }

    // Reads soon. Several requests that come before then are one.
    void refresh() {
        next->post(queue, [this] {
            for (const Queue::Job &job : takeJobs())
                job();
            Value now = read();
            {
                const std::lock_guard lock(mutex);
                value = std::move(now);
            }
            changes.notify();
        });
    }

private:
    QList<Queue::Job> takeJobs() {
        const std::lock_guard lock(mutex);
        return std::exchange(jobs, {});
    }

    Listeners &changes;
    const std::function<Value()> read;
    const std::shared_ptr<Timer::Ticket> next = std::make_shared<Timer::Ticket>();
    mutable std::mutex mutex;
    Value value;
    QList<Queue::Job> jobs;
    SerialQueue queue;
};
