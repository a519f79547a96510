#include "Platform/Input/KeyPress.h"

#include "Base/KeyCodes.h"

#include <QHash>
#include <QKeyEvent>

namespace {

const QHash<int, quint16> namedKeys = {{Qt::Key_Control, KeyCodes::Command},
                                       {Qt::Key_Shift, KeyCodes::Shift},
                                       {Qt::Key_Alt, KeyCodes::Option},
                                       {Qt::Key_AltGr, KeyCodes::Option},
                                       {Qt::Key_CapsLock, KeyCodes::CapsLock},
                                       {Qt::Key_Return, KeyCodes::Return},
                                       {Qt::Key_Enter, KeyCodes::Return},
                                       {Qt::Key_Tab, KeyCodes::Tab},
                                       {Qt::Key_Backtab, KeyCodes::Tab},
                                       {Qt::Key_Space, KeyCodes::Space},
                                       {Qt::Key_Backspace, KeyCodes::Delete},
                                       {Qt::Key_Delete, KeyCodes::ForwardDelete},
                                       {Qt::Key_Escape, KeyCodes::Escape},
                                       {Qt::Key_Left, KeyCodes::Left},
                                       {Qt::Key_Right, KeyCodes::Right},
                                       {Qt::Key_Up, KeyCodes::Up},
                                       {Qt::Key_Down, KeyCodes::Down},
                                       {Qt::Key_F1, KeyCodes::F1},
                                       {Qt::Key_F2, KeyCodes::F2},
                                       {Qt::Key_F3, KeyCodes::F3},
                                       {Qt::Key_F4, KeyCodes::F4},
                                       {Qt::Key_F5, KeyCodes::F5},
                                       {Qt::Key_F6, KeyCodes::F6},
                                       {Qt::Key_F7, KeyCodes::F7},
                                       {Qt::Key_F8, KeyCodes::F8},
                                       {Qt::Key_F9, KeyCodes::F9},
                                       {Qt::Key_F10, KeyCodes::F10},
                                       {Qt::Key_F11, KeyCodes::F11},
                                       {Qt::Key_F12, KeyCodes::F12}};

// What the key in this place writes on a US keyboard; 0 for other places.
char characterAt(quint32 scanCode) {
    constexpr std::pair<quint32, std::string_view> rows[] = {
        {10, "1234567890-="}, {24, "QWERTYUIOP[]"}, {38, "ASDFGHJKL;'`"}, {51, "\\ZXCVBNM,./"}};
    for (const auto &[first, characters] : rows) {
        if (scanCode >= first && scanCode < first + characters.size())
            return characters[scanCode - first];
    }
    return 0;
}

} // namespace

std::optional<KeyPress> keyPressIn(const QKeyEvent &event) {
    if (const auto named = namedKeys.constFind(event.key()); named != namedKeys.constEnd())
        return KeyPress{*named, {}};

    // A letter counts by what it writes, wherever the layout has it. Other keys write something else with Shift, or
    // have no code for what they write: then their place counts.
    const bool isAscii = event.key() < 0x80;
    const bool writesItself = isAscii && (std::isalpha(event.key()) || !(event.modifiers() & Qt::ShiftModifier));
    const char character = writesItself ? char(event.key()) : characterAt(event.nativeScanCode());
    const auto code = KeyCodes::of(character);
    return code ? std::optional(KeyPress{*code, QString(QLatin1Char(character)).toLower()}) : std::nullopt;
}
