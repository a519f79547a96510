/*
 * Looks at X11 key releases before Qt handles them, and holds one back for a moment when the X
 * server still reports its key as down.
 */
#include "Platform/Input/HeldKeys.h"

#include "Platform/X11Connection.h"

#include <QGuiApplication>

#include <thread>

using namespace std::chrono_literals;

HeldKeys::HeldKeys() { qGuiApp->installNativeEventFilter(this); }

bool HeldKeys::nativeEventFilter(const QByteArray &type, void *message, qintptr *) {
    const auto &key = *static_cast<const xcb_key_release_event_t *>(message);
    const auto *x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    // The mask drops the top bit, which marks events that another client has sent.
    if (type != "xcb_generic_event_t" || (key.response_type & 0x7f) != XCB_KEY_RELEASE || !x11)
        return false;
    // The answer comes behind the second half, which Qt's own thread then hands over.
    xcb_connection_t *connection = x11->connection();
    const X11Connection::Owned<xcb_query_keymap_reply_t> keymap(
        xcb_query_keymap_reply(connection, xcb_query_keymap(connection), nullptr));
    // The keymap has one bit per key code: code 38 is bit 6 of byte 4.
    if (keymap && keymap->keys[key.detail / 8] & 1 << key.detail % 8)
        std::this_thread::sleep_for(1ms);
    return false;
}
