#include "Base/SlowWorker.h"

void SlowWorker::post(Queue::Job job) {
    const std::lock_guard lock(state->mutex);
    if (!state->isEnding)
        queue.post(std::move(job));
}

void SlowWorker::end() {
    {
        const std::lock_guard lock(state->mutex);
        state->isEnding = true;
    }
    state->changed.notify_all();
    queue.dropPending();
    queue.runAndWait([] {});
}

bool SlowWorker::pause(Clock::Duration duration) {
    constexpr Clock::Duration longest = 50ms; // so that the program's end never waits longer
    const auto mayGoOn = [this] {
        const std::lock_guard lock(state->mutex);
        return !state->isEnding;
    };
    for (; duration > 0ms && mayGoOn(); duration -= longest)
        clock.sleep(std::min(duration, longest));
    return mayGoOn();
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
    const auto isDone = std::make_shared<bool>(false);
    begin([state = state, isDone] {
        const std::lock_guard lock(state->mutex);
        *isDone = true;
        state->changed.notify_all();
    });
    std::unique_lock lock(state->mutex);
    state->changed.wait(lock, [&] { return *isDone || state->isEnding; });
    return *isDone;
}
