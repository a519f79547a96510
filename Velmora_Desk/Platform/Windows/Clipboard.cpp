#include "Platform/Windows/Clipboard.h"

#include "Platform/X11Connection.h"

#include <QClipboard>
#include <QGuiApplication>

#include <poll.h>

namespace {

// The next event of a type; none when there was no event for a second.
template <class Event>
X11Connection::Owned<Event> await(const X11Connection &x11, uint8_t type) {
    pollfd socket = {xcb_get_file_descriptor(x11), POLLIN, 0};
    do {
        while (auto event = X11Connection::Owned<xcb_generic_event_t>(xcb_poll_for_event(x11)))
            if ((event->response_type & 0x7f) == type)
                return X11Connection::Owned<Event>(reinterpret_cast<Event *>(event.release()));
    } while (x11.isOpen() && poll(&socket, 1, 1000) > 0);
    return {};
}

// What the program that owns the clipboard gives as text.
QString askOwner() {
    const X11Connection x11;
    if (!x11.isOpen())
        return {};
    const xcb_window_t window = xcb_generate_id(x11);
    const uint32_t mask = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_create_window(x11, 0, window, x11.root(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT,
                      XCB_CW_EVENT_MASK, &mask);

    // The owner puts the text into a property of our window. A long one comes piece by piece: each is there when the
    // one before has been taken away, and the last is empty.
    const xcb_atom_t letterBox = x11.atom("VELMORA_CLIPBOARD");
    const auto take = [&] {
        return x11.answer(xcb_get_property_reply,
                          xcb_get_property(x11, 1, window, letterBox, XCB_GET_PROPERTY_TYPE_ANY, 0, UINT32_MAX / 4));
    };
    const auto contentOf = [](const auto &piece) {
        return QByteArray(static_cast<char *>(xcb_get_property_value(piece.get())),
                          xcb_get_property_value_length(piece.get()));
    };
    xcb_convert_selection(x11, window, x11.atom("CLIPBOARD"), x11.atom("UTF8_STRING"), letterBox, XCB_CURRENT_TIME);
    x11.flush();
    const auto answer = await<xcb_selection_notify_event_t>(x11, XCB_SELECTION_NOTIFY);
    if (!answer || answer->property == XCB_NONE)
        return {};
    auto piece = take();
    if (piece && piece->type != x11.atom("INCR"))
        return QString::fromUtf8(contentOf(piece));

    QByteArray text;
    while (const auto event = await<xcb_property_notify_event_t>(x11, XCB_PROPERTY_NOTIFY)) {
        if (event->state != XCB_PROPERTY_NEW_VALUE)
            continue;
        piece = take();
        if (!piece || piece->value_len == 0)
            return QString::fromUtf8(text);
        text += contentOf(piece);
    }
    return {};
}

} // namespace

Clipboard::Clipboard() : current("clipboard", changes, askOwner) {
    QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, &whileAlive, [this] {
        ++count;
        current.refresh();
    });
}

void Clipboard::setText(const QString &text) { QGuiApplication::clipboard()->setText(text); }
