#pragma once

#include "Base/Clock.h"
#include "Platform/X11Connection.h"

#include <atomic>

// Keeps step with the programs that get our keys. All of it waits: for one thread, and not the main one.
class X11Receiver {
public:
    // No wait goes on once `isEnding`.
    X11Receiver(Clock &clock, const std::atomic<bool> &isEnding) : clock(clock), isEnding(isEnding) {}

    // Waits until the window in front has read all keys so far, however long that takes, or is no longer in front.
    // False at once when it is of a kind that doesn't tell.
    bool awaitReading();
    // The same until it has also done what the keys ask.
    void awaitActing();
    // Waits until the window in front answers at once, and goes on doing so. Not for ever: some are always busy.
    void awaitRest();
    // An input method, such as IBus, gets each key from the program and hands it back. Programs mix up the keys that
    // come meanwhile.
    bool hasInputMethod() const;
    // Waits until the last key has come back from there.
    void awaitInputMethod();
    // Waits until the window manager has dealt with all keys so far.
    void awaitWindowManager();
    void pause(Clock::Duration duration);
    bool waitFor(const std::function<bool()> &condition, Clock::Duration longest = Clock::Duration::max());

    const X11Connection x11;

private:
    bool hasCome(const std::function<bool(const xcb_generic_event_t &)> &isIt) const;
    std::optional<xcb_timestamp_t> changeOf(xcb_atom_t property) const;

    Clock &clock;
    const std::atomic<bool> &isEnding;
    const xcb_window_t letterBox = x11.createHiddenWindow();
};
