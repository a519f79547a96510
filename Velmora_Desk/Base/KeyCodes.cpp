#include "Base/KeyCodes.h"

namespace {

// Where a name is used.
enum Use {
    Read = 1,     // in the Windows form of a shortcut that came in
    Written = 2,  // in the Windows form of a shortcut that is made here
    Alone = 4,    // as a shortcut by itself
    Recorded = 8, // while a shortcut is being recorded
};

struct Name {
    quint16 code;
    QStringView text;
    int uses;
};

constexpr Name names[] = {
    {KeyCodes::Command, u"CTRL", Read | Written},
    {KeyCodes::Command, u"CONTROL", Read},
    {KeyCodes::Command, u"CMD", Read},
    {KeyCodes::Command, u"COMMAND", Read},
    {KeyCodes::Command, u"WIN", Read},
    {KeyCodes::Command, u"WINDOWS", Read},
    {KeyCodes::Command, u"Command", Recorded},
    {KeyCodes::RightCommand, u"CTRL", Written},
    {KeyCodes::Control, u"CTRL", Written},
    {KeyCodes::Control, u"Control", Recorded},
    {KeyCodes::RightControl, u"CTRL", Written},
    {KeyCodes::Shift, u"SHIFT", Read | Written},
    {KeyCodes::Shift, u"Shift", Recorded},
    {KeyCodes::CapsLock, u"SHIFT", Written},
    {KeyCodes::CapsLock, u"Caps Lock", Recorded},
    {KeyCodes::Option, u"ALT", Read | Written},
    {KeyCodes::Option, u"OPTION", Read},
    {KeyCodes::Option, u"Option", Recorded},
    {KeyCodes::RightOption, u"ALT", Written},
    {KeyCodes::Fn, u"FN", Read | Written},
    {KeyCodes::Fn, u"Fn", Recorded},
    {KeyCodes::Return, u"ENTER", Read | Written | Alone},
    {KeyCodes::Return, u"RETURN", Read | Alone},
    {KeyCodes::Return, u"Return", Recorded},
    {KeyCodes::Tab, u"TAB", Read | Written | Alone},
    {KeyCodes::Tab, u"Tab", Recorded},
    {KeyCodes::Space, u"SPACE", Read | Written | Alone},
    {KeyCodes::Space, u"Space", Recorded},
    {KeyCodes::Delete, u"DELETE", Read | Written | Alone},
    {KeyCodes::Delete, u"BACKSPACE", Read | Alone},
    {KeyCodes::Delete, u"DEL", Read},
    {KeyCodes::Delete, u"Delete", Recorded},
    {KeyCodes::ForwardDelete, u"FORWARD DELETE", Alone},
    {KeyCodes::ForwardDelete, u"Forward Delete", Recorded},
    {KeyCodes::Escape, u"ESC", Read | Written | Alone},
    {KeyCodes::Escape, u"ESCAPE", Read | Alone},
    {KeyCodes::Escape, u"Escape", Recorded},
    {KeyCodes::Left, u"LEFT", Read | Written | Alone},
    {KeyCodes::Left, u"←", Recorded},
    {KeyCodes::Right, u"RIGHT", Read | Written | Alone},
    {KeyCodes::Right, u"→", Recorded},
    {KeyCodes::Down, u"DOWN", Read | Written | Alone},
    {KeyCodes::Down, u"↓", Recorded},
    {KeyCodes::Up, u"UP", Read | Written | Alone},
    {KeyCodes::Up, u"↑", Recorded},
    {KeyCodes::F1, u"F1", Read | Written | Recorded},
    {KeyCodes::F2, u"F2", Read | Written | Recorded},
    {KeyCodes::F3, u"F3", Read | Written | Recorded},
    {KeyCodes::F4, u"F4", Read | Written | Recorded},
    {KeyCodes::F5, u"F5", Read | Written | Recorded},
    {KeyCodes::F6, u"F6", Read | Written | Recorded},
    {KeyCodes::F7, u"F7", Read | Written | Recorded},
    {KeyCodes::F8, u"F8", Read | Written | Recorded},
    {KeyCodes::F9, u"F9", Read | Written | Recorded},
    {KeyCodes::F10, u"F10", Read | Written | Recorded},
    {KeyCodes::F11, u"F11", Read | Written | Recorded},
    {KeyCodes::F12, u"F12", Read | Written | Recorded},
    {KeyCodes::F13, u"F13", Recorded},
    {KeyCodes::F14, u"F14", Recorded},
    {KeyCodes::F15, u"F15", Recorded},
    {KeyCodes::F16, u"F16", Recorded},
    {KeyCodes::F17, u"F17", Recorded},
    {KeyCodes::F18, u"F18", Recorded},
    {KeyCodes::F19, u"F19", Recorded},
    {KeyCodes::F20, u"F20", Recorded},
    {KeyCodes::Home, u"Home", Recorded},
    {KeyCodes::End, u"End", Recorded},
    {KeyCodes::PageUp, u"Page Up", Recorded},
    {KeyCodes::PageDown, u"Page Down", Recorded},
    {KeyCodes::Insert, u"Insert", Recorded},
    {KeyCodes::Menu, u"Menu", Recorded},
    {KeyCodes::VolumeUp, u"Volume Up", Recorded},
    {KeyCodes::VolumeDown, u"Volume Down", Recorded},
    {KeyCodes::Mute, u"Mute", Recorded},
    {KeyCodes::KeypadEnter, u"Keypad Enter", Recorded},
    {KeyCodes::KeypadClear, u"Keypad Clear", Recorded},
    {KeyCodes::KeypadDecimal, u"Keypad Decimal", Recorded},
    {KeyCodes::KeypadPlus, u"Keypad Plus", Recorded},
    {KeyCodes::KeypadMinus, u"Keypad Minus", Recorded},
    {KeyCodes::KeypadMultiply, u"Keypad Multiply", Recorded},
    {KeyCodes::KeypadDivide, u"Keypad Divide", Recorded},
    {KeyCodes::KeypadEquals, u"Keypad Equals", Recorded},
    {KeyCodes::Keypad0, u"Keypad 0", Recorded},
    {KeyCodes::Keypad1, u"Keypad 1", Recorded},
    {KeyCodes::Keypad2, u"Keypad 2", Recorded},
    {KeyCodes::Keypad3, u"Keypad 3", Recorded},
    {KeyCodes::Keypad4, u"Keypad 4", Recorded},
    {KeyCodes::Keypad5, u"Keypad 5", Recorded},
    {KeyCodes::Keypad6, u"Keypad 6", Recorded},
    {KeyCodes::Keypad7, u"Keypad 7", Recorded},
    {KeyCodes::Keypad8, u"Keypad 8", Recorded},
    {KeyCodes::Keypad9, u"Keypad 9", Recorded},
};

std::optional<quint16> codeOf(const QString &text, Use use) {
    for (const Name &name : names) {
        if (name.uses & use && name.text.compare(text, Qt::CaseInsensitive) == 0)
            return name.code;
    }
    return std::nullopt;
}

QString nameOf(quint16 code, Use use) {
    for (const Name &name : names) {
        if (name.uses & use && name.code == code)
            return name.text.toString();
    }
    return {};
}

} // namespace

std::optional<quint16> KeyCodes::fromWindowsName(const QString &name) {
    return name.size() == 1 ? of(name.front().toUpper().toLatin1()) : codeOf(name, Read);
}

QString KeyCodes::windowsName(quint16 code) {
    if (code < characters.size() && characters[code] != ' ')
        return QChar::fromLatin1(characters[code]);
    return nameOf(code, Written);
}

std::optional<quint16> KeyCodes::fromName(const QString &name) { return codeOf(name, Alone); }

QString KeyCodes::recordedName(quint16 code) { return nameOf(code, Recorded); }
