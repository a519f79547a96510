#pragma once

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>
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

// What another program has sent, if it is of this type, else an empty value. Qt looks at no type when it reads lists
// and maps: a wrong one would keep it busy for ever, or end the program.
template <class Value>
Value valueOf(const QVariant &sent) {
    static const QMetaType type = qDBusRegisterMetaType<Value>();
    const auto argument = sent.value<QDBusArgument>();
    return argument.currentSignature() == QDBusMetaType::typeToSignature(type) ? qdbus_cast<Value>(argument) : Value();
}

} // namespace DBus
