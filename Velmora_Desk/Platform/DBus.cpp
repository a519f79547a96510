#include "Platform/DBus.h"

#include <QDBusPendingCall>

QDBusMessage DBus::methodCall(const QString &service, const QString &path, const QString &interface,
                              const QString &method, const QVariantList &arguments) {
    QDBusMessage question = QDBusMessage::createMethodCall(service, path, interface, method);
    question.setArguments(arguments);
    return question;
}

QDBusMessage DBus::call(const QDBusConnection &bus, const QDBusMessage &question, int patience) {
    QDBusPendingCall pending = bus.asyncCall(question, patience);
    pending.waitForFinished();
    return pending.reply();
}

QDBusMessage DBus::callBus(const QDBusConnection &bus, const QString &method, const QVariantList &arguments) {
    constexpr auto name = "org.freedesktop.DBus";
    return call(bus, methodCall(name, "/org/freedesktop/DBus", name, method, arguments));
}

QVariant DBus::ask(const QDBusConnection &bus, const QString &service, const QString &path, const QString &interface,
                   const QString &method, const QVariantList &arguments) {
    const QDBusMessage answer = call(bus, methodCall(service, path, interface, method, arguments), 1000);
    return answer.type() == QDBusMessage::ReplyMessage ? answer.arguments().value(0) : QVariant();
}
