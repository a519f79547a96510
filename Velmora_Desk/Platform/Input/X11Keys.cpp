/*
 * Turns key codes, modifiers, buttons and wheel steps into input for the display. A press looks up
 * the display's key in the layout of that moment and remembers it, so that the release finds the
 * same key after a change of layout. Presses and releases pass through `setKey` and `setButton`,
 * which drop what must not go out, and leave by `sendKey` and `sendButton`. Only the leftovers of
 * an earlier run go there directly. The last methods ask the display what is held down and tell it
 * apart from our own keys.
 */
#include "Platform/Input/X11Keys.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Platform/Input/MacShortcuts.h"

#include <xcb/xinput.h>
#include <xcb/xtest.h>

#include <numeric>

namespace {

// The display's own pointer and keyboard to which our keys and buttons belong. It makes them before all others.
constexpr uint8_t testDevices[] = {4, 5};

// The real key for a shortcut; 0 when there is none. The keypad is taken for zooming where the layout has the signs
// only with Shift or among the digits.
xcb_keycode_t placeOf(quint16 keyCode, Modifiers modifiers, const X11Layout &layout) {
    // Such codes carry the display's own number: `firstOfThisComputer` + 38 is key 38, whatever
    // the layout.
    if (const int place = keyCode - KeyCodes::firstOfThisComputer; place >= 0)
        return place <= 0xff ? xcb_keycode_t(place) : 0;
    const QHash<quint16, xcb_keycode_t> places = layout.places();
    const xcb_keycode_t place = places.value(keyCode);
    const auto onKeypad = zoomKeyOnKeypad(modifiers, keyCode);
    const xkb_keysym_t sign = keyCode == KeyCodes::of('=') ? XKB_KEY_equal : XKB_KEY_minus;
    // On a German layout "=" needs Shift and 0, so `places` leaves its code at key 21, which
    // writes an accent. That is not the sign, and the keypad's key is taken.
    return onKeypad && layout.symbols.value(place) != sign ? places.value(*onKeypad) : place;
}

// By which some programs know the shortcut; none for every other one.
xkb_keysym_t letterOfShortcut(quint16 keyCode, Modifiers modifiers) {
    // The bound also guards the table below, which is indexed by key code.
    if (!(modifiers & (Modifier::Command | Modifier::Control)) || keyCode >= KeyCodes::characters.size())
        return XKB_KEY_NoSymbol;
    const char character = KeyCodes::characters[keyCode];
    // In lower case, since `pressKey` compares it with what the key writes without Shift.
    return std::isalpha(character) ? xkb_keysym_to_lower(xkb_keysym_t(character)) : XKB_KEY_NoSymbol;
}

} // namespace

// What this program held when it crashed stays down, and the person has no key to let go of it.
void X11Keys::releaseLeftovers() {
    for (const uint8_t device : testDevices) {
        const auto state = x11.answer(xcb_input_query_device_state_reply, xcb_input_query_device_state(x11, device));
        if (!state)
            continue;
        for (auto part = xcb_input_query_device_state_classes_iterator(state.get()); part.rem;
             xcb_input_input_state_next(&part)) {
            // Not by way of `setButton`, which drops the release of a button that it has no record
            // of. While the constructor runs, these calls reach this class's own methods, not
            // those of a derived one.
            const auto release = part.data->class_id == XCB_INPUT_INPUT_CLASS_KEY      ? &X11Keys::sendKey
                                 : part.data->class_id == XCB_INPUT_INPUT_CLASS_BUTTON ? &X11Keys::sendButton
                                                                                       : nullptr;
            const auto &down = reinterpret_cast<const xcb_input_key_state_t *>(part.data)->keys; // or buttons
            for (int code = 0; release && code <= 0xff; ++code) {
                // One bit for each code: 38 is bit 6 of byte 4.
                if (down[code / 8] & 1 << code % 8)
                    (this->*release)(uint8_t(code), false);
            }
        }
    }
    x11.flush();
}

// The display's keys for these modifiers; some depend on the key that is pressed with them.
X11Keys::ModifierKeys X11Keys::modifierKeys(Modifiers modifiers, quint16 keyCode) {
    ModifierKeys keys;
    // Command and Control share one key, and the value keeps which of them it is down for.
    if (const Modifiers controls = modifiers & (Modifier::Command | Modifier::Control))
        keys[isMadeWithAlt(modifiers, keyCode) ? XKB_KEY_Alt_L : XKB_KEY_Control_L] = controls;
    if (modifiers & Modifier::Option)
        keys[XKB_KEY_Alt_L] = Modifier::Option;
    if (modifiers & Modifier::Shift)
        keys[XKB_KEY_Shift_L] = Modifier::Shift;
    return keys;
}

// Presses and releases modifier keys so that exactly these are down.
void X11Keys::press(const ModifierKeys &keys) {
    // Only the difference is sent: from Control and Shift to Control alone, Shift is released and
    // Control stays down untouched.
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

// A modifier that two holds share stays until both are gone. Without holds the result is empty.
Modifiers X11Keys::held() const { return std::accumulate(holds.begin(), holds.end(), Modifiers(), std::bit_or()); }

// `more` is pressed too, but not recorded in `forPointer`.
void X11Keys::pressForPointer(Modifiers more) {
    forPointer = held();
    press(modifierKeys(forPointer | more));
}

void X11Keys::pressKey(quint16 keyCode, Modifiers modifiers, std::optional<xkb_layout_index_t> inUse) {
    const X11Layout layout(x11, X11Layout::Current, inUse);
    const xcb_keycode_t place = placeOf(keyCode, modifiers, layout);
    // Nothing is recorded then, so the later release finds no key and does nothing.
    if (!place)
        return logLine("⚠️ Key ", keyCode, " can't be pressed on this computer");
    // On a Russian layout the key in the place of C writes a Cyrillic letter, so the Latin "c" is
    // added to it. This comes before the key is pressed, for programs to find the letter there.
    const xkb_keysym_t letter = letterOfShortcut(keyCode, modifiers);
    if (letter && letter != layout.symbols.value(place) && canFillKeys())
        keyMap.addLetter(letter, place);
    press(modifierKeys(modifiers, keyCode));
    keysDown.insert(keyCode, place);
    setKey(place, true);
}

// An unknown key code gives 0, which `setKey` ignores. The modifiers stay down until the next
// `press`.
void X11Keys::releaseKey(quint16 keyCode) { setKey(keysDown.take(keyCode), false); }

void X11Keys::setSymbol(xkb_keysym_t symbol, bool down) {
    // A symbol that the current layout lacks is recorded with code 0, and neither its press nor
    // its release sends anything.
    if (down)
        symbolsDown.insert(symbol, X11Layout(x11).keys.value(symbol).code);
    setKey(down ? symbolsDown[symbol] : symbolsDown.take(symbol), down);
}

void X11Keys::setKey(xcb_keycode_t code, bool down) {
    // Releases still pass while ending, or `releaseEverything` could let go of nothing.
    if (!code || (down && *isEnding))
        return;
    ++sentEvents;
    sendKey(code, down);
}

void X11Keys::sendKey(xcb_keycode_t code, bool down) {
    xcb_test_fake_input(x11, down ? XCB_KEY_PRESS : XCB_KEY_RELEASE, code, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
}

void X11Keys::tap(xcb_keycode_t code) {
    setKey(code, true);
    setKey(code, false);
}

void X11Keys::setButton(xcb_button_t button, bool down) {
    // Asking also removes the button from the record, so a second release of it is dropped.
    if (down ? isEnding->load() : !buttonsDown.remove(button))
        return;
    if (down)
        buttonsDown.insert(button);
    // Adds 1, or 0 for the wheel's buttons 4 to 7.
    sentEvents += !isWheel(button);
    sendButton(button, down);
}

void X11Keys::sendButton(xcb_button_t button, bool down) {
    xcb_test_fake_input(x11, down ? XCB_BUTTON_PRESS : XCB_BUTTON_RELEASE, button, XCB_CURRENT_TIME, XCB_NONE, 0, 0, 0);
}

void X11Keys::turnWheel(int steps, xcb_button_t forwards, xcb_button_t backwards) {
    // The display knows the wheel as buttons: -3 steps are three clicks of `backwards`, and 0
    // steps none.
    for (int step = 0; step < std::abs(steps); ++step) {
        setButton(steps > 0 ? forwards : backwards, true);
        setButton(steps > 0 ? forwards : backwards, false);
    }
}

// The flag comes first, so that no other press gets in between the releases.
void X11Keys::releaseEverything() {
    *isEnding = true;
    // Over a copy, since `setButton` removes from the set itself.
    for (const xcb_button_t button : QSet(buttonsDown))
        setButton(button, false);
    for (const xcb_keycode_t code : std::exchange(keysDown, {}).values() + std::exchange(symbolsDown, {}).values())
        setKey(code, false);
    awaitArrival();
}

bool X11Keys::isCapsLocked() const {
    const auto pointer = x11.answer(xcb_query_pointer_reply, xcb_query_pointer(x11, x11.root()));
    return pointer && pointer->mask & XCB_MOD_MASK_LOCK;
}

bool X11Keys::canWriteV() const {
    if (canFillKeys())
        return true;
    const X11Layout layout(x11);
    return layout.keys.contains(XKB_KEY_v) || layout.otherKeys.contains(XKB_KEY_v);
}

QList<xcb_keycode_t> X11Keys::keysOfOthers() const {
    const auto keymap = x11.answer(xcb_query_keymap_reply, xcb_query_keymap(x11));
    // A key that we hold is left out even if the person holds it as well.
    const QList<xcb_keycode_t> ours = keysDown.values() + symbolsDown.values();
    QList<xcb_keycode_t> theirs;
    for (int key = 0; keymap && key < 256; ++key) {
        if (keymap->keys[key / 8] & 1 << key % 8 && !ours.contains(key))
            theirs += xcb_keycode_t(key);
    }
    return theirs;
}

// Locks don't count.
QList<xcb_keycode_t> X11Keys::modifiersOfOthers() const {
    QList<xcb_keycode_t> theirs = keysOfOthers();
    const auto mapping = x11.answer(xcb_get_modifier_mapping_reply, xcb_get_modifier_mapping(x11));
    if (!mapping)
        return {};
    theirs.removeIf([&](xcb_keycode_t key) {
        for (const int modifier :
             {XCB_MAP_INDEX_SHIFT, XCB_MAP_INDEX_CONTROL, XCB_MAP_INDEX_1, XCB_MAP_INDEX_4, XCB_MAP_INDEX_5}) {
            const int count = mapping->keycodes_per_modifier;
            // The table has a row of `count` keys for each modifier: with 4 in a row, those of
            // Control, which has index 2, are entries 8 to 11.
            const std::span keys(xcb_get_modifier_mapping_keycodes(mapping.get()) + modifier * count, count);
            if (std::ranges::count(keys, key) > 0)
                return false;
        }
        return true;
    });
    return theirs;
}
