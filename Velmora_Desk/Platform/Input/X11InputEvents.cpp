#include "Platform/Input/X11InputEvents.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Platform/Input/MacShortcuts.h"
#include "Platform/Input/WaylandInputEvents.h"
#include "Platform/Windows/RunningApplications.h"

#include <QGuiApplication>

#include <xcb/xinput.h>
#include <xcb/xtest.h>

#include <numeric>

namespace {

// One step of the wheel scrolls about this far in most programs.
constexpr int pixelsPerStep = 50;

// The display's own pointer and keyboard to which our keys and buttons belong. It makes them before all others.
constexpr uint8_t testDevices[] = {4, 5};

constexpr auto lastKeysTime = 1s;
// For so long after a shortcut, a new window in front may be its doing.
constexpr auto shortcutsEffectTime = 1s;

// The real key for a shortcut; 0 when there is none. The keypad is taken for zooming where the layout has the signs
// only with Shift or among the digits.
xcb_keycode_t placeOf(quint16 keyCode, Modifiers modifiers, const X11Layout &layout) {
    if (const int place = keyCode - KeyCodes::firstOfThisComputer; place >= 0)
        return place <= 0xff ? xcb_keycode_t(place) : 0;
    const QHash<quint16, xcb_keycode_t> places = layout.places();
    const xcb_keycode_t place = places.value(keyCode);
    const auto onKeypad = zoomKeyOnKeypad(modifiers, keyCode);
    const xkb_keysym_t sign = keyCode == KeyCodes::of('=') ? XKB_KEY_equal : XKB_KEY_minus;
    return onKeypad && layout.symbols.value(place) != sign ? places.value(*onKeypad) : place;
}

// By which some programs know the shortcut; none for every other one.
xkb_keysym_t letterOfShortcut(quint16 keyCode, Modifiers modifiers) {
    if (!(modifiers & (Modifier::Command | Modifier::Control)) || keyCode >= KeyCodes::characters.size())
        return XKB_KEY_NoSymbol;
    const char character = KeyCodes::characters[keyCode];
    return std::isalpha(character) ? xkb_keysym_to_lower(xkb_keysym_t(character)) : XKB_KEY_NoSymbol;
}

} // namespace

std::unique_ptr<InputEvents> InputEvents::create(DesktopActions &actions, const RunningApplications &running,
                                                 const TextFocus &focus, Clock &clock, Queue &main, Queue &worker,
                                                 RemoteDesktop *remote) {
    if (remote)
        return std::make_unique<WaylandInputEvents>(*remote, actions, running, focus, clock, main, worker);
    return std::make_unique<X11InputEvents>(actions, running, focus, clock, main, worker);
}

void X11InputEvents::end() {
    releaseAll();
    if (typist)
        typist->queue.end();
    tidyUp.cancel();
}

// What this program held when it crashed stays down, and the person has no key to let go of it.
void X11InputEvents::releaseLeftovers() {
    for (const uint8_t device : testDevices) {
        const auto state = x11.answer(xcb_input_query_device_state_reply, xcb_input_query_device_state(x11, device));
        if (!state)
            continue;
        for (auto part = xcb_input_query_device_state_classes_iterator(state.get()); part.rem;
             xcb_input_input_state_next(&part)) {
            const auto release = part.data->class_id == XCB_INPUT_INPUT_CLASS_KEY      ? &X11InputEvents::sendKey
                                 : part.data->class_id == XCB_INPUT_INPUT_CLASS_BUTTON ? &X11InputEvents::sendButton
                                                                                       : nullptr;
            const auto &down = reinterpret_cast<const xcb_input_key_state_t *>(part.data)->keys; // or buttons
            for (int code = 0; release && code <= 0xff; ++code) {
                if (down[code / 8] & 1 << code % 8)
                    (this->*release)(uint8_t(code), false);
            }
        }
    }
    x11.flush();
}

void X11InputEvents::postKey(quint16 keyCode, bool down, std::optional<Modifiers> modifiers, Reach reach) {
    const std::lock_guard lock(mutex);
    ++calls;
    const Modifiers modifier = modifierOf(keyCode);
    if (down && modifier) {
        holds += modifier;
    } else if (down) {
        postKeyDown(keyCode, modifiers.value_or(held()), reach);
    } else {
        holds.removeOne(modifier);
        inTurn([this, keyCode] { releaseKey(keyCode); });
        // A window manager that hasn't taken the keyboard yet would miss the release of Alt: its list would stay open.
        if (keyCode == KeyCodes::Tab && modifiers.value_or(held()) & (Modifier::Command | Modifier::Option))
            postToTypist([this] { typist->receiver.awaitWindowManager(); });
        postModifiersAsHeld();
    }
}

void X11InputEvents::pressModifiers() {
    const std::lock_guard lock(mutex);
    forPointer = held();
    inTurn([this, keys = modifierKeys(forPointer)] { press(keys); });
}

void X11InputEvents::pressHeldModifiers(Reach reach) {
    const std::lock_guard lock(mutex);
    inTurn([this, keys = modifierKeys(held()), aim = aimNow(reach)]() mutable {
        if (isOnTarget(aim))
            press(keys);
    });
}

void X11InputEvents::postPlayKey(bool down) {
    const std::lock_guard lock(mutex);
    setSymbol(XKB_KEY_XF86AudioPlay, down);
    x11.flush();
}

void X11InputEvents::typeText(const QString &text, Reach reach) {
    const std::lock_guard lock(mutex);
    ++calls;
    postToTypist([this, text = QString(text).remove(QChar::Null), aim = aimNow(reach)] { type(text, aim); });
}

void X11InputEvents::paste(const QString &text, Reach reach) {
    const std::lock_guard lock(mutex);
    ++calls;
    postToTypist([this, text, aim = aimNow(reach)] { pasteNow(text, aim); });
}

void X11InputEvents::awaitRest() {
    const std::lock_guard lock(mutex);
    postToTypist([this] { typist->receiver.awaitRest(); });
}

void X11InputEvents::afterKeys(Queue::Job job) {
    const std::lock_guard lock(mutex);
    inTurn([this, job] {
        main.post([isEnding = isEnding, job] {
            if (!*isEnding)
                job();
        });
    });
}

void X11InputEvents::askInFront(Queue::Job question) {
    const std::lock_guard lock(mutex);
    postToTypist([this, question = std::move(question)] {
        typist->receiver.awaitReading();
        typist->receiver.awaitReading(); // some answer before they act on the last key
        question();
    });
}

// By a key: browsers that are asked to drop it lose the caret, or put it at the beginning of the paragraph.
void X11InputEvents::leaveSelection(std::function<bool()> isThere) {
    askInFront([this, isThere = std::move(isThere)] {
        if (isThere())
            tap(KeyCodes::Right, {});
    });
}

bool X11InputEvents::isSomebodyPressing() {
    const std::lock_guard lock(mutex);
    const auto pointer = x11.answer(xcb_query_pointer_reply, xcb_query_pointer(x11, x11.root()));
    const int buttons = XCB_BUTTON_MASK_1 | XCB_BUTTON_MASK_2 | XCB_BUTTON_MASK_3;
    return (pointer && pointer->mask & buttons) || !modifiersOfOthers().isEmpty();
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
    ++calls;
    if (down)
        pressForPointer();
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
    if (steps.isNull())
        return;
    pressForPointer(event.modifiers);
    turnWheel(steps.y(), 4, 5);
    turnWheel(steps.x(), 6, 7);
    pressForPointer();
    x11.flush();
}

void X11InputEvents::releaseAll() {
    std::unique_lock lock(mutex);
    typistIsDone.wait_for(lock, lastKeysTime, [this] { return waiting == 0; });
    *isEnding = true;
    for (const xcb_button_t button : QSet(buttonsDown))
        setButton(button, false);
    for (const xcb_keycode_t code : std::exchange(keysDown, {}).values() + std::exchange(symbolsDown, {}).values())
        setKey(code, false);
    awaitArrival();
}

// The display's keys for these modifiers; some depend on the key that is pressed with them.
X11InputEvents::ModifierKeys X11InputEvents::modifierKeys(Modifiers modifiers, quint16 keyCode) {
    ModifierKeys keys;
    if (const Modifiers controls = modifiers & (Modifier::Command | Modifier::Control))
        keys[isMadeWithAlt(modifiers, keyCode) ? XKB_KEY_Alt_L : XKB_KEY_Control_L] = controls;
    if (modifiers & Modifier::Option)
        keys[XKB_KEY_Alt_L] = Modifier::Option;
    if (modifiers & Modifier::Shift)
        keys[XKB_KEY_Shift_L] = Modifier::Shift;
    return keys;
}

// False when a key or text must not be pressed any more: what was meant for one window must not land in another.
bool X11InputEvents::isOnTarget(Aim &aim) {
    if (*isEnding)
        return false;
    if (aim.reach == Reach::otherPrograms && isOurWindowInFront()) {
        refusals.notify();
        return false;
    }
    const quint32 front = frontWindow();
    if (aim.window == 0 || clock.elapsed() < shortcutsEffectEnd.load())
        aim.window = front;
    if (aim.window == front)
        return true;
    if (std::exchange(leftWindow, aim.window) != aim.window)
        logLine("⚠️ Another window is in front: what was meant for the one before is not typed");
    return false;
}

bool X11InputEvents::isOurWindowInFront() const {
    const auto focus = x11.answer(xcb_get_input_focus_reply, xcb_get_input_focus(x11));
    return focus && x11.isOurs(focus->focus);
}

void X11InputEvents::postKeyDown(quint16 keyCode, Modifiers modifiers, Reach reach) {
    if (reach == Reach::otherPrograms && !modifiersOfOthers().isEmpty())
        postToTypist([this] { freeModifiers(); });
    if (const auto act = desktopActionOf(modifiers, keyCode)) {
        return inTurn([this, act] {
            press({});
            shortcutsEffectEnd = clock.elapsed() + shortcutsEffectTime;
            worker.post([&actions = actions, act] {
                if (const QString error = act(actions); !error.isEmpty())
                    logLine("❌ Shortcut failed: ", error);
            });
        });
    }
    // Behind "Paste", many programs act on the next key before the text is there. "Copy" holds up only what pastes:
    // that may be another program.
    const auto use = clipboardUseOf(modifiers, keyCode);
    if (lastUse == ClipboardUse::Pasting || (lastUse && use == ClipboardUse::Pasting)) {
        postToTypist([this, use] { awaitClipboardShortcut(!use); });
        lastUse.reset();
    }
    if (use)
        lastUse = use;
    // Another program may be in front when its turn has come.
    if (isUnlikeInTerminals(modifiers, keyCode) && !(waiting == 0 && keysInFront() == ClipboardKeys()))
        return postToTypist([=, this, aim = aimNow(reach)] { pressAsUsualThere(keyCode, aim); });
    inTurn([=, this, aim = aimNow(reach)]() mutable {
        if (!isOnTarget(aim))
            return;
        if (use)
            noteClipboardShortcut(*use);
        pressKey(keyCode, modifiers);
        shortcutsEffectEnd = clock.elapsed() + shortcutsEffectTime;
    });
}

// Lets go of the modifier keys that nothing holds any more, and presses again what a shortcut has taken from a drag.
void X11InputEvents::postModifiersAsHeld() {
    forPointer &= held();
    inTurn([this, held = held(), forPointer = forPointer] {
        ModifierKeys keys = pressed;
        keys.removeIf([&](const ModifierKeys::iterator &key) { return !(key.value() & held); });
        keys.insert(modifierKeys(forPointer));
        press(keys);
    });
}

void X11InputEvents::postToTypist(Queue::Job job) {
    if (*isEnding)
        return;
    if (!typist)
        typist.reset(new Typist{{clock, main, *isEnding}});
    ++waiting;
    typist->queue.post([this, job = std::move(job)] {
        awaitArrival(); // the receiver's questions must not overtake the keys
        if (!*isEnding)
            job();
        const std::lock_guard lock(mutex);
        if (--waiting == 0)
            typistIsDone.notify_all();
    });
}

// Runs `job`, with the mutex held, after the typist's waiting jobs; at once when there are none.
void X11InputEvents::inTurn(Queue::Job job) {
    if (waiting == 0) {
        job();
        return x11.flush();
    }
    postToTypist([this, job = std::move(job)] {
        const std::lock_guard lock(mutex);
        job();
        x11.flush();
    });
}

Modifiers X11InputEvents::held() const {
    return std::accumulate(holds.begin(), holds.end(), Modifiers(), std::bit_or());
}

void X11InputEvents::pressForPointer(Modifiers more) {
    forPointer = held();
    press(modifierKeys(forPointer | more));
}

// Presses and releases modifier keys so that exactly these are down.
void X11InputEvents::press(const ModifierKeys &keys) {
    for (const xkb_keysym_t symbol : pressed.keys()) {
        if (!keys.contains(symbol))
            setSymbol(symbol, false);
    }
    for (const xkb_keysym_t symbol : keys.keys()) {
        if (!pressed.contains(symbol))
            setSymbol(symbol, true);
    }
    pressed = keys;
}

void X11InputEvents::pressKey(quint16 keyCode, Modifiers modifiers) {
    const X11Layout layout(x11);
    const xcb_keycode_t place = placeOf(keyCode, modifiers, layout);
    if (!place)
        return logLine("⚠️ Key ", keyCode, " can't be pressed on this computer");
    const xkb_keysym_t letter = letterOfShortcut(keyCode, modifiers);
    if (letter && letter != layout.symbols.value(place) && canFillKeys())
        keyboard.addLetter(letter, place);
    press(modifierKeys(modifiers, keyCode));
    keysDown.insert(keyCode, place);
    setKey(place, true);
}

void X11InputEvents::releaseKey(quint16 keyCode) {
    setKey(keysDown.take(keyCode), false);
    if (keyboard.hasAddedLetters())
        postToTypist([this] { tidyUpKeyboard(); });
}

void X11InputEvents::setSymbol(xkb_keysym_t symbol, bool down) {
    if (down)
        symbolsDown.insert(symbol, X11Layout(x11).keys.value(symbol).code);
    setKey(down ? symbolsDown[symbol] : symbolsDown.take(symbol), down);
}

void X11InputEvents::setKey(xcb_keycode_t code, bool down) {
    if (!code || (down && *isEnding))
        return;
    ++sentEvents;
    sendKey(code, down);
}

void X11InputEvents::sendKey(xcb_keycode_t code, bool down) {
    xcb_test_fake_input(x11, down ? XCB_KEY_PRESS : XCB_KEY_RELEASE, code, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
}

void X11InputEvents::tap(xcb_keycode_t code) {
    setKey(code, true);
    setKey(code, false);
}

void X11InputEvents::setButton(xcb_button_t button, bool down) {
    if (down ? isEnding->load() : !buttonsDown.remove(button))
        return;
    if (down)
        buttonsDown.insert(button);
    sentEvents += !isWheel(button);
    sendButton(button, down);
}

void X11InputEvents::sendButton(xcb_button_t button, bool down) {
    xcb_test_fake_input(x11, down ? XCB_BUTTON_PRESS : XCB_BUTTON_RELEASE, button, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
}

void X11InputEvents::turnWheel(int steps, xcb_button_t forwards, xcb_button_t backwards) {
    for (int step = 0; step < std::abs(steps); ++step) {
        setButton(steps > 0 ? forwards : backwards, true);
        setButton(steps > 0 ? forwards : backwards, false);
    }
}

bool X11InputEvents::isCapsLocked() const {
    const auto pointer = x11.answer(xcb_query_pointer_reply, xcb_query_pointer(x11, x11.root()));
    return pointer && pointer->mask & XCB_MOD_MASK_LOCK;
}

// The keys that somebody else holds down. Locks don't count.
QList<xcb_keycode_t> X11InputEvents::modifiersOfOthers() const {
    const auto mapping = x11.answer(xcb_get_modifier_mapping_reply, xcb_get_modifier_mapping(x11));
    const auto keymap = x11.answer(xcb_query_keymap_reply, xcb_query_keymap(x11));
    if (!mapping || !keymap)
        return {};
    const QList<xcb_keycode_t> ours = keysDown.values() + symbolsDown.values();
    QList<xcb_keycode_t> theirs;
    for (const int modifier :
         {XCB_MAP_INDEX_SHIFT, XCB_MAP_INDEX_CONTROL, XCB_MAP_INDEX_1, XCB_MAP_INDEX_4, XCB_MAP_INDEX_5}) {
        const int count = mapping->keycodes_per_modifier;
        const std::span keys(xcb_get_modifier_mapping_keycodes(mapping.get()) + modifier * count, count);
        for (const xcb_keycode_t key : keys) {
            if (keymap->keys[key / 8] & 1 << key % 8 && !ours.contains(key))
                theirs += key;
        }
    }
    return theirs;
}
