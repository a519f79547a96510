#pragma once

#include "Platform/Input/InputEvents.h"

// Presses a key shortcut: key codes joined by "+", the held keys first and the main key last ("55+17"), or the name of
// a key ("enter"). A part that is no key code is left out.
void postKeyShortcut(Keyboard &input, const QString &shortcut);

// Presses keys together: all but the last are held while the last one is pressed.
void pressKeys(Keyboard &input, const QList<quint16> &keyCodes);

// Presses one key as if these modifiers were held, without pressing them; by default, with those that are held.
void tapKey(Keyboard &input, quint16 keyCode, std::optional<Modifiers> modifiers = {});

// Zooms one step in what is under the pointer. Every program takes the wheel with Control for that, while the keys for
// it write something in some.
void zoom(InputEvents &input, bool in);
