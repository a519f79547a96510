#include "Platform/Input/X11KeyMap.h"

#define explicit explicit_ // a name in this header
#include <xcb/xkb.h>
#undef explicit
#include <xcb/xinput.h>

namespace {

// In `groupInfo`: how many layouts there are, and what counts in those beyond them. No layout of a person's asks for
// the last one there, so it marks the keys that we have changed, also those of a run that has crashed.
constexpr uint8_t layoutsMask = 0x0f, beyondMask = 0xc0, changedMark = 0x40;

constexpr uint8_t typeWithShift = 1; // of a key that writes two symbols

} // namespace

// A key as the display keeps it, with what it writes in one layout after the other.
struct X11KeyMap::Entry {
    xcb_xkb_key_sym_map_t head = {};
    QList<xkb_keysym_t> symbols;

    bool isChanged() const { return (head.groupInfo & beyondMask) == changedMark; }
    bool operator==(const Entry &other) const {
        return head.groupInfo == other.head.groupInfo && symbols == other.symbols;
    }
};

struct X11KeyMap::Map {
    uint16_t device;
    xcb_keycode_t first;
    std::vector<Entry> keys;
};

QList<X11Layout::Key> X11KeyMap::keysFor(const QList<xkb_keysym_t> &symbols, const void *typist) {
    X11Layout layout = currentLayout();
    QList<X11Layout::Key> keys;
    for (const xkb_keysym_t symbol : symbols) {
        if (const auto key = layout.keys.constFind(symbol); key != layout.keys.constEnd())
            keys += *key;
        else if (const auto key = layout.otherKeys.constFind(symbol); key != layout.otherKeys.constEnd())
            keys += *key;
        else if (const auto code = fill(symbol, layout, typist))
            keys += X11Layout::Key{*code};
        else
            break;
    }
    writeFilled();
    return keys;
}

void X11KeyMap::addLetter(xkb_keysym_t letter, xcb_keycode_t code) {
    const X11Layout layout = currentLayout();
    if (layout.keys.contains(letter) || layout.otherKeys.contains(letter))
        return;
    change([=](xcb_keycode_t changed, Entry &key) {
        const int layouts = key.head.groupInfo & layoutsMask;
        if (changed != code || layouts == 0 || layouts == int(std::size(key.head.kt_index)) || key.head.width < 2)
            return;
        key.head.groupInfo = changedMark | (layouts + 1);
        key.head.kt_index[layouts] = typeWithShift;
        key.symbols += letter;
        key.symbols += xkb_keysym_to_upper(letter);
        key.symbols.resize((layouts + 1) * key.head.width);
    });
    hasLetters = true;
}

void X11KeyMap::markAsRead(const void *typist) {
    for (Filled &key : filled)
        key.typists.remove(typist);
}

bool X11KeyMap::isRead() const { return std::ranges::all_of(filled, &QSet<const void *>::isEmpty, &Filled::typists); }

bool X11KeyMap::hidesShortcuts() const {
    return std::ranges::any_of(filled, [](const Filled &key) { return key.symbol < 0x80; });
}

void X11KeyMap::clear() {
    change([](xcb_keycode_t, Entry &key) {
        if (!key.isChanged())
            return;
        const int layouts = (key.head.groupInfo & layoutsMask) - 1;
        if (layouts == 0)
            key = Entry();
        key.head.groupInfo = layouts;
        key.symbols.resize(layouts * key.head.width);
    });
    filled.clear();
    isWritten = true;
    hasLetters = false;
}

void X11KeyMap::useLayout(xkb_layout_index_t layout) {
    xcb_xkb_latch_lock_state(x11, XCB_XKB_ID_USE_CORE_KBD, 0, 0, true, uint8_t(layout), 0, 0, 0);
}

// The layout without the keys that were filled. Changing the layout has emptied them, or the new one uses them itself.
X11Layout X11KeyMap::currentLayout() {
    X11Layout layout(x11);
    filled.removeIf([&](const Filled &key) { return layout.symbols.value(key.code) != key.symbol; });
    for (const Filled &key : filled)
        layout.keys.remove(key.symbol);
    return layout;
}

// Chooses the key that is to write the symbol. None when all such keys are still to be read.
std::optional<xcb_keycode_t> X11KeyMap::fill(xkb_keysym_t symbol, X11Layout &layout, const void *typist) {
    auto key = std::find_if(filled.begin(), filled.end(), [&](const Filled &key) { return key.symbol == symbol; });
    if (key == filled.end()) {
        if (!layout.emptyKeys.isEmpty()) {
            key = filled.insert(key, {layout.emptyKeys.takeFirst()});
        } else {
            if (filled.isEmpty())
                return 0;
            key = std::ranges::find(filled, QSet<const void *>(), &Filled::typists);
            if (key == filled.end())
                return std::nullopt;
        }
        key->symbol = symbol;
        isWritten = false;
    }
    key->typists.insert(typist);
    return key->code;
}

// Makes the filled keys write their symbols.
void X11KeyMap::writeFilled() {
    if (std::exchange(isWritten, true))
        return;
    QMap<xcb_keycode_t, xkb_keysym_t> symbols;
    for (const Filled &key : filled)
        symbols.insert(key.code, key.symbol);
    change([&](xcb_keycode_t code, Entry &key) {
        const bool isEmpty = key.symbols.count(XKB_KEY_NoSymbol) == key.symbols.size(); // on this keyboard, too
        if (symbols.contains(code) && (isEmpty || key.isChanged()))
            key = {{.groupInfo = changedMark | 1, .width = 1}, {symbols[code]}};
    });
}

// Each keyboard may have a layout of its own, and gets that of the main one with each change of that: so it comes after
// it. Nobody else can change one meanwhile.
void X11KeyMap::change(const std::function<void(xcb_keycode_t, Entry &)> &edit) {
    x11.answer(xcb_xkb_use_extension_reply, xcb_xkb_use_extension(x11, 1, 0));
    x11.answer(xcb_input_xi_query_version_reply, xcb_input_xi_query_version(x11, 2, 2));
    xcb_grab_server(x11);
    std::vector<Map> maps;
    bool isChanged = false;
    const auto devices =
        x11.answer(xcb_input_xi_query_device_reply, xcb_input_xi_query_device(x11, XCB_INPUT_DEVICE_ALL));
    for (auto device = devices ? xcb_input_xi_query_device_infos_iterator(devices.get())
                               : xcb_input_xi_device_info_iterator_t();
         device.rem; xcb_input_xi_device_info_next(&device)) {
        const bool isMain = device.data->type == XCB_INPUT_DEVICE_TYPE_MASTER_KEYBOARD;
        if (!isMain && device.data->type != XCB_INPUT_DEVICE_TYPE_SLAVE_KEYBOARD)
            continue;
        if (auto map = read(device.data->deviceid)) {
            for (size_t index = 0; index < map->keys.size(); ++index) {
                const Entry before = map->keys[index];
                edit(xcb_keycode_t(map->first + index), map->keys[index]);
                isChanged = isChanged || map->keys[index] != before;
            }
            maps.insert(isMain ? maps.begin() : maps.end(), std::move(*map));
        }
    }
    if (isChanged)
        std::ranges::for_each(maps, [this](const Map &map) { write(map); });
    xcb_ungrab_server(x11);
    x11.flush();
}

std::optional<X11KeyMap::Map> X11KeyMap::read(uint16_t device) const {
    const xcb_setup_t *setup = xcb_get_setup(x11);
    Map map = {device, setup->min_keycode, std::vector<Entry>(setup->max_keycode - setup->min_keycode + 1)};
    const auto reply =
        x11.answer(xcb_xkb_get_map_reply, xcb_xkb_get_map(x11, device, 0, XCB_XKB_MAP_PART_KEY_SYMS, 0, 0, map.first,
                                                          uint8_t(map.keys.size()), 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0));
    if (!reply)
        return std::nullopt;
    auto next = static_cast<const char *>(xcb_xkb_get_map_map(reply.get()));
    for (Entry &key : map.keys) {
        std::memcpy(&key.head, next, sizeof key.head);
        const auto symbols = reinterpret_cast<const xkb_keysym_t *>(next + sizeof key.head);
        key.symbols = QList(symbols, symbols + key.head.nSyms);
        next = reinterpret_cast<const char *>(symbols + key.head.nSyms);
    }
    return map;
}

// All in one request, since every program reads the keyboard anew after each.
void X11KeyMap::write(const Map &map) const {
    QByteArray keys;
    uint16_t total = 0;
    for (const Entry &key : map.keys) {
        xcb_xkb_key_sym_map_t head = key.head;
        head.nSyms = uint16_t(key.symbols.size());
        keys.append(reinterpret_cast<const char *>(&head), sizeof head);
        keys.append(reinterpret_cast<const char *>(key.symbols.constData()), key.symbols.size() * sizeof(xkb_keysym_t));
        total += head.nSyms;
    }
    const auto count = uint8_t(map.keys.size());
    xcb_xkb_set_map(x11, map.device, XCB_XKB_MAP_PART_KEY_SYMS, 0, map.first, uint8_t(map.first + count - 1), 0, 0,
                    map.first, count, total, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, keys.constData());
}
