#pragma once

#include <QString>

#include <optional>

class QKeyEvent;
class QWindow;

// A key that a person pressed in a window of this program, as shortcuts are stored.
struct KeyPress {
    quint16 code = 0;  // as a Mac's; Control counts as its Command key, which mostly does the same there
    QString character; // what the key writes by itself, or is called where a Mac has no such key; else empty
    bool isModifier = false;
};

// None for a key that no shortcut can have.
std::optional<KeyPress> keyPressIn(const QKeyEvent &event);

// Lets the window have every key, also those that mean something to the desktop, until this is called with "false",
// the window is gone, or the program is. Without effect where the desktop doesn't allow it.
void setKeyboardGrabbed(QWindow &window, bool isGrabbed);
