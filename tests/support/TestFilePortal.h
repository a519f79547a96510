#pragma once

#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QUrl>

// The desktop's file dialog on the session bus, in which the person chooses these files. The first is also what a
// screenshot is stored in.
class TestFilePortal : public QDBusVirtualObject {
public:
    explicit TestFilePortal(const QStringList &files) {
        for (const QString &file : files)
            uris += QUrl::fromLocalFile(file).toString(QUrl::FullyEncoded);
        bus.registerVirtualObject("/org/freedesktop/portal/desktop", this);
        bus.registerService("org.freedesktop.portal.Desktop");
    }
    bool choosesAtOnce = true; // or never
    int questions = 0;

    ~TestFilePortal() override { QDBusConnection::disconnectFromBus(bus.name()); }

    QString introspect(const QString &) const override { return {}; }

    bool handleMessage(const QDBusMessage &call, const QDBusConnection &) override {
        if (call.member() != "OpenFile" && call.member() != "Screenshot")
            return false;
        ++questions;
        const QString token = qdbus_cast<QVariantMap>(call.arguments().constLast())["handle_token"].toString();
        const QString request = call.path() + "/request/" + call.service().mid(1).replace(u'.', u'_') + u'/' + token;
        bus.send(call.createReply(QVariant::fromValue(QDBusObjectPath(request))));
        return !choosesAtOnce ||
               bus.send(QDBusMessage::createSignal(request, "org.freedesktop.portal.Request", "Response")
                        << 0u << QVariantMap{{"uris", uris}, {"uri", uris.value(0)}});
    }

private:
    QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "portal");
    QStringList uris;
};
