#pragma once

#include "Platform/Input/InputEvents.h"

class DesktopActions;

// Shortcuts are stored and sent as those of a Mac. Its Command key is Control here, and most shortcuts then do the
// same; these are the others. They are told apart by all their modifiers.

// What acts on the desktop itself: does it, and returns the reason if that fails. None for every other shortcut.
using DesktopAction = QString (*)(DesktopActions &);
DesktopAction desktopActionOf(Modifiers modifiers, quint16 keyCode);

// Alt takes the place of Command: to switch programs, and to go back and forward.
bool isMadeWithAlt(Modifiers modifiers, quint16 keyCode);

// Undoing, cutting, copying and pasting. In a terminal they have other keys, or none: Control with these letters would
// stop what runs there, or close it.
bool isUnlikeInTerminals(Modifiers modifiers, quint16 keyCode);

// Whether programs copy, cut or paste by it, with Control as well.
enum class ClipboardUse { Copying, Pasting };
std::optional<ClipboardUse> clipboardUseOf(Modifiers modifiers, quint16 keyCode);

// Zooming: the same sign of the keypad, which programs know as well. None for every other shortcut.
std::optional<quint16> zoomKeyOnKeypad(Modifiers modifiers, quint16 keyCode);

// Whether the shortcut is any of the above, and so not simply Control with the same key.
bool hasOwnMeaning(Modifiers modifiers, quint16 keyCode);
