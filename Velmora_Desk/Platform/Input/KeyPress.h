#pragma once

#include <QString>

#include <optional>

class QKeyEvent;

// A key that a person pressed in a window of this program, as shortcuts are stored.
struct KeyPress {
    quint16 code = 0;  // as a Mac's; Control counts as its Command key, which does the same there
    QString character; // what the key writes by itself; empty for keys that have a name instead
};

// None for a key that no shortcut can have.
std::optional<KeyPress> keyPressIn(const QKeyEvent &event);
