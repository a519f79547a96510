/*
 * Answers from one of two sources: `remote` in a Wayland session, else the X server's test
 * extension. Automation is judged by a harmless question to the session bus.
 */
#include "Platform/Session/Permissions.h"

#include "Platform/DBus.h"
#include "Platform/Input/RemoteDesktop.h"
#include "Platform/X11Connection.h"

#include <QDBusReply>

#include <xcb/xtest.h>

bool DesktopPermissions::canControlInput() {
    if (remote)
        return remote->isAllowed();
    // The display stays the same for as long as the program runs.
    static const bool canPost = [] {
        const X11Connection x11;
        const auto reply = x11.answer(xcb_test_get_version_reply, xcb_test_get_version(x11, 2, 2));
        // There is no reply if the extension is missing or the display can't be reached.
        return reply != nullptr;
    }();
    return canPost;
}

Permissions::Automation DesktopPermissions::canAutomate() {
    const QDBusConnection bus = QDBusConnection::sessionBus();
    if (!bus.isConnected())
        return {Automation::NoBus, int(bus.lastError().type())};
    const QDBusReply<QStringList> names = DBus::callBus(bus, "ListNames");
    if (names.isValid())
        return {Automation::Granted};
    // A refusal is told apart from other failures, which carry their code.
    if (names.error().type() == QDBusError::AccessDenied)
        return {Automation::Denied};
    return {Automation::Failed, int(names.error().type())};
}

Permissions::Question DesktopPermissions::questionForInput() {
    const uint version = remote ? remote->version() : 0;
    // Version 0 stands for no `remote` or no support: Never. 1 gives EveryTime, 2 and above Once.
    return version > 1 ? Question::Once : version == 1 ? Question::EveryTime : Question::Never;
}

// Needs `remote`: only for a Wayland session.
void DesktopPermissions::askForInput() { remote->ask(); }
