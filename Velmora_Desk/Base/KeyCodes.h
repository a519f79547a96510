#pragma once

#include <QString>

#include <optional>
#include <string_view>

// The keys of a keyboard by their macOS virtual key codes, in which shortcuts are stored and sent.
namespace KeyCodes {

enum : quint16 {
    Return = 36,
    Tab = 48,
    Space = 49,
    Delete = 51, // backwards
    Escape = 53,
    RightCommand = 54,
    Command = 55,
    Shift = 56,
    CapsLock = 57,
    Option = 58,
    Control = 59,
    RightShift = 60,
    RightOption = 61,
    RightControl = 62,
    Fn = 63,
    F5 = 96,
    F6 = 97,
    F7 = 98,
    F3 = 99,
    F8 = 100,
    F9 = 101,
    F11 = 103,
    F10 = 109,
    F12 = 111,
    ForwardDelete = 117,
    F4 = 118,
    F2 = 120,
    F1 = 122,
    Left = 123,
    Right = 124,
    Down = 125,
    Up = 126,
};

// What the other keys write on a US keyboard, each at its key code; a blank where no such key is.
inline constexpr std::string_view characters = "ASDFHGZXCV BQWERYT123465=97-80]OU[IP LJ'K;\\,/NM.  `";

// The key that writes a character of that list, as in `*KeyCodes::of('C')`.
constexpr std::optional<quint16> of(char character) {
    const size_t code = characters.find(character);
    return character == ' ' || code == characters.npos ? std::nullopt : std::optional(quint16(code));
}

// The key that a shortcut in its Windows form means by a name, such as "CTRL", "F5" or "c".
std::optional<quint16> fromWindowsName(const QString &name);

// The key's name in such a shortcut; empty when it has none.
QString windowsName(quint16 code);

// The key that is a shortcut by its name alone, such as "enter" or "forward delete".
std::optional<quint16> fromName(const QString &name);

// The key's name while a shortcut is being recorded; empty for a key that shows what it writes.
QString recordedName(quint16 code);

} // namespace KeyCodes
