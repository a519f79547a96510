/*
 * Talks to the X server through xcb: one class sends requests and waits for replies, the other
 * turns arriving events into Qt signals. Queries go through `answer`, which gives null when the
 * connection is closed or the request failed, and they turn that null into an empty, zero or
 * default result. `X11Events` has a connection of its own and empties its event queue whenever the
 * socket or the event dispatcher stirs.
 */
#include "Platform/X11Connection.h"

#include <QAbstractEventDispatcher>
#include <QGuiApplication>
#include <QSocketNotifier>

#include <xcb/randr.h>
#include <xcb/res.h>

#include <algorithm>
#include <span>

X11Connection::X11Connection() {
    int number = 0;
    connection = xcb_connect(nullptr, &number);
    // xcb_connect returns an object even when it fails, so the destructor can disconnect in either
    // case. `screen` then stays null, and root() is XCB_NONE.
    if (!isOpen())
        return;
    auto screens = xcb_setup_roots_iterator(xcb_get_setup(connection));
    // For the display ":0.1" `number` is 1, so this takes one step. The check of `rem` stops at
    // the last screen instead of running past it.
    while (number-- > 0 && screens.rem > 1)
        xcb_screen_next(&screens);
    screen = screens.data;
}

X11Connection::~X11Connection() {
    // Disconnecting doesn't send what is still buffered, so a request made just before would be
    // lost without this round trip.
    sync();
    xcb_disconnect(connection);
}

bool X11Connection::succeeded(xcb_void_cookie_t request) const {
    const Owned<xcb_generic_error_t> error(xcb_request_check(connection, request));
    // No error is reported for a broken connection either, so a missing error means success only
    // while it is open.
    return isOpen() && !error;
}

xcb_atom_t X11Connection::atom(const QByteArray &name) const {
    const std::lock_guard lock(mutex);
    // The reference stays valid because nothing else can insert while the lock is held, even
    // during the wait below. After a failure the entry stays XCB_NONE, so the next call asks
    // again.
    xcb_atom_t &atom = atoms[name];
    if (atom == XCB_NONE)
        if (const auto reply = answer(xcb_intern_atom_reply, xcb_intern_atom(connection, 0, name.size(), name.data())))
            atom = reply->atom;
    return atom;
}

QByteArray X11Connection::property(xcb_window_t window, const QByteArray &name) const {
    // That is 1048576 * 4 bytes, or 4 MiB. A longer value comes back cut off there.
    constexpr quint32 most = 1 << 20; // four-byte units
    const auto reply = answer(xcb_get_property_reply,
                              xcb_get_property(connection, 0, window, atom(name), XCB_GET_PROPERTY_TYPE_ANY, 0, most));
    if (!reply)
        return {};
    return QByteArray(static_cast<char *>(xcb_get_property_value(reply.get())),
                      xcb_get_property_value_length(reply.get()));
}

QList<quint32> X11Connection::numbers(xcb_window_t window, const QByteArray &name) const {
    const QByteArray bytes = property(window, name);
    const auto first = reinterpret_cast<const quint32 *>(bytes.constData());
    // Bytes that don't fill a number are dropped: 10 bytes give 2 numbers.
    return QList<quint32>(first, first + bytes.size() / qsizetype(sizeof(quint32)));
}

QList<xcb_window_t> X11Connection::windowsWith(const QByteArray &name, const QByteArray &value) const {
    const auto tree = answer(xcb_query_tree_reply, xcb_query_tree(connection, root()));
    // The span points into `tree`, which must outlive it. Only direct children of the root are
    // listed, so a window that the window manager has put into a frame isn't among them.
    const std::span all(tree ? xcb_query_tree_children(tree.get()) : nullptr, tree ? tree->children_len : 0);
    QList<xcb_window_t> found;
    std::ranges::copy_if(all, std::back_inserter(found), [&](xcb_window_t window) {
        const QByteArray held = property(window, name);
        return !held.isEmpty() && held.startsWith(value);
    });
    return found;
}

xcb_window_t X11Connection::ownerOf(xcb_atom_t selection) const {
    const auto owner = answer(xcb_get_selection_owner_reply, xcb_get_selection_owner(connection, selection));
    return owner ? owner->owner : XCB_NONE;
}

bool X11Connection::isButtonHeld() const {
    const auto pointer = answer(xcb_query_pointer_reply, xcb_query_pointer(connection, root()));
    return pointer && pointer->mask & (XCB_BUTTON_MASK_1 | XCB_BUTTON_MASK_2 | XCB_BUTTON_MASK_3);
}

bool X11Connection::isOurs(xcb_window_t window) const {
    const auto *ours = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    // All ids that a client makes share its base: with the mask 0x1fffff, 0x3a00007 belongs to
    // 0x3a00000. The base is that of Qt's connection, so windows made through this class don't
    // count as ours.
    return ours && clientOf(window) == xcb_get_setup(ours->connection())->resource_id_base;
}

qint64 X11Connection::processOf(xcb_window_t window) const {
    // The server itself knows the process of a local client, so this doesn't depend on a property
    // that the program would have to set.
    const xcb_res_client_id_spec_t question = {window, XCB_RES_CLIENT_ID_MASK_LOCAL_CLIENT_PID};
    const auto reply = answer(xcb_res_query_client_ids_reply, xcb_res_query_client_ids(connection, 1, &question));
    if (!reply || reply->num_ids == 0)
        return 0;
    const auto first = xcb_res_query_client_ids_ids_iterator(reply.get()).data;
    return xcb_res_client_id_value_value_length(first) > 0 ? *xcb_res_client_id_value_value(first) : 0;
}

xcb_window_t X11Connection::createHiddenWindow() const {
    const xcb_window_t window = xcb_generate_id(connection);
    const uint32_t mask = XCB_EVENT_MASK_PROPERTY_CHANGE;
    // The size is 1 by 1 because X refuses a window without any. The request is only buffered, but
    // the id can be used at once in later requests, which arrive after it. The window lasts as
    // long as the connection.
    xcb_create_window(connection, 0, window, root(), 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT,
                      XCB_CW_EVENT_MASK, &mask);
    return window;
}

QList<QRect> X11Connection::displays() const {
    QList<QRect> displays;
    const auto reply = answer(xcb_randr_get_monitors_reply, xcb_randr_get_monitors(connection, root(), true));
    if (!reply || reply->nMonitors == 0)
        return {QRect(0, 0, 1920, 1080)};
    for (auto monitor = xcb_randr_get_monitors_monitors_iterator(reply.get()); monitor.rem;
         xcb_randr_monitor_info_next(&monitor)) {
        const xcb_randr_monitor_info_t &info = *monitor.data;
        // The primary one goes to the front and the others keep their order: of A, B and C with B
        // primary, the list becomes B, A, C.
        displays.insert(info.primary ? 0 : displays.size(), QRect(info.x, info.y, info.width, info.height));
    }
    return displays;
}

void X11Connection::askWindowManager(const QByteArray &message, xcb_window_t window,
                                     const std::array<quint32, 5> &data) const {
    xcb_client_message_event_t event = {};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 32;
    // This is the window the request is about; the event itself goes to the root, where the window
    // manager listens with the masks below.
    event.window = window;
    event.type = atom(message);
    std::copy(data.begin(), data.end(), event.data.data32);
    xcb_send_event(connection, 0, root(), XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY,
                   reinterpret_cast<const char *>(&event));
    flush();
}

X11Events::X11Events() {
    if (!x11.isOpen())
        return;
    const auto notifier = new QSocketNotifier(xcb_get_file_descriptor(x11), QSocketNotifier::Read, this);
    connect(notifier, &QSocketNotifier::activated, this, &X11Events::read);
    // Waiting for an answer may have taken events off the socket, which then stays silent.
    const auto dispatcher = QAbstractEventDispatcher::instance();
    // This is the dispatcher of the current thread, so the application object must exist before
    // this one is made.
    connect(dispatcher, &QAbstractEventDispatcher::aboutToBlock, this, &X11Events::read);
    connect(dispatcher, &QAbstractEventDispatcher::awake, this, &X11Events::read);
}

// This asks for no answer, so that no event gets lost on the way.
void X11Events::followProperties(const QList<xcb_window_t> &windows) const {
    // The mask replaces what this connection had selected on the window before; other clients keep
    // theirs. If a window has gone, the error comes later through `happened`, as an event of type
    // 0.
    constexpr uint32_t changes = XCB_EVENT_MASK_PROPERTY_CHANGE;
    for (const xcb_window_t window : windows)
        xcb_change_window_attributes(x11, window, XCB_CW_EVENT_MASK, &changes);
    x11.flush();
}

void X11Events::read() {
    while (const auto event = X11Connection::Owned<xcb_generic_event_t>(xcb_poll_for_event(x11))) {
        // The event is freed after this round of the loop, so a slot must copy what it wants to
        // keep.
        Q_EMIT happened(*event);
        // The top bit marks events sent by another client: 156 & 0x7f is 28, a property change
        // like any other.
        if ((event->response_type & 0x7f) == XCB_PROPERTY_NOTIFY)
            Q_EMIT propertyChanged(reinterpret_cast<const xcb_property_notify_event_t &>(*event).atom);
    }
    // A display that has gone leaves its socket readable for ever.
    if (!x11.isOpen())
        qDeleteAll(findChildren<QSocketNotifier *>());
}
