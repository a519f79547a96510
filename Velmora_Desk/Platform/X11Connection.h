#pragma once

#include <QByteArray>
#include <QHash>
#include <QList>
#include <QObject>
#include <QRect>

#include <xcb/xcb.h>

#include <memory>
#include <mutex>

// A connection to the X display, for this folder only. Usable from any thread.
//
//     const X11Connection x11;
//     const auto pointer = x11.answer(xcb_query_pointer_reply, xcb_query_pointer(x11, x11.root()));
//     if (pointer) ...
//
// Without a display, and after it has gone, requests do nothing and every answer is missing.
class X11Connection {
public:
    struct Free {
        void operator()(void *memory) const { free(memory); }
    };
    template <class Type>
    using Owned = std::unique_ptr<Type, Free>;

    X11Connection();
    ~X11Connection();
    X11Connection(const X11Connection &) = delete;

    operator xcb_connection_t *() const { return connection; }
    bool isOpen() const { return !xcb_connection_has_error(connection); }
    xcb_window_t root() const { return screen ? screen->root : XCB_NONE; }

    // Sends what has been asked for so far. Waiting for an answer does so too.
    void flush() const { xcb_flush(connection); }

    // Waits until all of it has been done. What is still on its way when the program ends is lost.
    void sync() const { answer(xcb_get_input_focus_reply, xcb_get_input_focus(connection)); }

    // Waits for the answer to a request; none when the request failed.
    template <class Reply, class Cookie>
    Owned<Reply> answer(Reply *(*wait)(xcb_connection_t *, Cookie, xcb_generic_error_t **), Cookie request) const {
        xcb_generic_error_t *error = nullptr;
        Owned<Reply> reply(isOpen() ? wait(connection, request, &error) : nullptr);
        free(error);
        return reply;
    }

    // Waits for a request without an answer (one of the "checked" ones); whether it was carried out.
    bool succeeded(xcb_void_cookie_t request) const;

    xcb_atom_t atom(const QByteArray &name) const;

    // A property of a window: as bytes, or as a list of numbers (windows, atoms, cardinals). Empty when it has none.
    QByteArray property(xcb_window_t window, const QByteArray &name) const;
    QList<quint32> numbers(xcb_window_t window, const QByteArray &name) const;

    // The windows of the whole display, without a frame, that have this property, or one that begins with this value.
    QList<xcb_window_t> windowsWith(const QByteArray &name, const QByteArray &value = {}) const;

    // The window that has the keyboard; none (0) when the window manager doesn't tell.
    xcb_window_t frontWindow() const { return numbers(root(), "_NET_ACTIVE_WINDOW").value(0); }

    // The window for which a program holds a selection, such as the clipboard; none (0) when nobody does.
    xcb_window_t ownerOf(xcb_atom_t selection) const;

    // Whether a mouse button is down, wherever the pointer is. The wheel's don't count.
    bool isButtonHeld() const;

    // The number of the program that a window belongs to.
    quint32 clientOf(xcb_window_t window) const {
        return isOpen() ? window & ~xcb_get_setup(connection)->resource_id_mask : 0;
    }

    // Whether Qt has made it, for this program.
    bool isOurs(xcb_window_t window) const;

    // The process that has made a window; 0 when that can't be told. It may have several connections to the display.
    qint64 processOf(xcb_window_t window) const;

    // A window that is never shown, in whose properties others leave their answers. Their changes come as events.
    xcb_window_t createHiddenWindow() const;

    // The displays in use, the main one first; an ordinary one when that can't be told.
    QList<QRect> displays() const;

    // Asks the window manager for something, as in _NET_ACTIVE_WINDOW.
    void askWindowManager(const QByteArray &message, xcb_window_t window, const std::array<quint32, 5> &data) const;

private:
    xcb_connection_t *connection;
    xcb_screen_t *screen = nullptr;
    mutable std::mutex mutex;
    mutable QHash<QByteArray, xcb_atom_t> atoms;
};

// A connection that hears events, on the main thread. Select and grab through `x11`, on the main thread too.
class X11Events : public QObject {
    Q_OBJECT

public:
    X11Events();

    // From now on, `propertyChanged` tells of these windows, too. From any thread.
    void followProperties(const QList<xcb_window_t> &windows) const;

    const X11Connection x11;

Q_SIGNALS:
    void happened(const xcb_generic_event_t &event);
    void propertyChanged(xcb_atom_t property);

private:
    void read();
};
