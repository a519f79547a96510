#pragma once

#include "Base/Listeners.h"

// Sees the person use the mouse, in whatever program; it can't keep anything from them. On the main thread.
class PointerWatcher {
public:
    // The real one.
    static std::unique_ptr<PointerWatcher> create();

    virtual ~PointerWatcher() = default;

    // Hear of every press of the left button.
    Listeners leftClicks;

    // Hear of the next move after each `awaitMove`.
    Listeners moves;
    virtual void awaitMove() = 0;
};
