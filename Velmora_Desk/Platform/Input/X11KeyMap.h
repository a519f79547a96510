#pragma once

#include "Platform/Input/X11Layout.h"

// Which keys write what: finds those for a text. What none of the person's layouts has is put on keys that they leave
// empty. Not for two threads at once.
class X11KeyMap {
public:
    // Takes back what a run that has crashed left behind.
    explicit X11KeyMap(const X11Connection &x11) : x11(x11) { clear(); }
    ~X11KeyMap() { clear(); }
    X11KeyMap(const X11KeyMap &) = delete;

    // The keys for these symbols, from the first on, until there is no key left to fill; code 0 where there never is.
    // `typist` is whoever presses them.
    QList<X11Layout::Key> keysFor(const QList<xkb_keysym_t> &symbols, const void *typist);

    // Adds a layout to the key, in which it writes the letter, if none of the person's layouts has that: many programs
    // look in all of them for the letter of a shortcut. The key goes on writing what it did.
    void addLetter(xkb_keysym_t letter, xcb_keycode_t code);

    // Programs look up what a key writes only when they come to it. Until this says that they have, a filled key keeps
    // its symbol.
    void markAsRead(const void *typist);
    bool isRead() const; // by all
    bool hasFilledKeys() const { return !filled.isEmpty() || hasLetters; }

    // Whether letters were added to keys. Until they are taken away, there is one more layout to switch to.
    bool hasAddedLetters() const { return hasLetters; }

    // Programs find the letters of shortcuts by what the keys write: while they stand on filled keys, the person's own
    // keys for them do nothing.
    bool hidesShortcuts() const;
    bool isInTheWay() const { return hasLetters || hidesShortcuts(); }

    // Empties the keys again that were filled, and takes away what was added.
    void clear();

    void useLayout(xkb_layout_index_t layout);

private:
    struct Filled {
        xcb_keycode_t code;
        xkb_keysym_t symbol;
        QSet<const void *> typists; // whose programs may still have to look it up
    };

    X11Layout currentLayout();
    std::optional<xcb_keycode_t> fill(xkb_keysym_t symbol, X11Layout &layout, const void *typist);
    void writeFilled();

    struct Entry;
    struct Map;
    void change(const std::function<void(xcb_keycode_t, Entry &)> &edit);
    std::optional<Map> read(uint16_t device) const;
    void write(const Map &map) const;

    const X11Connection &x11;
    QList<Filled> filled;
    bool isWritten = true;
    bool hasLetters = false;
};
