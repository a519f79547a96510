#pragma once

#include "Base/Clock.h"
#include "Platform/Input/X11Layout.h"

// Finds the keys that write something. What the layout lacks is put on keys that it leaves empty.
// Not for two threads at once.
class X11Keyboard {
public:
    X11Keyboard(const X11Connection &x11, Clock &clock) : x11(x11), clock(clock) {}
    ~X11Keyboard() { clear(); }
    X11Keyboard(const X11Keyboard &) = delete;

    // The keys for these symbols, as many from the first on as can be pressed in one go; code 0 where there is none.
    QList<X11Layout::Key> keysFor(const QList<xkb_keysym_t> &symbols);

    // The key that writes a symbol without Shift; 0 when there is none.
    xcb_keycode_t keyFor(xkb_keysym_t symbol);

    // Empties the keys again that were filled.
    void clear();

private:
    struct Filled {
        xcb_keycode_t code;
        xkb_keysym_t symbol;
        Clock::Duration lastUse;
    };

    X11Layout currentLayout();
    std::optional<xcb_keycode_t> fill(xkb_keysym_t symbol, X11Layout &layout, Clock::Duration start);
    void writeFilled();

    const X11Connection &x11;
    Clock &clock;
    QList<Filled> filled;
    bool isWritten = true;
};
