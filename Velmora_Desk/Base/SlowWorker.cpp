#include "Base/SlowWorker.h"

void SlowWorker::post(Queue::Job job) {
    queue.post([job = std::move(job), ending = ending.get_token()] {
        if (!ending.stop_requested())
            job();
    });
}

void SlowWorker::end() {
    ending.request_stop();
    queue.end();
}

bool SlowWorker::await(Clock::Duration longest, const std::function<bool()> &isSo) {
    constexpr auto pollInterval = 100ms;
    for (const auto start = clock.elapsed(); !isSo();) {
        if (clock.elapsed() - start >= longest || !pause(pollInterval))
            return false;
    }
    return true;
}

// Gives up when the program ends: the main thread may be waiting for this one.
bool SlowWorker::await(const std::function<void(Queue::Job)> &begin) {
    struct Answer {
        std::mutex mutex;
        std::condition_variable_any changed;
        bool isThere = false;
    };
    const auto answer = std::make_shared<Answer>(); // which may still come when nobody waits any more
    begin([answer] {
        const std::lock_guard lock(answer->mutex);
        answer->isThere = true;
        answer->changed.notify_one();
    });
    std::unique_lock lock(answer->mutex);
    answer->changed.wait(lock, ending.get_token(), [&] { return answer->isThere; });
    return !ending.stop_requested();
}
