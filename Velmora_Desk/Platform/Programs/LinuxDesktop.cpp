#include "Platform/Programs/LinuxDesktop.h"

#include "Base/Log.h"
#include "Platform/DBus.h"

#include <QDBusReply>
#include <QDBusVariant>
#include <QProcess>

#include <xcb/xtest.h>

#include <algorithm>

namespace {

constexpr auto login = "org.freedesktop.login1";
constexpr auto loginManager = "org.freedesktop.login1.Manager";
constexpr auto loginPath = "/org/freedesktop/login1";
constexpr auto loginSession = "org.freedesktop.login1.Session";
constexpr auto loginSessionPath = "/org/freedesktop/login1/session/auto";

constexpr auto gnomeSession = "org.gnome.SessionManager"; // of Cinnamon and MATE, too
constexpr auto xfceSession = "org.xfce.SessionManager";
constexpr auto kdePrompt = "org.kde.LogoutPrompt"; // starts when it is called

constexpr auto confirmationTime = 30s;

// How long the screen may take to be locked: by a program that hears the login manager, and by one that may have to
// start first, on a busy computer. The person must still be there to hear that it isn't.
constexpr auto signalTime = 1s, lockTime = 10s;

// How the menus of desktops lock the screen whose lockers may not hear the login manager, or take it for less.
const struct {
    const char *desktop;
    QStringList command;
} lockCommands[] = {
    {"XFCE", {"xflock4"}},
    {"LXQt", {"lxqt-leave", "--lockscreen"}},
    {"Cinnamon", {"cinnamon-screensaver-command", "--lock"}},
    {"", {"xdg-screensaver", "lock"}}, // any other
};

// Calls a service of the whole computer. The answer may be an error.
QDBusMessage call(const char *service, const char *path, const char *interface, const char *method,
                  const QVariantList &arguments = {}) {
    return DBus::call(QDBusConnection::systemBus(), DBus::methodCall(service, path, interface, method, arguments));
}

// Doesn't wait for its end: some lockers run until the screen is open again.
bool start(const QStringList &command) {
    QProcess process;
    process.setProgram(command.first());
    process.setArguments(command.mid(1));
    process.setStandardOutputFile(QProcess::nullDevice());
    process.setStandardErrorFile(QProcess::nullDevice());
    return process.startDetached();
}

} // namespace

std::unique_ptr<DesktopActions> DesktopActions::create(MediaPlayers &players, const SleepAndLock &screen, Clock &clock,
                                                       Queue &main) {
    return std::make_unique<LinuxDesktop>(players, screen, clock, main);
}

// Nobody's next wish waits until the screen is locked, and a second tap is the same wish.
QString LinuxDesktop::lockScreen() {
    if (!isLocking.exchange(true))
        locker.post([this] {
            lockNow();
            isLocking = false;
        });
    return {};
}

// Whoever hears the login manager locks at once. Only where nobody has, the desktop's own command follows: two lockers
// would ask for the password twice.
void LinuxDesktop::lockNow() {
    const auto isLockedNow = [this] { return isLocked(); };
    const QDBusMessage answer = call(login, loginSessionPath, loginSession, "Lock");
    bool hasLocked = answer.type() == QDBusMessage::ReplyMessage && locker.await(signalTime, isLockedNow);
    if (!hasLocked) {
        const QString desktop = qEnvironmentVariable("XDG_CURRENT_DESKTOP");
        const auto own =
            std::ranges::find_if(lockCommands, [&](const auto &row) { return desktop.contains(row.desktop); });
        hasLocked = start(own->command) && locker.await(lockTime, isLockedNow);
    }
    if (hasLocked)
        return logLine("✅ [Lock] Locked via SACLockScreenImmediate");
    if (!locker.pause(0s)) // the program ends, and nobody knows
        return;
    touchPointer();
    logLine("❌ [Lock] The screen is not locked: no program has done it");
    lockFailures.notify();
}

// As a person does: that ends a saver, which looks like a lock and would hide any message, but never opens a lock.
void LinuxDesktop::touchPointer() {
    for (const int16_t step : {200, -200}) {
        xcb_test_fake_input(x11, XCB_MOTION_NOTIFY, true, XCB_CURRENT_TIME, XCB_NONE, step, step, 0);
        x11.sync();
        locker.pause(200ms); // savers look how far it has come since the last time, and take a little for an accident
    }
}

// These two also show their saver, and say that it is active, where the person has no password.
bool LinuxDesktop::isLocked() const {
    const QString desktop = qEnvironmentVariable("XDG_CURRENT_DESKTOP");
    if (!screen.isLocked())
        return false;
    if (desktop.contains("Cinnamon")) // locks with a second program, for when the first one crashes
        return !x11.windowsWith("WM_CLASS", "cs-backup-locker").isEmpty();
    if (desktop == "GNOME")
        return DBus::ask(QDBusConnection::systemBus(), login, loginSessionPath, DBus::properties, "Get",
                         {loginSession, "LockedHint"})
            .value<QDBusVariant>()
            .variant()
            .toBool();
    return true;
}

QString LinuxDesktop::sleep() { return call(login, loginPath, loginManager, "Suspend", {true}).errorMessage(); }

// The desktop's own session asks the person first.
QString LinuxDesktop::shutDown() {
    const struct {
        const char *session; // runs in this desktop
        const char *service, *path, *interface, *method;
        QVariantList arguments;
    } questions[] = {
        {gnomeSession, gnomeSession, "/org/gnome/SessionManager", gnomeSession, "Shutdown", {}},
        {"org.kde.ksmserver", kdePrompt, "/LogoutPrompt", kdePrompt, "promptShutDown", {}},
        {xfceSession, xfceSession, "/org/xfce/SessionManager", "org.xfce.Session.Manager", "Logout", {true, true}},
    };
    const auto bus = QDBusConnection::sessionBus();
    const auto runs = [&](const char *session) {
        return QDBusReply<bool>(DBus::callBus(bus, "NameHasOwner", {session})).value();
    };
    for (const auto &[session, service, path, interface, method, arguments] : questions) {
        if (runs(session)) {
            // It is answered when the person has decided.
            bus.send(DBus::methodCall(service, path, interface, method, arguments));
            return {};
        }
    }
    if (runs("org.lxqt.session") && start({"lxqt-leave", "--shutdown"}))
        return {};
    return shutDownUnasked();
}

// Where no desktop asks, the person has to say it twice. A double click is one deed.
QString LinuxDesktop::shutDownUnasked() {
    const Clock::Duration now = clock.elapsed(), since = now - wantedShutDown.load();
    if (since > 1s && since < confirmationTime)
        return call(login, loginPath, loginManager, "PowerOff", {true}).errorMessage();
    if (since >= confirmationTime) {
        wantedShutDown = now;
        shutDownDoubts.notify();
    }
    return "the person has to confirm it";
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
