#pragma once

#include "Platform/X11Connection.h"

#include <xkbcommon/xkbcommon.h>

#include <optional>

// What the keys write at this moment, since people switch layouts.
struct X11Layout {
    struct Key {
        xcb_keycode_t code = 0;
        bool withShift = false;
        std::optional<xkb_layout_index_t> layout; // that must be in use for it, if not the current one
    };

    // `Common` has only what a key writes in all layouts that the person switches between.
    enum Part { Current, Common };
    // `inUse` is the number of the current one, where somebody knows it better than the display.
    explicit X11Layout(const X11Connection &x11, Part part = Current, std::optional<xkb_layout_index_t> inUse = {});

    // The real key for each macOS key code, and no key for two: the one that writes the code's character, else the one
    // in its place on a US keyboard.
    QHash<quint16, xcb_keycode_t> places() const;

    // What a key writes without Shift; empty when that is no character.
    QString characterAt(xcb_keycode_t code) const;

    bool isLatin() const { return keys.contains(XKB_KEY_a); }

    QHash<xkb_keysym_t, Key> keys;              // by what they write
    QHash<xkb_keysym_t, Key> otherKeys;         // what only another of the person's layouts writes
    QHash<xcb_keycode_t, xkb_keysym_t> symbols; // without Shift
    QList<xcb_keycode_t> emptyKeys;             // these write nothing in any layout
    xkb_layout_index_t lockedLayout = 0;
};
