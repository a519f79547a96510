#pragma once

#include "Platform/Input/PointerWatcher.h"

// A mouse without a hand. A test moves it, and clicks with `leftClicks.notify()`.
struct TestPointerWatcher : PointerWatcher {
    void move() {
        if (std::exchange(isAwaited, false))
            moves.notify();
    }
    void awaitMove() override { isAwaited = true; }

    bool isAwaited = false;
};
