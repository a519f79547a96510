#pragma once

#include "Platform/Input/InputEvents.h"
#include "Platform/Input/X11KeyMap.h"

#include <QMap>
#include <QSet>

#include <mutex>

// Which keys and buttons are down. It presses them through the display's test extension. Shortcuts come as those of a
// Mac: its Command key is Control here, or Alt. All who press keys share it, each from a thread of their own.
class X11Keys {
public:
    X11Keys() { releaseLeftovers(); }
    virtual ~X11Keys() = default;

    const X11Connection x11;
    std::mutex pasting; // whose text lies on the clipboard until it is fetched

    // For all that follows, up to `releaseEverything`.
    std::mutex mutex;

    // Modifier keys of the display, each with the modifiers for whose sake it is down.
    using ModifierKeys = QMap<xkb_keysym_t, Modifiers>;
    static ModifierKeys modifierKeys(Modifiers modifiers, quint16 keyCode = 0);
    void press(const ModifierKeys &keys);
    ModifierKeys pressed;

    QList<Modifiers> holds; // one for each "down" of a modifier's key: a drag and a shortcut may hold the same
    Modifiers held() const;
    Modifiers forPointer; // those of them that count for the pointer, and so stay pressed
    void pressForPointer(Modifiers more = {});

    void pressKey(quint16 keyCode, Modifiers modifiers, std::optional<xkb_layout_index_t> inUse);
    void releaseKey(quint16 keyCode);
    void setSymbol(xkb_keysym_t symbol, bool down);
    void setKey(xcb_keycode_t code, bool down);
    void tap(xcb_keycode_t code);
    void setButton(xcb_button_t button, bool down);
    void turnWheel(int steps, xcb_button_t forwards, xcb_button_t backwards);
    static bool isWheel(uint32_t button) { return button >= 4 && button <= 7; }
    QList<xcb_keycode_t> keysOfOthers() const; // that they hold down
    QList<xcb_keycode_t> modifiersOfOthers() const;

    X11KeyMap keyMap{x11};
    int calls = 0;      // that may have moved the caret
    int sentEvents = 0; // keys and buttons for the display, but not the wheel's

    // From then on nothing is pressed.
    void releaseEverything();

    const std::shared_ptr<std::atomic<bool>> isEnding = std::make_shared<std::atomic<bool>>(); // also held by jobs

    // Waits until all of them have arrived.
    virtual void awaitArrival() { x11.sync(); }
    virtual bool isCapsLocked() const;
    // Whether programs follow when we have a key write something else.
    virtual bool canFillKeys() const { return true; }
    // By which they know the shortcut. Who has only a Russian layout, for example, can't in a Wayland session.
    bool canWriteV() const;
    // A number for what gets the keys: the window in front.
    virtual quint32 frontTarget() const { return x11.frontWindow(); }
    virtual bool hasTarget(quint32 target) const {
        return x11.numbers(x11.root(), "_NET_CLIENT_LIST").contains(target);
    }
    virtual bool isOurs(quint32 target) const { return x11.isOurs(target); }

    // The number of the keyboard's layout, where somebody knows it better than the display. Waits for the desktop:
    // never with the mutex.
    virtual std::optional<xkb_layout_index_t> layoutInUse() const { return {}; }

protected:
    // The way out of all keys and buttons, by the display's numbers.
    virtual void sendKey(xcb_keycode_t code, bool down);
    virtual void sendButton(xcb_button_t button, bool down);

private:
    void releaseLeftovers();

    QHash<quint16, xcb_keycode_t> keysDown;
    QHash<xkb_keysym_t, xcb_keycode_t> symbolsDown;
    QSet<xcb_button_t> buttonsDown;
};
