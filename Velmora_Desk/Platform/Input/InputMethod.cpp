#include "Platform/Input/InputMethod.h"

#include "Base/Files.h"
#include "Platform/DBus.h"

#include <QCoreApplication>
#include <QDBusVariant>
#include <QDir>

namespace {

constexpr auto shell = "org.gnome.Shell", ibus = "org.freedesktop.IBus";
constexpr auto longestWait = 1s;
// Where GNOME draws without a graphics card, it may never sleep.
constexpr auto longestDrawing = 300ms;

// The number of a service's process; empty where there is none. This program itself is awake, and has no key.
QString processOf(const QString &service) {
    const qint64 process = DBus::callBus(QDBusConnection::sessionBus(), "GetConnectionUnixProcessID", {service})
                               .arguments()
                               .value(0)
                               .toLongLong(); // 0 if that has failed
    return process && process != QCoreApplication::applicationPid() ? QString::number(process) : QString();
}

// How often each of their threads has run, among other things; none while one of them is awake.
std::optional<QByteArray> sleepOf(const QStringList &processes) {
    QByteArray sleep;
    for (const QString &process : processes) {
        const QDir threads("/proc/" + process + "/task");
        for (const QString &thread : threads.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
            const QByteArray status = contentOf(threads.filePath(thread + "/status"));
            if (!status.contains("\nState:\tS"))
                return std::nullopt;
            sleep += status;
        }
    }
    return sleep;
}

} // namespace

bool mustAwaitInputMethod() {
    const QVariant version = DBus::ask(QDBusConnection::sessionBus(), shell, "/org/gnome/Shell", DBus::properties,
                                       "Get", {shell, "ShellVersion"});
    const int number = version.value<QDBusVariant>().variant().toString().section('.', 0, 0).toInt();
    return number > 0 && number < 45;
}

// Nobody tells where a key is, but it can only be where somebody is awake.
void awaitInputMethod(Clock &clock) {
    const QString daemon = processOf(ibus);
    if (daemon.isEmpty())
        return;
    QStringList relays = {daemon};
    for (const QByteArray &engine : contentOf("/proc/" + daemon + "/task/" + daemon + "/children").split(' '))
        relays += engine;
    for (const char *service :
         {"org.freedesktop.DBus", "org.freedesktop.portal.Desktop", "org.freedesktop.impl.portal.desktop.gnome"})
        relays += processOf(service);
    const QStringList all = relays + QStringList(processOf(shell));

    const auto areAsleep = [](const QStringList &processes) {
        const auto sleep = sleepOf(processes);
        return sleep && sleep == sleepOf(processes);
    };
    const Clock::Duration start = clock.elapsed();
    const auto waited = [&] { return clock.elapsed() - start; };
    while (!areAsleep(waited() < longestDrawing ? all : relays) && waited() < longestWait)
        clock.pause(1ms, {});
}
