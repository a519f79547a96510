/*
 * Turns a Qt key event into the code and the label that a shortcut is stored with. The event's
 * scan code is looked up in the X11 layout: modifiers are recognised by their symbol, other keys
 * by the code that leads to the same place, and a key without such a code gets a number made from
 * its place. Only when the layout has no symbol there does Qt's own key value decide.
 */
#include "Platform/Input/KeyPress.h"

#include "Base/KeyCodes.h"
#include "Platform/Input/InputEvents.h"
#include "Platform/Input/X11Layout.h"

#include <QGuiApplication>
#include <QHash>
#include <QKeyEvent>
#include <QWindow>

namespace {

// Used only for events without a place. Backtab is what Qt reports for Tab with Shift, so both
// give the same code. A Mac's Delete erases backwards, hence Backspace maps to it and Delete to
// `ForwardDelete`.
const QHash<int, quint16> namedKeys = {{Qt::Key_Control, KeyCodes::Command},
                                       {Qt::Key_Shift, KeyCodes::Shift},
                                       {Qt::Key_Alt, KeyCodes::Option},
                                       {Qt::Key_AltGr, KeyCodes::Option},
                                       {Qt::Key_CapsLock, KeyCodes::CapsLock},
                                       {Qt::Key_Return, KeyCodes::Return},
                                       {Qt::Key_Enter, KeyCodes::KeypadEnter},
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
                                       {Qt::Key_Home, KeyCodes::Home},
                                       {Qt::Key_End, KeyCodes::End},
                                       {Qt::Key_PageUp, KeyCodes::PageUp},
                                       {Qt::Key_PageDown, KeyCodes::PageDown},
                                       {Qt::Key_Insert, KeyCodes::Insert},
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

// Listed by their symbols without Shift: with Shift, some of these keys have another one.
const QHash<xkb_keysym_t, quint16> modifierKeys = {
    {XKB_KEY_Control_L, KeyCodes::Command}, {XKB_KEY_Control_R, KeyCodes::Command}, {XKB_KEY_Shift_L, KeyCodes::Shift},
    {XKB_KEY_Shift_R, KeyCodes::Shift},     {XKB_KEY_Alt_L, KeyCodes::Option},      {XKB_KEY_Alt_R, KeyCodes::Option}};

// Modifiers that a Mac lacks, as people know them.
const QHash<xkb_keysym_t, QString> otherModifiers = {
    {XKB_KEY_Super_L, "Win"}, {XKB_KEY_Super_R, "Win"}, {XKB_KEY_ISO_Level3_Shift, "AltGr"}};

// Letters and digits have one name everywhere; the other keys show what they write here.
QString shownCharacter(quint16 keyCode, const QString &written) {
    // A key with a recorded name needs no label, so its character stays empty.
    if (!KeyCodes::recordedName(keyCode).isEmpty())
        return {};
    const QString name = KeyCodes::windowsName(keyCode).toLower();
    if (name.isEmpty())
        return written.isEmpty() ? "?" : written;
    // A key named "a" shows "a" whatever it writes, while one named ";" that writes "ö" shows "ö".
    // The check above ensures that `front()` has a character to read.
    return name.front().isLetterOrNumber() || written.isEmpty() ? name : written;
}

// A key event without a place on the keyboard, as from an input method.
std::optional<KeyPress> withoutPlace(const QKeyEvent &event) {
    // The flag follows `modifierOf`, which doesn't know Caps Lock: that key counts as an ordinary
    // one.
    if (const auto named = namedKeys.constFind(event.key()); named != namedKeys.constEnd())
        return KeyPress{*named, {}, bool(modifierOf(*named))};
    // Below 0x80, Qt's key values are the ASCII characters themselves, with letters in upper case,
    // so the cast loses nothing.
    const auto code = event.key() < 0x80 ? KeyCodes::of(char(event.key())) : std::nullopt;
    return code ? std::optional(KeyPress{*code, shownCharacter(*code, {})}) : std::nullopt;
}

} // namespace

std::optional<KeyPress> keyPressIn(const QKeyEvent &event) {
    // X11 key codes fit into 8 bits. A place that the layout doesn't list yields symbol 0 and
    // leads to `withoutPlace`.
    const auto place = xcb_keycode_t(event.nativeScanCode());
    // Read anew for each press, so that a change of layout in between is noticed.
    const X11Layout layout{X11Connection()};
    const xkb_keysym_t symbol = layout.symbols.value(place);
    if (!symbol)
        return withoutPlace(event);
    // Comes before the search by place, so that the left and the right key of a pair are stored
    // with the same code.
    if (const auto modifier = modifierKeys.constFind(symbol); modifier != modifierKeys.constEnd())
        return KeyPress{*modifier, {}, true};

    // The code that presses this very key again.
    const QList<quint16> codes = layout.places().keys(place);
    // Several codes may lead to one place; the first one stands for the key.
    if (!codes.isEmpty())
        return KeyPress{codes.first(), shownCharacter(codes.first(), layout.characterAt(place))};
    const QString name = otherModifiers.value(symbol, QKeySequence(event.key()).toString());
    // Adding the place gives different keys different codes. A Super key at place 133 becomes
    // `firstOfThisComputer` + 133, is called "Win" and counts as a modifier.
    return KeyPress{quint16(KeyCodes::firstOfThisComputer + place), name.isEmpty() ? "?" : name,
                    otherModifiers.contains(symbol)};
}

// Outside X11 the native interface is null, and the call does nothing.
void setKeyboardGrabbed(QWindow &window, bool isGrabbed) {
    if (qGuiApp->nativeInterface<QNativeInterface::QX11Application>())
        window.setKeyboardGrabEnabled(isGrabbed);
}
