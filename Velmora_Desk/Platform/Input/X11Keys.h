#pragma once

#include "Platform/Input/InputEvents.h"
#include "Platform/Input/X11KeyMap.h"

#include <QMap>
#include <QSet>

// Presses keys and buttons through the display's test extension, and knows which of them are down. Shortcuts come as
// those of a Mac: its Command key is Control here, or Alt. Not for two threads at once.
class X11Keys {
public:
    X11Keys() { releaseLeftovers(); }
    virtual ~X11Keys() = default;

    const X11Connection x11;

protected:
    // Modifier keys of the display, each with the modifiers for whose sake it is down.
    using ModifierKeys = QMap<xkb_keysym_t, Modifiers>;
    static ModifierKeys modifierKeys(Modifiers modifiers, quint16 keyCode = 0);
    void press(const ModifierKeys &keys);

    void pressKey(quint16 keyCode, Modifiers modifiers);
    void releaseKey(quint16 keyCode);
    void setSymbol(xkb_keysym_t symbol, bool down);
    void setKey(xcb_keycode_t code, bool down);
    void tap(xcb_keycode_t code);
    void setButton(xcb_button_t button, bool down);
    void turnWheel(int steps, xcb_button_t forwards, xcb_button_t backwards);
    static bool isWheel(uint32_t button) { return button >= 4 && button <= 7; }
    // From then on nothing is pressed.
    void releaseEverything();

    QList<xcb_keycode_t> modifiersOfOthers() const;

    // The way out of all keys and buttons, by the display's numbers.
    virtual void sendKey(xcb_keycode_t code, bool down);
    virtual void sendButton(xcb_button_t button, bool down);

    // These also while another thread presses keys. The first waits until all of them have arrived.
    virtual void awaitArrival() { x11.sync(); }
    virtual bool isCapsLocked() const;
    // Whether programs follow when we have a key write something else.
    virtual bool canFillKeys() const { return true; }

    X11KeyMap keyMap{x11};
    const std::shared_ptr<std::atomic<bool>> isEnding = std::make_shared<std::atomic<bool>>(); // also held by jobs
    ModifierKeys pressed;
    int sentEvents = 0; // keys and buttons for the display, but not the wheel's

private:
    void releaseLeftovers();

    QHash<quint16, xcb_keycode_t> keysDown;
    QHash<xkb_keysym_t, xcb_keycode_t> symbolsDown;
    QSet<xcb_button_t> buttonsDown;
};
