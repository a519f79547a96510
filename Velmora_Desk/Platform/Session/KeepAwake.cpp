#include "Platform/Session/KeepAwake.h"

#include "Base/Log.h"
#include "Platform/DBus.h"

#include <QDBusObjectPath>

namespace {

constexpr auto portal = "org.freedesktop.portal.Desktop";
constexpr uint loggingOut = 1;

// Asks the desktop not to log the person out. Null where it offers no such thing.
std::shared_ptr<void> stayLoggedIn(const QString &reason) {
    const QDBusConnection bus = QDBusConnection::sessionBus();
    const QString request = DBus::ask(bus, portal, "/org/freedesktop/portal/desktop", "org.freedesktop.portal.Inhibit",
                                      "Inhibit", {QString(), loggingOut, QVariantMap{{"reason", reason}}})
                                .value<QDBusObjectPath>()
                                .path();
    const auto close = [=](void *) {
        bus.send(DBus::methodCall(portal, request, "org.freedesktop.portal.Request", "Close", {}));
    };
    return request.isEmpty() ? nullptr : std::shared_ptr<void>(nullptr, close);
}

} // namespace

KeepAwake::KeepAwake(const QString &reason, Against against)
    : lock(DBus::ask(QDBusConnection::systemBus(), "org.freedesktop.login1", "/org/freedesktop/login1",
                     "org.freedesktop.login1.Manager", "Inhibit",
                     {against == ending ? "sleep:idle:shutdown:handle-lid-switch" : "sleep:idle", "Velmora Desk",
                      reason, "block"})) {
    if (!lock.isValid())
        logLine("⚠️ The computer can't be kept awake (", reason, ")");
    if (against == ending)
        login = stayLoggedIn(reason);
}
