#include "Input/KeyShortcuts.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Models/ActionShortcuts.h"

void postKeyShortcut(InputEvents &input, const QString &shortcut) {
    if (const auto key = KeyCodes::fromName(shortcut.trimmed()))
        return tapKey(input, *key);
    const QList<quint16> keyCodes = keyCodesOf(shortcut);
    if (keyCodes.isEmpty())
        return logLine("Invalid key shortcut: ", shortcut);
    pressKeys(input, keyCodes);
}

void pressKeys(InputEvents &input, const QList<quint16> &keyCodes) {
    Modifiers modifiers;
    const QList<quint16> held = keyCodes.first(keyCodes.size() - 1);
    for (const quint16 key : held) {
        modifiers |= modifierOf(key);
        input.postKey(key, true, modifiers);
    }
    tapKey(input, keyCodes.last(), modifiers);
    for (auto key = held.rbegin(); key != held.rend(); ++key) {
        input.postKey(*key, false, modifiers);
        modifiers &= ~modifierOf(*key);
    }
}

void tapKey(InputEvents &input, quint16 keyCode, std::optional<Modifiers> modifiers) {
    for (const bool down : {true, false})
        input.postKey(keyCode, down, modifiers);
}
