#include "Platform/Session/KeepAwake.h"

#include "Base/Log.h"
#include "Platform/DBus.h"
#include "Platform/Portal.h"

namespace {

constexpr uint loggingOut = 1;

// Asks the desktop not to log the person out, until the result is gone. It waits for no answer: a desktop that was slow
// to give one would never be told of the end.
std::shared_ptr<void> stayLoggedIn(const QString &reason) {
    const QString token = Portal::newToken();
    const auto tell = [](const QString &path, const QString &interface, const char *method,
                         const QVariantList &arguments) {
        QDBusConnection::sessionBus().send(DBus::methodCall(Portal::service, path, interface, method, arguments));
    };
    tell(Portal::path, "org.freedesktop.portal.Inhibit", "Inhibit",
         {QString(), loggingOut, QVariantMap{{"reason", reason}, {"handle_token", token}}});
    return {nullptr,
            [=](void *) { tell(Portal::objectPath("request", token), "org.freedesktop.portal.Request", "Close", {}); }};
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
