#include "Platform/Windows/Compositor.h"

#include "Platform/DBus.h"
#include "Platform/X11Connection.h"

#include <QDBusVariant>

bool canBlendWindows() {
    const X11Connection x11;
    const auto owner =
        x11.answer(xcb_get_selection_owner_reply, xcb_get_selection_owner(x11, x11.atom("_NET_WM_CM_S0")));
    return owner && owner->owner != XCB_NONE;
}

bool isWaylandSession() {
    return qEnvironmentVariable("XDG_SESSION_TYPE") == "wayland" || qEnvironmentVariableIsSet("WAYLAND_DISPLAY");
}

bool isKWin() { return qEnvironmentVariable("XDG_CURRENT_DESKTOP").contains("KDE"); }

void leaveOverview() {
    constexpr auto shell = "org.gnome.Shell";
    QDBusMessage request = DBus::methodCall(shell, "/org/gnome/Shell", DBus::properties, "Set",
                                            {shell, "OverviewActive", QVariant::fromValue(QDBusVariant(false))});
    request.setAutoStartService(false);
    QDBusConnection::sessionBus().send(request);
}
