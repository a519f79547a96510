/*
 * Sorts Mac shortcuts by what has to be done with them here: run a desktop action, use Alt, treat
 * terminals differently, or press a keypad key. Each function compares the whole set of modifiers,
 * so one more or one less makes it another shortcut. `hasOwnMeaning` joins four of these
 * questions; `clipboardUseOf` stands apart from them.
 */
#include "Platform/Input/MacShortcuts.h"

#include "Base/KeyCodes.h"
#include "Platform/Programs/DesktopActions.h"

namespace {

constexpr Modifiers shift = Modifier::Shift, control = Modifier::Control, option = Modifier::Option,
                    command = Modifier::Command, fn = Modifier::Fn;

// In the screenshot rows, 4 instead of 3 sets the first argument and Control sets the second. `of`
// is dereferenced unchecked, so a new row needs a character that has a key code.
const struct {
    Modifiers modifiers;
    quint16 keyCode;
    DesktopAction act;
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

} // namespace

DesktopAction desktopActionOf(Modifiers modifiers, quint16 keyCode) {
    for (const auto &shortcut : desktopShortcuts) {
        // As modifiers must be equal, Command+Shift+Control+3 never matches the row for
        // Command+Shift+3, and the order of the rows doesn't matter.
        if (shortcut.modifiers == modifiers && shortcut.keyCode == keyCode)
            return shortcut.act;
    }
    return nullptr;
}

// Command alone counts: with Shift added, Tab is no longer among these.
bool isMadeWithAlt(Modifiers modifiers, quint16 keyCode) {
    return modifiers == command &&
           (keyCode == KeyCodes::Tab || keyCode == KeyCodes::Left || keyCode == KeyCodes::Right);
}

bool isUnlikeInTerminals(Modifiers modifiers, quint16 keyCode) {
    // `of` gives an optional, and an empty one equals no key code.
    return modifiers == command &&
           std::ranges::any_of(std::string_view("ZXCV"), [&](char letter) { return keyCode == KeyCodes::of(letter); });
}

std::optional<ClipboardUse> clipboardUseOf(Modifiers modifiers, quint16 keyCode) {
    // Either modifier alone will do, but both together are another shortcut.
    if (modifiers != command && modifiers != control)
        return std::nullopt;
    // Cutting counts as copying, since it also puts something on the clipboard.
    if (keyCode == KeyCodes::of('C') || keyCode == KeyCodes::of('X'))
        return ClipboardUse::Copying;
    return keyCode == KeyCodes::of('V') ? std::optional(ClipboardUse::Pasting) : std::nullopt;
}

// Gives the keypad's key to press instead; none means that the shortcut is no zoom and keeps its
// key.
std::optional<quint16> zoomKeyOnKeypad(Modifiers modifiers, quint16 keyCode) {
    if (modifiers == command && keyCode == KeyCodes::of('='))
        return KeyCodes::KeypadPlus;
    if (modifiers == command && keyCode == KeyCodes::of('-'))
        return KeyCodes::KeypadMinus;
    return std::nullopt;
}

// Command+C is true here by way of `isUnlikeInTerminals`. Control+C is false, although
// `clipboardUseOf` calls it copying.
bool hasOwnMeaning(Modifiers modifiers, quint16 keyCode) {
    return desktopActionOf(modifiers, keyCode) || isMadeWithAlt(modifiers, keyCode) ||
           isUnlikeInTerminals(modifiers, keyCode) || zoomKeyOnKeypad(modifiers, keyCode);
}
