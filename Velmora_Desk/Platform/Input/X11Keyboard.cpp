#include "Platform/Input/X11Keyboard.h"

#define explicit explicit_ // a name in this header
#include <xcb/xkb.h>
#undef explicit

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

xcb_keycode_t X11Keyboard::keyForShortcut(xkb_keysym_t letter) {
    const X11Layout layout = currentLayout();
    if (layout.isLatin() || layout.otherKeys.contains(XKB_KEY_a))
        return 0;
    const QList<X11Layout::Key> keys = keysFor({letter});
    return keys.isEmpty() ? 0 : keys.first().code;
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

// Makes the filled keys write their symbols. All in one request, since every program reads the keyboard anew after
// each.
void X11Keyboard::writeFilled() {
    if (std::exchange(isWritten, true) || filled.isEmpty())
        return;
    QMap<int, xkb_keysym_t> symbols;
    for (const Filled &key : filled)
        symbols.insert(key.code, key.symbol);
    const int first = symbols.firstKey(), last = symbols.lastKey(), count = last - first + 1;
    const auto reply =
        x11.answer(xcb_xkb_get_map_reply, xcb_xkb_get_map(x11, XCB_XKB_ID_USE_CORE_KBD, 0, XCB_XKB_MAP_PART_KEY_SYMS, 0,
                                                          0, first, count, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0));
    if (!reply)
        return;

    QByteArray keys;
    int total = 0;
    auto next = static_cast<const char *>(xcb_xkb_get_map_map(reply.get()));
    for (int code = first; code <= last; ++code) {
        const auto old = reinterpret_cast<const xcb_xkb_key_sym_map_t *>(next);
        const qsizetype size = sizeof *old + old->nSyms * sizeof(xkb_keysym_t);
        if (const xkb_keysym_t symbol = symbols.value(code)) {
            const xcb_xkb_key_sym_map_t key = {.groupInfo = 1, .width = 1, .nSyms = 1};
            keys.append(reinterpret_cast<const char *>(&key), sizeof key);
            keys.append(reinterpret_cast<const char *>(&symbol), sizeof symbol);
            ++total;
        } else if (symbols.contains(code)) {
            keys.append(sizeof *old, 0);
        } else {
            keys.append(next, size);
            total += old->nSyms;
        }
        next += size;
    }
    const xcb_setup_t *setup = xcb_get_setup(x11);
    xcb_xkb_set_map(x11, XCB_XKB_ID_USE_CORE_KBD, XCB_XKB_MAP_PART_KEY_SYMS, 0, setup->min_keycode, setup->max_keycode,
                    0, 0, first, count, total, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, keys.constData());
}
