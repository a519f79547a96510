/*
 * Learns about the desktop from the X server, the environment and GNOME Shell's D-Bus properties.
 * leaveOverview() sends its request without waiting for a reply.
 */
#include "Platform/Windows/Compositor.h"

#include "Platform/DBus.h"
#include "Platform/X11Connection.h"

#include <QDBusVariant>

namespace {

constexpr auto shell = "org.gnome.Shell";

} // namespace

bool canBlendWindows() {
    const X11Connection x11;
    // A compositing manager owns this selection while it runs; S0 stands for screen 0.
    return x11.ownerOf(x11.atom("_NET_WM_CM_S0")) != XCB_NONE;
}

bool isWaylandSession() {
    return qEnvironmentVariable("XDG_SESSION_TYPE") == "wayland" || qEnvironmentVariableIsSet("WAYLAND_DISPLAY");
}

bool isKWin() { return qEnvironmentVariable("XDG_CURRENT_DESKTOP").contains("KDE"); }

bool isOverviewOpen() {
    const QVariant isOpen = DBus::ask(QDBusConnection::sessionBus(), shell, "/org/gnome/Shell", DBus::properties, "Get",
                                      {shell, "OverviewActive"});
    // An empty QVariant passes through both conversions as false.
    return isOpen.value<QDBusVariant>().variant().toBool();
}

void leaveOverview() {
    QDBusMessage request = DBus::methodCall(shell, "/org/gnome/Shell", DBus::properties, "Set",
                                            {shell, "OverviewActive", QVariant::fromValue(QDBusVariant(false))});
    // Otherwise the bus might start the shell on another desktop.
    request.setAutoStartService(false);
    QDBusConnection::sessionBus().send(request);
}
