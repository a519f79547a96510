#pragma once

#include <atomic>
#include <functional>
#include <thread>

// A thread that waits for news from outside, for a library that has to be asked for them. What there is to do about
// the news belongs on a queue: while nothing happens, the program counts as idle.
class WaitingThread {
public:
    // `wait` returns after any news, also at once, and is called again and again. `interrupt` makes it return.
    WaitingThread(const char *name, std::function<void()> wait, std::function<void()> interrupt);
    ~WaitingThread();

private:
    const std::function<void()> interrupt;
    std::atomic<bool> ending = false;
    std::thread thread;
};
