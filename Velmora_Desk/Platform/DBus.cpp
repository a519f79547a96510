#include "Platform/DBus.h"

#include <QDBusMessage>

QVariant DBus::ask(const QDBusConnection &bus, const QString &service, const QString &path, const QString &interface,
                   const QString &method, const QVariantList &arguments) {
    QDBusMessage question = QDBusMessage::createMethodCall(service, path, interface, method);
    question.setArguments(arguments);
    const QDBusMessage answer = bus.call(question, QDBus::Block, 1000);
    return answer.type() == QDBusMessage::ReplyMessage ? answer.arguments().value(0) : QVariant();
}
