#pragma once

#include "Platform/Windows/Copied.h"

class Clock;

// What all programs of the session copy and paste, for whoever hands them a text that way. What waits for another
// program is never for the main thread.
class SharedClipboard {
public:
    virtual ~SharedClipboard() = default;

    // What was copied last. None when it can't be had whole. Waits for the program that has it.
    virtual std::optional<Copied> read() = 0;
    // The text that was selected last, as far as the desktop tells. Waits in the same way.
    virtual QString readSelected() = 0;

    // Takes the place of what was copied.
    virtual void offer(const Copied &copied) = 0;
    // Whether that still lies there, and nobody has copied something else.
    virtual bool isOffering() = 0;
    // For right before the keys for pasting it. Waits until the program in front would get it. Who has read it by then,
    // such as for a history, has not fetched it.
    virtual void awaitTelling(Clock &clock) = 0;
    // How often another program has fetched it since, or may have. Browsers do so again before they insert it.
    virtual int fetches() = 0;
    bool isFetched() { return fetches() > 0; }
};
