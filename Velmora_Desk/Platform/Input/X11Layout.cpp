/*
 * Takes a snapshot of the display's keymap and answers from it which key writes a symbol and which
 * key stands for a key code. The constructor fills the tables, and `places` and `characterAt` only
 * read them, so a change of layout needs a new object. If the display gives no keymap or state,
 * the tables stay empty and `places` returns the US keyboard. The symbols that serve as keys of
 * the tables go through `canonical`, so a lookup must use the same names.
 */
#include "Platform/Input/X11Layout.h"

#include "Base/KeyCodes.h"

#include <xkbcommon/xkbcommon-x11.h>

namespace {

// The rows of a US keyboard, each with the place of its first key.
constexpr std::pair<xcb_keycode_t, std::string_view> characterRows[] = {
    {10, "1234567890-="}, {24, "QWERTYUIOP[]"}, {38, "ASDFGHJKL;'`"}, {51, "\\ZXCVBNM,./"}};

// The other keys.
constexpr struct {
    quint16 keyCode;
    // As X counts them, 8 above the kernel's number: Escape is 1 there and 9 here.
    xcb_keycode_t place;
    // Without one, `places` finds no key to follow and leaves this one where it is.
    xkb_keysym_t symbol = XKB_KEY_NoSymbol; // of those that people move elsewhere
} namedKeys[] = {
    {KeyCodes::Return, 36, XKB_KEY_Return},
    {KeyCodes::Tab, 23, XKB_KEY_Tab},
    {KeyCodes::Space, 65, XKB_KEY_space},
    {KeyCodes::Delete, 22, XKB_KEY_BackSpace},
    {KeyCodes::ForwardDelete, 119, XKB_KEY_Delete},
    {KeyCodes::Escape, 9, XKB_KEY_Escape},
    {KeyCodes::CapsLock, 66, XKB_KEY_Caps_Lock},
    {KeyCodes::Left, 113, XKB_KEY_Left},
    {KeyCodes::Right, 114, XKB_KEY_Right},
    {KeyCodes::Down, 116, XKB_KEY_Down},
    {KeyCodes::Up, 111, XKB_KEY_Up},
    {KeyCodes::Home, 110, XKB_KEY_Home},
    {KeyCodes::End, 115, XKB_KEY_End},
    {KeyCodes::PageUp, 112, XKB_KEY_Page_Up},
    {KeyCodes::PageDown, 117, XKB_KEY_Page_Down},
    {KeyCodes::Insert, 118, XKB_KEY_Insert},
    {KeyCodes::Menu, 135, XKB_KEY_Menu},
    {KeyCodes::F1, 67},
    {KeyCodes::F2, 68},
    {KeyCodes::F3, 69},
    {KeyCodes::F4, 70},
    {KeyCodes::F5, 71},
    {KeyCodes::F6, 72},
    {KeyCodes::F7, 73},
    {KeyCodes::F8, 74},
    {KeyCodes::F9, 75},
    {KeyCodes::F10, 76},
    {KeyCodes::F11, 95},
    {KeyCodes::F12, 96},
    {KeyCodes::F13, 191},
    {KeyCodes::F14, 192},
    {KeyCodes::F15, 193},
    {KeyCodes::F16, 194},
    {KeyCodes::F17, 195},
    {KeyCodes::F18, 196},
    {KeyCodes::F19, 197},
    {KeyCodes::F20, 198},
    {KeyCodes::Mute, 121},
    {KeyCodes::VolumeDown, 122},
    {KeyCodes::VolumeUp, 123},
    {KeyCodes::KeypadEnter, 104},
    {KeyCodes::KeypadClear, 77},
    {KeyCodes::KeypadDecimal, 91},
    {KeyCodes::KeypadPlus, 86},
    {KeyCodes::KeypadMinus, 82},
    {KeyCodes::KeypadMultiply, 63},
    {KeyCodes::KeypadDivide, 106},
    {KeyCodes::KeypadEquals, 125},
    {KeyCodes::Keypad0, 90},
    {KeyCodes::Keypad1, 87},
    {KeyCodes::Keypad2, 88},
    {KeyCodes::Keypad3, 89},
    {KeyCodes::Keypad4, 83},
    {KeyCodes::Keypad5, 84},
    {KeyCodes::Keypad6, 85},
    {KeyCodes::Keypad7, 79},
    {KeyCodes::Keypad8, 80},
    {KeyCodes::Keypad9, 81},
    {KeyCodes::Section, 94},
};

// From 1 at 10 to 0 at 19; the minus at 20 is no longer one.
bool isDigitKey(xcb_keycode_t place) { return place >= 10 && place < 20; }

// One name for each character: layouts also use older ones. Keys that write no character have but one.
xkb_keysym_t canonical(xkb_keysym_t symbol) {
    // This range holds keys such as Return, those of the keypad and the dead accents. Some of them
    // convert to characters too: the keypad's 1 would become the same as the digit 1, and typing a
    // digit might then use the keypad.
    const bool isNamed = symbol >= 0xfd00 && symbol <= 0xffff;
    const uint32_t character = isNamed ? 0 : xkb_keysym_to_utf32(symbol);
    // 0x6c1 and 0x1000430 both stand for the Cyrillic "а" and come out as one symbol.
    return character ? xkb_utf32_to_keysym(character) : symbol;
}

// Compares the first layout with each other one that the key has. A key with a single layout
// passes.
bool isSameInAllLayouts(xkb_keymap *keymap, xkb_keycode_t code, xkb_level_index_t level) {
    const xkb_keysym_t *first = nullptr, *other = nullptr;
    const int count = xkb_keymap_key_get_syms_by_level(keymap, code, 0, level, &first);
    for (xkb_layout_index_t group = 1; group < xkb_keymap_num_layouts_for_key(keymap, code); ++group) {
        // The counts are compared first, so that `std::equal` doesn't read past the end of
        // `other`.
        if (xkb_keymap_key_get_syms_by_level(keymap, code, group, level, &other) != count ||
            !std::equal(first, first + count, other))
            return false;
    }
    return true;
}

// Looks at all levels, not only those with and without Shift, so a key that writes something with
// AltGr alone isn't taken for empty. A key without layouts counts as empty.
bool writesNothing(xkb_keymap *keymap, xkb_keycode_t code) {
    const xkb_keysym_t *symbols = nullptr;
    for (xkb_layout_index_t group = 0; group < xkb_keymap_num_layouts_for_key(keymap, code); ++group) {
        for (xkb_level_index_t level = 0; level < xkb_keymap_num_levels_for_key(keymap, code, group); ++level) {
            if (xkb_keymap_key_get_syms_by_level(keymap, code, group, level, &symbols) > 0)
                return false;
        }
    }
    return true;
}

} // namespace

X11Layout::X11Layout(const X11Connection &x11, Part part, std::optional<xkb_layout_index_t> inUse) {
    // The extension must be set up on the connection before the other calls of xkbcommon-x11 can
    // use it.
    if (!x11.isOpen() ||
        !xkb_x11_setup_xkb_extension(x11, XKB_X11_MIN_MAJOR_XKB_VERSION, XKB_X11_MIN_MINOR_XKB_VERSION,
                                     XKB_X11_SETUP_XKB_EXTENSION_NO_FLAGS, nullptr, nullptr, nullptr, nullptr))
        return;
    const int32_t device = xkb_x11_get_core_keyboard_device_id(x11);
    const std::unique_ptr<xkb_context, decltype(&xkb_context_unref)> context(
        xkb_context_new(XKB_CONTEXT_NO_DEFAULT_INCLUDES), xkb_context_unref);
    const std::unique_ptr<xkb_keymap, decltype(&xkb_keymap_unref)> keymap(
        xkb_x11_keymap_new_from_device(context.get(), x11, device, XKB_KEYMAP_COMPILE_NO_FLAGS), xkb_keymap_unref);
    if (!keymap)
        return;
    const std::unique_ptr<xkb_state, decltype(&xkb_state_unref)> state(
        xkb_x11_state_new_from_device(keymap.get(), x11, device), xkb_state_unref);
    if (!state)
        return;

    const xkb_keycode_t first = xkb_keymap_min_keycode(keymap.get()), last = xkb_keymap_max_keycode(keymap.get());
    const auto read = [&](xkb_layout_index_t group, const std::function<void(xkb_keysym_t, Key)> &add) {
        // All keys without Shift come first, and those who call this keep the first key for a
        // symbol. So where key 94 writes "<" plainly and key 59 only with Shift, 94 is chosen.
        // `withShift` serves as the level: 0 or 1.
        for (const bool withShift : {false, true}) {
            for (xkb_keycode_t code = first; code <= last; ++code) {
                const xkb_keysym_t *written = nullptr;
                // Keys that write nothing or several symbols at once on this level are passed
                // over.
                if (xkb_keymap_key_get_syms_by_level(keymap.get(), code, group, withShift, &written) == 1)
                    add(canonical(written[0]), {xcb_keycode_t(code), withShift});
            }
        }
    };
    const xkb_layout_index_t current =
        inUse.value_or(xkb_state_serialize_layout(state.get(), XKB_STATE_LAYOUT_EFFECTIVE));
    read(current, [&](xkb_keysym_t symbol, Key key) {
        if (part == Common && !isSameInAllLayouts(keymap.get(), key.code, key.withShift))
            return;
        // Before the check below, so that a key is listed here even if another one already stands
        // for its symbol.
        if (!key.withShift)
            symbols.insert(key.code, symbol);
        if (!keys.contains(symbol))
            keys.insert(symbol, key);
    });
    lockedLayout = xkb_state_serialize_layout(state.get(), XKB_STATE_LAYOUT_LOCKED);
    for (xkb_layout_index_t group = 0; group < xkb_keymap_num_layouts(keymap.get()); ++group) {
        read(group, [&](xkb_keysym_t symbol, Key key) {
            key.layout = group;
            // The current layout is read again too, but its symbols are already in `keys`. With
            // `Common`, those that were dropped above end up here. The lowest layout wins, which
            // `places` relies on for shortcuts.
            if (!keys.contains(symbol) && !otherKeys.contains(symbol))
                otherKeys.insert(symbol, key);
        });
    }
    for (xkb_keycode_t code = first; code <= last; ++code) {
        if (writesNothing(keymap.get(), code))
            emptyKeys += xcb_keycode_t(code);
    }
}

QHash<quint16, xcb_keycode_t> X11Layout::places() const {
    QHash<quint16, xcb_keycode_t> places;
    QHash<xcb_keycode_t, quint16> owners;
    // A key that has moved swaps places with the key that was there.
    const auto follow = [&](quint16 keyCode, Key key) {
        // A symbol that no key writes comes as code 0, which has no owner. Digit keys keep their
        // digits, even where a layout has other signs on them without Shift.
        if (key.withShift || !owners.contains(key.code) || isDigitKey(key.code))
            return;
        // On a French layout key 24 writes "a". A takes 24 from Q, and Q gets 38, which A has
        // left. A key that is already in its place swaps with itself, and nothing changes. Both
        // tables change together, so no two codes ever share a key.
        const quint16 other = std::exchange(owners[key.code], keyCode);
        const xcb_keycode_t left = std::exchange(places[keyCode], key.code);
        places[other] = left;
        owners[left] = other;
    };

    for (const auto &key : namedKeys)
        places.insert(key.keyCode, key.place);
    for (const auto &[first, characters] : characterRows) {
        for (size_t index = 0; index < characters.size(); ++index)
            places.insert(*KeyCodes::of(characters[index]), xcb_keycode_t(first + index));
    }
    // The same table the other way round, which works because no place is listed twice above.
    for (const auto &[keyCode, place] : places.asKeyValueRange())
        owners.insert(place, keyCode);

    // With Escape and Caps Lock exchanged, Escape moves to 66 and Caps Lock to 9.
    for (const auto &key : namedKeys)
        follow(key.keyCode, keys.value(key.symbol));
    // With another alphabet, programs read the letters of their shortcuts as in the first of the person's layouts that
    // has them, and all else as on a US keyboard; and the digits' keys everywhere.
    for (const char character : KeyCodes::characters) {
        // On a Russian layout the comma stays at 59, as on a US keyboard, and only letters are
        // looked up, in `otherKeys`. If no layout has them, they stay too. The space was already
        // handled among the named keys.
        if (isLatin() ? character != ' ' && !std::isdigit(character) : std::isalpha(character))
            follow(*KeyCodes::of(character),
                   (isLatin() ? keys : otherKeys).value(xkb_keysym_to_lower(xkb_keysym_t(character))));
    }
    return places;
}

QString X11Layout::characterAt(xcb_keycode_t code) const {
    // Of the keys that put an accent on the next letter.
    constexpr std::u16string_view accents = u"`´^~¯˘˙¨˚˝ˇ¸˛";
    const xkb_keysym_t symbol = symbols.value(code);
    // The order of `accents` is that of the dead keys' numbers: the acute is one above the grave
    // and gives index 1. A smaller symbol wraps round to a huge number, so one comparison covers
    // both ends.
    if (const size_t accent = symbol - XKB_KEY_dead_grave; accent < accents.size())
        return QChar(accents[accent]);
    const char32_t character = xkb_keysym_to_utf32(symbol);
    // A key without a character gives 0, and Return a control character. Neither can be printed,
    // so both give an empty string.
    return QChar::isPrint(character) ? QString::fromUcs4(&character, 1) : QString();
}
