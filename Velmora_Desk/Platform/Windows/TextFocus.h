#pragma once

#include "Base/Listeners.h"

// Where a person would write if they typed. Usable from any thread. Reading never waits.
class TextFocus {
public:
    // The real one. Call it on the main thread.
    static std::unique_ptr<TextFocus> create(Clock &clock, Queue &main);

    virtual ~TextFocus() = default;

    // Whether the element that has the focus in a program takes text. False for programs that don't tell.
    virtual bool isIn(qint64 processId) const = 0;

    // Hear of it when the focus has moved.
    Listeners changes;
};
