#pragma once

#include <QString>

#include <optional>
#include <string_view>

// The keys of a keyboard by their macOS virtual key codes, in which shortcuts are stored and sent.
namespace KeyCodes {

enum : quint16 {
    Section = 10, // the key that European keyboards have more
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
    F17 = 64,
    KeypadDecimal = 65,
    KeypadMultiply = 67,
    KeypadPlus = 69,
    KeypadClear = 71, // Num Lock
    VolumeUp = 72,
    VolumeDown = 73,
    Mute = 74,
    KeypadDivide = 75,
    KeypadEnter = 76,
    KeypadMinus = 78,
    F18 = 79,
    F19 = 80,
    KeypadEquals = 81,
    Keypad0 = 82,
    Keypad1 = 83,
    Keypad2 = 84,
    Keypad3 = 85,
    Keypad4 = 86,
    Keypad5 = 87,
    Keypad6 = 88,
    Keypad7 = 89,
    F20 = 90,
    Keypad8 = 91,
    Keypad9 = 92,
    F5 = 96,
    F6 = 97,
    F7 = 98,
    F3 = 99,
    F8 = 100,
    F9 = 101,
    F11 = 103,
    F13 = 105,
    F16 = 106,
    F14 = 107,
    F10 = 109,
    Menu = 110,
    F12 = 111,
    F15 = 113,
    Insert = 114, // a Mac's Help
    Home = 115,
    PageUp = 116,
    ForwardDelete = 117,
    F4 = 118,
    End = 119,
    F2 = 120,
    PageDown = 121,
    F1 = 122,
    Left = 123,
    Right = 124,
    Down = 125,
    Up = 126,

    // Keys that a Mac lacks, such as Print, have this and their number on this computer.
    firstOfThisComputer = 256,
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
