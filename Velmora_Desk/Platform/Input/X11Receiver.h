#pragma once

#include "Base/Clock.h"
#include "Platform/X11Connection.h"

#include <QSet>

#include <atomic>

// Keeps step with the programs that get our keys. All of it waits: for one thread, and not the main one.
class X11Receiver {
public:
    // No wait goes on once `isEnding`.
    X11Receiver(Clock &clock, const std::atomic<bool> &isEnding) : clock(clock), isEnding(isEnding) {}

    // Waits until the window in front has read all keys so far, or is no longer in front. False at once when it is of a
    // kind that doesn't tell.
    bool awaitReading(Clock::Duration longest = Clock::Duration::max());
    // The same until it has also done what the keys ask.
    bool awaitActing(Clock::Duration longest = Clock::Duration::max());
    // The same until a window that they open within `askingTime` has the keyboard and is at rest, but not for ever.
    // `before` is what there was before the keys; nothing for a program that has just started.
    struct Windows {
        xcb_window_t front = XCB_NONE;
        QSet<xcb_window_t> all = {};
    };
    static QSet<xcb_window_t> windowsOf(const X11Connection &x11);
    void awaitEffect(const Windows &before, Clock::Duration askingTime);
    // An input method, such as IBus, gets each key from the program and hands it back. Programs mix up the keys that
    // come meanwhile.
    bool hasInputMethod() const;
    // Waits until the window manager has dealt with all keys so far.
    void awaitWindowManager();
    void pause(Clock::Duration duration);
    bool waitFor(const std::function<bool()> &condition, Clock::Duration longest = Clock::Duration::max());

    // Whether the person is leaving the program in front because it hangs: no wait for it goes on.
    bool isLeft() const { return leaving > 0 && isGivenUp; }

    const X11Connection x11;
    // Keys that wait behind ours, and with which the person may leave a program that hangs.
    std::atomic<int> leaving = 0;
    std::atomic<bool> isWaiting = false; // for a program, right now

private:
    void awaitRest();
    bool isOpeningWindow(const Windows &before) const;
    bool hasCome(const std::function<bool(const xcb_generic_event_t &)> &isIt) const;
    std::optional<xcb_timestamp_t> changeOf(xcb_atom_t property) const;

    Clock &clock;
    const std::atomic<bool> &isEnding;
    xcb_window_t letterBox = x11.createHiddenWindow(), lastLetterBox = x11.createHiddenWindow();
    bool doesManagerAnswer = false;
    bool isGivenUp = false; // the program in front, which hangs while somebody wants to leave it
};
