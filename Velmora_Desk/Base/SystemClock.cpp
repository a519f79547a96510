#include "Base/SystemClock.h"

#include <pthread.h>

SystemClock::SystemClock() : thread([this] { work(); }) {}

SystemClock::~SystemClock() {
    {
        const std::lock_guard lock(mutex);
        ending = true;
    }
    wake.notify_one();
    thread.join();
}

QDateTime SystemClock::now() const { return QDateTime::currentDateTime(); }

Clock::Duration SystemClock::elapsed() const {
    return std::chrono::duration_cast<Duration>(std::chrono::steady_clock::now().time_since_epoch());
}

void SystemClock::sleep(Duration duration) { std::this_thread::sleep_for(duration); }

void SystemClock::add(Alarm alarm) {
    const Duration due = alarm.due;
    bool next;
    {
        const std::lock_guard lock(mutex);
        next = alarms.empty() || due < alarms.begin()->first;
        alarms.emplace(due, std::move(alarm));
    }
    if (next)
        wake.notify_one();
}

void SystemClock::work() {
    pthread_setname_np(pthread_self(), "timers");
    std::unique_lock lock(mutex);
    while (!ending) {
        if (alarms.empty()) {
            wake.wait(lock);
            continue;
        }
        const Duration now = elapsed();
        if (const Duration next = alarms.begin()->first; next > now) {
            wake.wait_until(lock, std::chrono::steady_clock::time_point(next));
            continue;
        }
        auto due = alarms.extract(alarms.begin());
        if (ring(due.mapped(), now)) {
            due.key() = due.mapped().due;
            alarms.insert(std::move(due));
        }
    }
}
