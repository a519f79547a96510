#pragma once

#include <QDBusConnection>
#include <QVariant>

// For this folder only.
namespace DBus {

constexpr auto properties = "org.freedesktop.DBus.Properties";

// Asks an object of another program and waits for the answer, for at most a second: never on the main thread. Without
// an answer the result is invalid.
QVariant ask(const QDBusConnection &bus, const QString &service, const QString &path, const QString &interface,
             const QString &method, const QVariantList &arguments = {});

} // namespace DBus
