#pragma once

#include <benchmark/benchmark.h>

#include <chrono>
#include <functional>

// Does the same in our way and in a bare way, in turns, each `times` times in a row, and shows beside our time how many
// times the bare one it is ("ratio") and may be ("limit"). The fastest turns count: they were disturbed least.
// `prepare` runs before each turn, unmeasured. Register it with UseManualTime() and Iterations().
inline void compare(
    benchmark::State &state, double limit, int times, const auto &ours, const auto &bare,
    const std::function<void()> &prepare = [] {}) {
    const auto secondsOf = [&](const auto &work) {
        prepare();
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < times; ++i)
            work();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() / times;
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
}
