#pragma once

#include "Platform/X11Connection.h"

// Hears what all programs do with the clipboard while this exists, whoever holds it. For one thread.
class X11ClipboardTraffic {
public:
    X11ClipboardTraffic();
    ~X11ClipboardTraffic();

    // A program asks for what lies there in some form, or puts something there.
    struct Event {
        xcb_window_t window;
        xcb_atom_t form = XCB_NONE;
    };
    // What has happened since the last call. Nothing ever on a display that doesn't tell.
    QList<Event> take();

private:
    const X11Connection x11, recording;
    const uint32_t context;
    unsigned request = 0; // each answer to it holds some of what was recorded
};
