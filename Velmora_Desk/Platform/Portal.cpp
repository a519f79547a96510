#include "Platform/Portal.h"

#include "Platform/DBus.h"

#include <QDBusPendingCallWatcher>
#include <QGuiApplication>
#include <QUuid>
#include <QWindow>

namespace {

// Deletes itself behind its answer.
class Request : public QObject {
    Q_OBJECT

public:
    Request(QObject *owner, Portal::Then then) : QObject(owner), then(std::move(then)) {}

    Q_SLOT void respond(uint response, const QVariantMap &results) {
        deleteLater();
        if (const auto take = std::exchange(then, {}))
            take(Portal::Answer(response), results);
    }

private:
    Portal::Then then;
};

} // namespace

void Portal::ask(QObject *owner, const QString &interface, const QString &method, const QVariantList &arguments,
                 const QVariantMap &options, Then then) {
    QDBusConnection bus = QDBusConnection::sessionBus();
    const auto request = new Request(owner, std::move(then));
    // The portal names the request after the caller and its token, so that no answer can come before anybody listens.
    const QString token = newToken();
    bus.connect(service, objectPath("request", token), "org.freedesktop.portal.Request", "Response", request,
                SLOT(respond(uint, QVariantMap)));
    QVariantMap all = options;
    all.insert("handle_token", token);
    const QDBusMessage call = DBus::methodCall(service, path, interface, method, arguments + QVariantList{all});
    QObject::connect(new QDBusPendingCallWatcher(bus.asyncCall(call), request), &QDBusPendingCallWatcher::finished,
                     request, [request](QDBusPendingCallWatcher *reply) {
                         if (reply->isError())
                             request->respond(uint(Answer::Unavailable), {});
                     });
}

QString Portal::frontWindow() {
    const QWindow *window = QGuiApplication::focusWindow();
    return window && QGuiApplication::platformName() == "xcb" ? QString("x11:%1").arg(window->winId(), 0, 16)
                                                              : QString();
}

QString Portal::objectPath(const QString &kind, const QString &token) {
    const QString caller = QDBusConnection::sessionBus().baseService().mid(1).replace(u'.', u'_');
    return QStringList{path, kind, caller, token}.join('/');
}

QString Portal::newToken() { return QUuid::createUuid().toString(QUuid::Id128); }

#include "Portal.moc"
