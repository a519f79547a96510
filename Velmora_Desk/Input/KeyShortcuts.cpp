/*
 * Turns a shortcut's text into key events. postKeyShortcut() tries the text as a key's name first,
 * then as codes for pressKeys(), which nests the keys: for "55+17", 55 goes down, 17 goes down and
 * up, and 55 goes up.
 */
#include "Input/KeyShortcuts.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Models/ActionShortcuts.h"

void postKeyShortcut(Keyboard &input, const QString &shortcut) {
    if (const auto key = KeyCodes::fromName(shortcut.trimmed()))
        return tapKey(input, *key);
    const QList<quint16> keyCodes = keyCodesOf(shortcut);
    if (keyCodes.isEmpty())
        return logLine("Invalid key shortcut of ", shortcut.size(), " characters");
    pressKeys(input, keyCodes);
}

void pressKeys(Keyboard &input, const QList<quint16> &keyCodes) {
    Modifiers modifiers;
    // Needs at least one key code; postKeyShortcut() turns an empty list away before it comes
    // here.
    const QList<quint16> held = keyCodes.first(keyCodes.size() - 1);
    for (const quint16 key : held) {
        modifiers |= modifierOf(key);
        input.postKey(key, true, modifiers);
    }
    if (modifierOf(keyCodes.last())) {
        input.postKey(keyCodes.last(), true, modifiers);
        input.pressModifiers(); // a modifier can be the whole shortcut
        input.postKey(keyCodes.last(), false, modifiers);
    } else {
        tapKey(input, keyCodes.last(), modifiers);
    }
    // The key pressed last goes up first, and a modifier leaves the flags only after its own
    // release is posted.
    for (auto key = held.rbegin(); key != held.rend(); ++key) {
        input.postKey(*key, false, modifiers);
        modifiers &= ~modifierOf(*key);
    }
}

void tapKey(Keyboard &input, quint16 keyCode, std::optional<Modifiers> modifiers) {
    for (const bool down : {true, false})
        input.postKey(keyCode, down, modifiers);
}

void zoom(InputEvents &input, bool in) {
    input.postScroll({.unit = ScrollEvent::Lines, .vertical = in ? 1 : -1, .modifiers = Modifier::Command});
}
