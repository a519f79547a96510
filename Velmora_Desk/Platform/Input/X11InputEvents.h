#pragma once

#include "Platform/Input/InputEvents.h"
#include "Platform/Input/X11Keyboard.h"
#include "Platform/Programs/DesktopActions.h"

#include <QMap>
#include <QSet>

// Input through the display's test extension. Shortcuts come as those of a Mac: its Command key is Control here, and
// some of them mean another shortcut, or an action of the desktop.
class X11InputEvents : public InputEvents {
public:
    X11InputEvents(DesktopActions &actions, Clock &clock, Queue &main, Queue &worker)
        : actions(actions), clock(clock), main(main), worker(worker) {}
    ~X11InputEvents() override { releaseAll(); }

    void postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers) override;
    void pressModifiers() override;
    void postPlayKey(bool down) override;
    void typeText(const QString &text) override;

    std::optional<QPoint> pointerPosition() const override;
    void movePointer(QPoint position) override;
    void postButton(MouseButton button, bool down) override;
    void postScroll(const ScrollEvent &event) override;
    QList<QRect> displays() const override { return x11.displays(); }

    void releaseAll() override;

private:
    // Modifier keys of the display, each with the modifiers for whose sake it is down.
    using ModifierKeys = QMap<xkb_keysym_t, Modifiers>;
    static ModifierKeys modifierKeys(Modifiers modifiers, quint16 keyCode = 0);

    void press(const ModifierKeys &keys);
    void releaseUnheldModifiers();
    void setKey(xkb_keysym_t symbol, bool down);
    void sendKey(xcb_keycode_t code, bool down);
    void tap(xcb_keycode_t code);
    void setButton(xcb_button_t button, bool down);
    void turnWheel(int steps, xcb_button_t forwards, xcb_button_t backwards);
    bool isCapsLocked() const;

    const X11Connection x11;
    DesktopActions &actions;
    Clock &clock;
    Queue &main;
    Queue &worker;

    std::mutex mutex; // for all below
    bool isEnding = false;
    X11Keyboard keyboard{x11, clock};
    Modifiers held;
    ModifierKeys pressed;
    QHash<xkb_keysym_t, xcb_keycode_t> keysDown;
    QSet<xcb_button_t> buttonsDown;
    QPoint scrolled; // pixels that are not a whole step of the wheel yet
    Timer tidyUp;
};
