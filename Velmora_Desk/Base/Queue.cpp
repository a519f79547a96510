#include "Base/Queue.h"

#include <condition_variable>
#include <mutex>

void Queue::runAndWait(const Job &job) {
    if (isCurrent())
        return job();

    std::mutex mutex;
    std::condition_variable ended;
    bool done = false;
    post([&] {
        job();
        const std::lock_guard lock(mutex);
        done = true;
        ended.notify_one();
    });
    std::unique_lock lock(mutex);
    ended.wait(lock, [&] { return done; });
}
