#pragma once

#include <atomic>
#include <functional>

// A place where jobs run one after another, in the order in which they were posted. Usable from any thread.
class Queue {
public:
    using Job = std::function<void()>;

    virtual ~Queue() = default;

    // Runs `job` later, never at once, also when called from a job of this queue.
    virtual void post(Job job) = 0;

    // Whether the caller is itself running on this queue.
    virtual bool isCurrent() const = 0;

    // Runs `job` after everything posted so far and returns when it has run; directly when already on this queue.
    void runAndWait(const Job &job);

    // How many jobs have been posted to all queues of the program and have not ended yet. The link holds the device
    // back while they are too many; tests wait for zero.
    static int unfinishedJobs() { return unfinished; }

protected:
    static inline std::atomic<int> unfinished = 0;
};
