#include "Platform/Input/X11InputEvents.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"

#include <xcb/xtest.h>

namespace {

// One step of the wheel scrolls about this far in most programs.
constexpr int pixelsPerStep = 50;

constexpr Modifiers shift = Modifier::Shift, control = Modifier::Control, option = Modifier::Option,
                    command = Modifier::Command, fn = Modifier::Fn;

// Shortcuts that act on the desktop itself.
const struct {
    Modifiers modifiers;
    quint16 keyCode;
    QString (*act)(DesktopActions &);
} desktopShortcuts[] = {
    {control | command, *KeyCodes::of('Q'), [](DesktopActions &desktop) { return desktop.lockScreen(); }},
    {command, KeyCodes::F3, [](DesktopActions &desktop) { return desktop.showDesktop(); }},
    {command | option, KeyCodes::Escape, [](DesktopActions &desktop) { return desktop.openTaskManager(); }},
    {command | shift, *KeyCodes::of('3'), [](DesktopActions &desktop) { return desktop.takeScreenshot(false, false); }},
    {command | shift, *KeyCodes::of('4'), [](DesktopActions &desktop) { return desktop.takeScreenshot(true, false); }},
    {command | shift | control, *KeyCodes::of('3'),
     [](DesktopActions &desktop) { return desktop.takeScreenshot(false, true); }},
    {command | shift | control, *KeyCodes::of('4'),
     [](DesktopActions &desktop) { return desktop.takeScreenshot(true, true); }},
    {control | command, KeyCodes::Left,
     [](DesktopActions &desktop) { return desktop.sendMediaCommand(MediaCommand::PreviousTrack); }},
    {control | command, KeyCodes::Right,
     [](DesktopActions &desktop) { return desktop.sendMediaCommand(MediaCommand::NextTrack); }},
    {command | option, *KeyCodes::of('M'), [](DesktopActions &desktop) { return desktop.minimizeFrontWindow(); }},
    {fn | control, *KeyCodes::of('F'), [](DesktopActions &desktop) { return desktop.toggleFullScreen(); }},
};

auto desktopShortcut(Modifiers modifiers, quint16 keyCode) -> QString (*)(DesktopActions &) {
    for (const auto &shortcut : desktopShortcuts) {
        if (shortcut.modifiers == modifiers && shortcut.keyCode == keyCode)
            return shortcut.act;
    }
    return nullptr;
}

QList<xkb_keysym_t> symbolsOf(const QString &text) {
    QList<xkb_keysym_t> symbols;
    for (const uint character : QString(text).replace("\r\n", "\n").toUcs4())
        symbols += character == '\n' ? XKB_KEY_Return : xkb_utf32_to_keysym(character);
    return symbols;
}

} // namespace

std::unique_ptr<InputEvents> InputEvents::create(DesktopActions &actions, Clock &clock, Queue &main, Queue &worker) {
    return std::make_unique<X11InputEvents>(actions, clock, main, worker);
}

void X11InputEvents::postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers) {
    const std::lock_guard lock(mutex);
    if (const Modifiers modifier = modifierOf(keyCode)) {
        held = down ? held | modifier : held & ~modifier;
    } else if (down) {
        const Modifiers wanted = modifiers.value_or(held);
        if (const auto act = desktopShortcut(wanted, keyCode)) {
            press({});
            worker.post([&actions = actions, act] {
                if (const QString error = act(actions); !error.isEmpty())
                    logLine("❌ Shortcut failed: ", error);
            });
        } else {
            press(modifierKeys(wanted, keyCode));
            sendKey(X11Layout(x11).places().value(keyCode), true);
        }
    } else {
        sendKey(X11Layout(x11).places().value(keyCode), false);
    }
    if (!down)
        releaseUnheldModifiers();
    x11.flush();
}

void X11InputEvents::pressModifiers() {
    const std::lock_guard lock(mutex);
    press(modifierKeys(held));
    x11.flush();
}

void X11InputEvents::postPlayKey(bool down) {
    const std::lock_guard lock(mutex);
    setKey(XKB_KEY_XF86AudioPlay, down);
    x11.flush();
}

void X11InputEvents::typeText(const QString &text) {
    const std::lock_guard lock(mutex);
    if (isEnding)
        return;
    const ModifierKeys before = pressed;
    const bool capsLocked = isCapsLocked();
    if (capsLocked)
        tap(keyboard.keyFor(XKB_KEY_Caps_Lock));
    QList<xkb_keysym_t> symbols = symbolsOf(text);
    while (!symbols.isEmpty()) {
        const QList<X11Layout::Key> keys = keyboard.keysFor(symbols);
        for (const X11Layout::Key &key : keys) {
            press(modifierKeys(key.withShift ? shift : Modifiers()));
            tap(key.code);
        }
        symbols.remove(0, keys.size());
    }
    press(before);
    if (capsLocked)
        tap(keyboard.keyFor(XKB_KEY_Caps_Lock));
    x11.flush();
    tidyUp = clock.after(5s, main, [this] {
        const std::lock_guard lock(mutex);
        if (!tidyUp.isActive()) // else text has been typed meanwhile
            keyboard.clear();
    });
}

std::optional<QPoint> X11InputEvents::pointerPosition() const {
    const auto pointer = x11.answer(xcb_query_pointer_reply, xcb_query_pointer(x11, x11.root()));
    return pointer ? std::optional(QPoint(pointer->root_x, pointer->root_y)) : std::nullopt;
}

void X11InputEvents::movePointer(QPoint position) {
    xcb_test_fake_input(x11, XCB_MOTION_NOTIFY, false, XCB_CURRENT_TIME, x11.root(), position.x(), position.y(), 0);
    x11.flush();
}

void X11InputEvents::postButton(MouseButton button, bool down) {
    const std::lock_guard lock(mutex);
    if (down)
        press(modifierKeys(held));
    setButton(button == MouseButton::Left ? 1 : button == MouseButton::Middle ? 2 : 3, down);
    x11.flush();
}

void X11InputEvents::postScroll(const ScrollEvent &event) {
    const std::lock_guard lock(mutex);
    QPoint steps(event.horizontal, event.vertical);
    if (event.unit == ScrollEvent::Pixels) {
        scrolled += steps;
        steps = QPoint(scrolled.x() / pixelsPerStep, scrolled.y() / pixelsPerStep);
        scrolled -= steps * pixelsPerStep;
    }
    turnWheel(steps.y(), 4, 5);
    turnWheel(steps.x(), 6, 7);
    x11.flush();
}

void X11InputEvents::releaseAll() {
    const std::lock_guard lock(mutex);
    isEnding = true;
    for (const xcb_button_t button : QSet(buttonsDown))
        setButton(button, false);
    for (const xkb_keysym_t symbol : keysDown.keys())
        setKey(symbol, false);
    pressed.clear();
    held = {};
    x11.sync();
}

// The display's keys for these modifiers; some depend on the key that is pressed with them.
X11InputEvents::ModifierKeys X11InputEvents::modifierKeys(Modifiers modifiers, quint16 keyCode) {
    const bool meansAlt =
        modifiers == command && (keyCode == KeyCodes::Tab || keyCode == KeyCodes::Left || keyCode == KeyCodes::Right);
    ModifierKeys keys;
    if (const Modifiers controls = modifiers & (command | control))
        keys[meansAlt ? XKB_KEY_Alt_L : XKB_KEY_Control_L] = controls;
    if (modifiers & option)
        keys[XKB_KEY_Alt_L] = option;
    if (modifiers & shift)
        keys[XKB_KEY_Shift_L] = shift;
    return keys;
}

// Lets exactly these modifier keys be down.
void X11InputEvents::press(const ModifierKeys &keys) {
    for (const xkb_keysym_t symbol : pressed.keys()) {
        if (!keys.contains(symbol))
            setKey(symbol, false);
    }
    for (const xkb_keysym_t symbol : keys.keys()) {
        if (!pressed.contains(symbol))
            setKey(symbol, true);
    }
    pressed = keys;
}

void X11InputEvents::releaseUnheldModifiers() {
    ModifierKeys keys = pressed;
    keys.removeIf([this](const ModifierKeys::iterator &key) { return !(key.value() & held); });
    press(keys);
}

void X11InputEvents::setKey(xkb_keysym_t symbol, bool down) {
    if (symbol == XKB_KEY_NoSymbol || (down && isEnding))
        return;
    const xcb_keycode_t code = down ? keyboard.keyFor(symbol) : keysDown.take(symbol);
    if (down && code)
        keysDown.insert(symbol, code);
    sendKey(code, down);
}

void X11InputEvents::sendKey(xcb_keycode_t code, bool down) {
    if (code)
        xcb_test_fake_input(x11, down ? XCB_KEY_PRESS : XCB_KEY_RELEASE, code, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
}

void X11InputEvents::tap(xcb_keycode_t code) {
    sendKey(code, true);
    sendKey(code, false);
}

void X11InputEvents::setButton(xcb_button_t button, bool down) {
    if (down ? isEnding : !buttonsDown.remove(button))
        return;
    if (down)
        buttonsDown.insert(button);
    xcb_test_fake_input(x11, down ? XCB_BUTTON_PRESS : XCB_BUTTON_RELEASE, button, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
}

void X11InputEvents::turnWheel(int steps, xcb_button_t forwards, xcb_button_t backwards) {
    if (steps != 0)
        press(modifierKeys(held));
    for (int step = 0; step < std::abs(steps); ++step) {
        setButton(steps > 0 ? forwards : backwards, true);
        setButton(steps > 0 ? forwards : backwards, false);
    }
}

bool X11InputEvents::isCapsLocked() const {
    const auto pointer = x11.answer(xcb_query_pointer_reply, xcb_query_pointer(x11, x11.root()));
    return pointer && pointer->mask & XCB_MOD_MASK_LOCK;
}
