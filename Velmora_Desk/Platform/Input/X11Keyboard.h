#pragma once

#include "Platform/Input/X11Layout.h"

// Finds the keys that write something. What none of the person's layouts has is put on keys that they leave empty.
// Not for two threads at once.
class X11Keyboard {
public:
    explicit X11Keyboard(const X11Connection &x11) : x11(x11) {}
    ~X11Keyboard() { clear(); }
    X11Keyboard(const X11Keyboard &) = delete;

    // The keys for these symbols, from the first on, until there is no key left to fill; code 0 where there never is.
    QList<X11Layout::Key> keysFor(const QList<xkb_keysym_t> &symbols);

    // A filled key for the letter of a shortcut, if none of the person's layouts has letters that programs know
    // shortcuts by; else 0.
    xcb_keycode_t keyForShortcut(xkb_keysym_t letter);

    // Programs look up what a key writes only when they come to it. Until this says that they have, a filled key keeps
    // its symbol.
    void markAsRead();
    bool hasFilledKeys() const { return !filled.isEmpty(); }

    // Programs find the letters of shortcuts by what the keys write: while they stand on filled keys, the person's own
    // keys for them do nothing.
    bool hidesShortcuts() const;

    // Empties the keys again that were filled.
    void clear();

    void useLayout(xkb_layout_index_t layout);

private:
    struct Filled {
        xcb_keycode_t code;
        xkb_keysym_t symbol;
        bool isRead;
    };

    X11Layout currentLayout();
    std::optional<xcb_keycode_t> fill(xkb_keysym_t symbol, X11Layout &layout);
    void writeFilled();

    const X11Connection &x11;
    QList<Filled> filled;
    bool isWritten = true;
};
