#include "Platform/Input/X11Keyboard.h"

#define explicit explicit_ // a name in this header
#include <xcb/xkb.h>
#undef explicit

// A key as the display keeps it, with what it writes in one layout after the other.
struct X11Keyboard::Entry {
    xcb_xkb_key_sym_map_t head = {};
    QList<xkb_keysym_t> symbols;
};

namespace {

constexpr int layoutsMask = 0x0f; // in `groupInfo`

// The type of a key that writes two symbols whatever Caps Lock says. No layout has letters on such keys, so it tells
// ours from the person's own.
constexpr uint8_t typeOfAdded = 1;

} // namespace

QList<X11Layout::Key> X11Keyboard::keysFor(const QList<xkb_keysym_t> &symbols) {
    X11Layout layout = currentLayout();
    QList<X11Layout::Key> keys;
    for (const xkb_keysym_t symbol : symbols) {
        if (const auto key = layout.keys.constFind(symbol); key != layout.keys.constEnd())
            keys += *key;
        else if (const auto key = layout.otherKeys.constFind(symbol); key != layout.otherKeys.constEnd())
            keys += *key;
        else if (const auto code = fill(symbol, layout))
            keys += X11Layout::Key{*code};
        else
            break;
    }
    writeFilled();
    return keys;
}

bool X11Keyboard::addLetter(xkb_keysym_t letter, xcb_keycode_t code) {
    const X11Layout layout = currentLayout();
    if (layout.keys.contains(letter) || layout.otherKeys.contains(letter))
        return false;
    change({code}, [letter](xcb_keycode_t, Entry &key) {
        const int layouts = key.head.groupInfo & layoutsMask;
        if (layouts == 0 || layouts == int(std::size(key.head.kt_index)) || key.head.width < 2)
            return;
        ++key.head.groupInfo;
        key.head.kt_index[layouts] = typeOfAdded;
        key.symbols += letter;
        key.symbols += xkb_keysym_to_upper(letter);
        key.symbols.resize((layouts + 1) * key.head.width);
    });
    withLetter.insert(code);
    return true;
}

void X11Keyboard::markAsRead() {
    for (Filled &key : filled)
        key.isRead = true;
}

bool X11Keyboard::hidesShortcuts() const {
    return std::ranges::any_of(filled, [](const Filled &key) { return key.symbol < 0x80; });
}

void X11Keyboard::clear() {
    for (Filled &key : filled)
        key.symbol = XKB_KEY_NoSymbol;
    isWritten = false;
    writeFilled();
    filled.clear();

    change(std::exchange(withLetter, {}).values(), [](xcb_keycode_t, Entry &key) {
        const int layouts = key.head.groupInfo & layoutsMask;
        if (layouts < 2 || key.head.kt_index[layouts - 1] != typeOfAdded)
            return; // the person has changed the layout
        --key.head.groupInfo;
        key.symbols.resize((layouts - 1) * key.head.width);
    });
}

void X11Keyboard::useLayout(xkb_layout_index_t layout) {
    xcb_xkb_latch_lock_state(x11, XCB_XKB_ID_USE_CORE_KBD, 0, 0, true, uint8_t(layout), 0, 0, 0);
}

// The layout without the keys that were filled. Changing the layout has emptied them.
X11Layout X11Keyboard::currentLayout() {
    X11Layout layout(x11);
    filled.removeIf([&](const Filled &key) { return layout.emptyKeys.contains(key.code); });
    for (const Filled &key : filled)
        layout.keys.remove(key.symbol);
    return layout;
}

// Chooses the key that is to write the symbol. None when all such keys are still to be read.
std::optional<xcb_keycode_t> X11Keyboard::fill(xkb_keysym_t symbol, X11Layout &layout) {
    auto key = std::find_if(filled.begin(), filled.end(), [&](const Filled &key) { return key.symbol == symbol; });
    if (key == filled.end()) {
        if (!layout.emptyKeys.isEmpty()) {
            key = filled.insert(key, {layout.emptyKeys.takeFirst()});
        } else {
            if (filled.isEmpty())
                return 0;
            key = std::ranges::find(filled, true, &Filled::isRead);
            if (key == filled.end())
                return std::nullopt;
        }
        key->symbol = symbol;
        isWritten = false;
    }
    key->isRead = false;
    return key->code;
}

// Makes the filled keys write their symbols.
void X11Keyboard::writeFilled() {
    if (std::exchange(isWritten, true))
        return;
    QMap<xcb_keycode_t, xkb_keysym_t> symbols;
    for (const Filled &key : filled)
        symbols.insert(key.code, key.symbol);
    change(symbols.keys(), [&](xcb_keycode_t code, Entry &key) {
        key = symbols[code] ? Entry{{.groupInfo = 1, .width = 1}, {symbols[code]}} : Entry();
    });
}

// All in one request, since every program reads the keyboard anew after each.
void X11Keyboard::change(const QList<xcb_keycode_t> &codes, const std::function<void(xcb_keycode_t, Entry &)> &edit) {
    if (codes.isEmpty())
        return;
    const auto [first, last] = std::ranges::minmax(codes);
    const int count = last - first + 1;
    const auto reply =
        x11.answer(xcb_xkb_get_map_reply, xcb_xkb_get_map(x11, XCB_XKB_ID_USE_CORE_KBD, 0, XCB_XKB_MAP_PART_KEY_SYMS, 0,
                                                          0, first, count, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0));
    if (!reply)
        return;

    QByteArray keys;
    int total = 0;
    auto next = static_cast<const char *>(xcb_xkb_get_map_map(reply.get()));
    for (int code = first; code <= last; ++code) {
        Entry key;
        std::memcpy(&key.head, next, sizeof key.head);
        const auto symbols = reinterpret_cast<const xkb_keysym_t *>(next + sizeof key.head);
        key.symbols = QList(symbols, symbols + key.head.nSyms);
        next = reinterpret_cast<const char *>(symbols + key.head.nSyms);
        if (codes.contains(code))
            edit(code, key);
        key.head.nSyms = key.symbols.size();
        keys.append(reinterpret_cast<const char *>(&key.head), sizeof key.head);
        keys.append(reinterpret_cast<const char *>(key.symbols.constData()), key.symbols.size() * sizeof(xkb_keysym_t));
        total += key.head.nSyms;
    }
    const xcb_setup_t *setup = xcb_get_setup(x11);
    xcb_xkb_set_map(x11, XCB_XKB_ID_USE_CORE_KBD, XCB_XKB_MAP_PART_KEY_SYMS, 0, setup->min_keycode, setup->max_keycode,
                    0, 0, first, count, total, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, keys.constData());
}
