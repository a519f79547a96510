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
        bus.registerVirtualObject("/org/freedesktop/portal/desktop", this, QDBusConnection::SubPath);
        bus.registerService("org.freedesktop.portal.Desktop");
    }
    bool choosesAtOnce = true; // or never
    int questions = 0;

    ~TestFilePortal() override { QDBusConnection::disconnectFromBus(bus.name()); }

    // Has each question as an object, two levels below "request".
    QString introspect(const QString &path) const override {
        const QString next = open.startsWith(path + '/') ? open.sliced(path.size() + 1).section('/', 0, 0) : QString();
        return next.isEmpty() ? QString() : QString("<node name=\"%1\"/>").arg(next);
    }

    bool handleMessage(const QDBusMessage &call, const QDBusConnection &) override {
        if (call.member() != "OpenFile" && call.member() != "Screenshot")
            return false;
        ++questions;
        const QString token = qdbus_cast<QVariantMap>(call.arguments().constLast())["handle_token"].toString();
        const QString request = call.path() + "/request/" + call.service().mid(1).replace(u'.', u'_') + u'/' + token;
        bus.send(call.createReply(QVariant::fromValue(QDBusObjectPath(request))));
        open = choosesAtOnce ? QString() : request;
        return !choosesAtOnce ||
               bus.send(QDBusMessage::createSignal(request, "org.freedesktop.portal.Request", "Response")
                        << 0u << QVariantMap{{"uris", uris}, {"uri", uris.value(0)}});
    }

private:
    QDBusConnection bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "portal");
    QStringList uris;
    QString open; // the question that waits for its answer
};
