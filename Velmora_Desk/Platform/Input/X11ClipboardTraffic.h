#pragma once

#include "Platform/Windows/X11Selection.h"
#include "Platform/X11Connection.h"

// Hears what all programs do with the clipboard while this exists, whoever holds it. For one thread.
class X11ClipboardTraffic {
public:
    // Also what they do with the text that is selected, if asked for.
    explicit X11ClipboardTraffic(bool isOfSelectedToo = false);
    ~X11ClipboardTraffic();

    // Nothing is ever heard on a display that doesn't tell.
    bool tells() const { return request; }

    // A program has been given what lies there in some form, or has put something there. This one looks at all that
    // is copied, which doesn't count.
    struct Event {
        xcb_window_t window;
        xcb_atom_t form = XCB_NONE;
    };
    // What has happened since the last call.
    QList<Event> take();

private:
    const X11Connection x11, recording;
    const QList<xcb_atom_t> selections;
    const xcb_atom_t ourLetterBox = x11.atom(selectionLetterBox());
    const uint32_t context;
    unsigned request = 0; // each answer to it holds some of what was recorded
};
