#pragma once

#include <QDBusConnection>
#include <QDBusMessage>
#include <QVariant>

// For this folder only.
namespace DBus {

constexpr auto properties = "org.freedesktop.DBus.Properties";

QDBusMessage methodCall(const QString &service, const QString &path, const QString &interface, const QString &method,
                        const QVariantList &arguments);

// In place of `QDBusConnection::call`, which keeps the last error in the connection without a lock: two threads that
// call on the same one can corrupt the heap. `patience` is in milliseconds; -1 is the bus's own.
QDBusMessage call(const QDBusConnection &bus, const QDBusMessage &question, int patience = -1);

// A question for the bus itself.
QDBusMessage callBus(const QDBusConnection &bus, const QString &method, const QVariantList &arguments = {});

// Asks an object of another program and waits for the answer, for at most a second: never on the main thread. Without
// an answer the result is invalid.
QVariant ask(const QDBusConnection &bus, const QString &service, const QString &path, const QString &interface,
             const QString &method, const QVariantList &arguments = {});

} // namespace DBus
