#pragma once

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

    // Each queue passes its jobs through this. Tests put their own in its place, to wait until all jobs have ended.
    static inline Job (*watched)(const Queue &, Job) = [](const Queue &, Job job) { return job; };
};
