#include "Platform/Programs/LinuxDesktop.h"

#include "Platform/DBus.h"

#include <QDBusReply>
#include <QDBusVariant>

namespace {

constexpr auto login = "org.freedesktop.login1";
constexpr auto loginManager = "org.freedesktop.login1.Manager";
constexpr auto loginPath = "/org/freedesktop/login1";
constexpr auto loginSession = "org.freedesktop.login1.Session";
constexpr auto loginSessionPath = "/org/freedesktop/login1/session/auto";

// How long the screen may take to be locked.
constexpr auto lockTime = 3s;

// Calls a service of the whole computer. The answer may be an error.
QDBusMessage call(const char *service, const char *path, const char *interface, const char *method,
                  const QVariantList &arguments = {}) {
    return DBus::call(QDBusConnection::systemBus(), DBus::methodCall(service, path, interface, method, arguments));
}

} // namespace

std::unique_ptr<DesktopActions> DesktopActions::create(MediaPlayers &players, const SleepAndLock &screen, Clock &clock,
                                                       Queue &main) {
    return std::make_unique<LinuxDesktop>(players, screen, clock, main);
}

// The session asks its locker, and says later whether that has locked the screen.
QString LinuxDesktop::lockScreen() {
    const QDBusMessage answer = call(login, loginSessionPath, loginSession, "Lock");
    if (answer.type() == QDBusMessage::ErrorMessage)
        return answer.errorMessage();
    for (const Clock::Duration start = clock.elapsed(); clock.elapsed() - start < lockTime; clock.sleep(100ms)) {
        if (screen.isLocked())
            return {};
    }
    return "no program has locked the screen";
}

QString LinuxDesktop::sleep() { return call(login, loginPath, loginManager, "Suspend", {true}).errorMessage(); }

// By the desktop's own session if there is one: it lets the person save what is open.
QString LinuxDesktop::shutDown() {
    const struct {
        const char *service, *path, *interface, *method;
        QVariantList arguments;
    } sessions[] = {
        {"org.gnome.SessionManager", "/org/gnome/SessionManager", "org.gnome.SessionManager", "Shutdown", {}},
        {"org.kde.Shutdown", "/Shutdown", "org.kde.Shutdown", "logoutAndShutdown", {}},
        {"org.xfce.SessionManager", "/org/xfce/SessionManager", "org.xfce.Session.Manager", "Shutdown", {true}},
    };
    const auto bus = QDBusConnection::sessionBus();
    for (const auto &[service, path, interface, method, arguments] : sessions) {
        if (QDBusReply<bool>(DBus::callBus(bus, "NameHasOwner", {service})).value()) {
            // It is answered when the person has decided.
            bus.send(DBus::methodCall(service, path, interface, method, arguments));
            return {};
        }
    }
    return call(login, loginPath, loginManager, "PowerOff", {true}).errorMessage();
}

QString LinuxDesktop::setWiFi(bool on) {
    constexpr auto network = "org.freedesktop.NetworkManager";
    return call(network, "/org/freedesktop/NetworkManager", DBus::properties, "Set",
                {network, "WirelessEnabled", QVariant::fromValue(QDBusVariant(on))})
        .errorMessage();
}

QString LinuxDesktop::sendMediaCommand(MediaCommand command) {
    return players.send(command) ? QString() : "no media player is running";
}
