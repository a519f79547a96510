/*
 * Makes a GLib launch context that gives each start an identifier of its own. GLib calls
 * `announce` when it launches a program with it; that tells the X11 desktop of the start and
 * returns the identifier for the program. Without an X11 display the identifier is still returned,
 * but nothing is broadcast.
 */
#include "Platform/Programs/LaunchContext.h"

#include "Platform/X11Connection.h"

#include <QCoreApplication>
#include <QDeadlineTimer>

#include <algorithm>
#include <atomic>

namespace {

// The display's clock is that of the computer.
quint32 displayTime() { return quint32(QDeadlineTimer::current().deadline()); }

// In pieces of 20 bytes, the last of which has a zero.
void broadcast(const X11Connection &x11, const QByteArray &text) {
    // One window for all pieces: by it the receiver joins them.
    xcb_client_message_event_t event = {.response_type = XCB_CLIENT_MESSAGE,
                                        .format = 8,
                                        .window = x11.createHiddenWindow(),
                                        .type = x11.atom("_NET_STARTUP_INFO_BEGIN")};
    // With `<=`, a text of 40 bytes gets a third piece of zeros only, which ends it; one of 45
    // ends within its third.
    for (qsizetype sent = 0; sent <= text.size(); sent += sizeof event.data) {
        std::ranges::copy(text.mid(sent, sizeof event.data).leftJustified(sizeof event.data, 0), event.data.data8);
        xcb_send_event(x11, false, x11.root(), XCB_EVENT_MASK_PROPERTY_CHANGE, reinterpret_cast<const char *>(&event));
        event.type = x11.atom("_NET_STARTUP_INFO");
    }
    x11.sync();
}

// The program gets the name of its start that this returns, and shows it with its window.
gchar *announce(GAppLaunchContext *, GAppInfo *program, GList *) {
    // Tells apart the starts of this process, also from several threads.
    static std::atomic<int> starts = 0;
    const QByteArray start = "Velmora_Desk-" + QByteArray::number(QCoreApplication::applicationPid()) + '-' +
                             QByteArray::number(++starts) + "_TIME" + QByteArray::number(displayTime());
    // Backslashes first, or those put before quotes would be doubled.
    const QByteArray name = QByteArray(g_app_info_get_name(program)).replace('\\', "\\\\").replace('"', "\\\"");
    if (const X11Connection x11; x11.isOpen())
        broadcast(x11, "new: ID=" + start + " NAME=\"" + name + "\" SCREEN=0");
    // GLib frees the result, so it needs a copy from its own allocator.
    return g_strdup(start);
}

} // namespace

FromGLib<GAppLaunchContext> launchContext() {
    // Static, because a type name can be registered only once in a process.
    static const GType type = g_type_register_static_simple(
        G_TYPE_APP_LAUNCH_CONTEXT, "VelmoraLaunchContext", sizeof(GAppLaunchContextClass),
        [](gpointer own, gpointer) { static_cast<GAppLaunchContextClass *>(own)->get_startup_notify_id = announce; },
        sizeof(GAppLaunchContext), nullptr, GTypeFlags(0));
    return FromGLib<GAppLaunchContext>(static_cast<GAppLaunchContext *>(g_object_new(type, nullptr)));
}
