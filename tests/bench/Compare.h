#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <functional>

inline double millisecondsOf(const auto &work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// The time that so many of a hundred don't exceed.
inline double percentile(std::vector<double> times, size_t percent) {
    std::ranges::sort(times);
    return times[times.size() * percent / 100];
}

// Compares our way of doing something with a bare one. They take turns, each `times` times in a row. "ratio" shows how
// many times longer ours takes, "limit" what it may be. The fastest turns count: they were disturbed least. `prepare`
// runs before each turn, unmeasured. Register it with UseManualTime() and Iterations().
inline void compare(
    benchmark::State &state, double limit, int times, const auto &ours, const auto &bare,
    const std::function<void()> &prepare = [] {}) {
    const auto secondsOf = [&](const auto &work) {
        prepare();
        const auto turn = [&] {
            for (int i = 0; i < times; ++i)
                work();
        };
        return millisecondsOf(turn) / 1000 / times;
    };
    double ourBest = std::numeric_limits<double>::max(), bareBest = ourBest;
    for ([[maybe_unused]] auto _ : state) {
        const double seconds = secondsOf(ours);
        ourBest = std::min(ourBest, seconds);
        bareBest = std::min(bareBest, secondsOf(bare));
        state.SetIterationTime(seconds);
    }
    state.counters["ratio"] = ourBest / bareBest;
    state.counters["limit"] = limit;
    state.SetItemsProcessed(state.iterations());
}
