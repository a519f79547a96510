#include "Platform/Session/KeepAwake.h"

#include "Base/Log.h"
#include "Platform/DBus.h"

KeepAwake::KeepAwake(const QString &reason)
    : lock(DBus::ask(QDBusConnection::systemBus(), "org.freedesktop.login1", "/org/freedesktop/login1",
                     "org.freedesktop.login1.Manager", "Inhibit", {"sleep:idle", "Velmora Desk", reason, "block"})) {
    if (!lock.isValid())
        logLine("⚠️ The computer can't be kept awake (", reason, ")");
}
