/*
 * Asks the desktop portal over the session bus and hands the answer to a callback. `ask` puts a
 * `Request` below the owner, which listens at its path before the call goes out; the Response
 * signal or a failed call then ends it. `takeBack` finds the same children and closes what they
 * wait for. `openDialogs` keeps no such objects: it reads the portal's tree, and so sees other
 * programs' requests too.
 */
#include "Platform/Portal.h"

#include "Platform/DBus.h"

#include <QDBusPendingCallWatcher>
#include <QGuiApplication>
#include <QRegularExpression>
#include <QUuid>
#include <QWindow>

namespace {

constexpr auto requestInterface = "org.freedesktop.portal.Request";

// Deletes itself behind its answer.
class Request : public QObject {
    Q_OBJECT

public:
    Request(QObject *owner, const QString &path, Portal::Then then)
        : QObject(owner), path(path), then(std::move(then)) {}

    const QString path;

    // `then` is emptied before the call, so a second answer ahead of the deferred deletion does
    // nothing. The callback may even delete the owner, since it runs from a local copy and nothing
    // here is touched afterwards.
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
    // The portal names the request after the caller and its token, so that no answer can come before anybody listens.
    const QString token = newToken();
    // As a child it goes with `owner`, and `then` is never called after that.
    const auto request = new Request(owner, objectPath("request", token), std::move(then));
    bus.connect(service, request->path, requestInterface, "Response", request, SLOT(respond(uint, QVariantMap)));
    QVariantMap all = options;
    all.insert("handle_token", token);
    const QDBusMessage call = DBus::methodCall(service, path, interface, method, arguments + QVariantList{all});
    // A good reply is ignored, for the person's answer comes by signal. After an error no signal
    // would come.
    QObject::connect(new QDBusPendingCallWatcher(bus.asyncCall(call), request), &QDBusPendingCallWatcher::finished,
                     request, [request](QDBusPendingCallWatcher *reply) {
                         if (reply->isError())
                             request->respond(uint(Answer::Unavailable), {});
                     });
}

void Portal::takeBack(QObject *owner) {
    // Requests of objects further below the owner stay open.
    for (Request *request : owner->findChildren<Request *>(Qt::FindDirectChildrenOnly)) {
        QDBusConnection::sessionBus().send(DBus::methodCall(service, request->path, requestInterface, "Close", {}));
        request->deleteLater();
    }
}

// Each is an object there, below one for its program.
QSet<QString> Portal::openDialogs() {
    const auto below = [](const QString &path) {
        // A task asks at each of its keys: one that hangs holds it up only once.
        constexpr int usualPatience = 1000, patienceWithSilent = 50;
        // Shared by all calls: after one without a reply the next gets 50 instead of 1000, and any
        // other outcome, even another error, brings back 1000.
        static std::atomic<int> patience = usualPatience;
        QDBusMessage question =
            DBus::methodCall(service, path, "org.freedesktop.DBus.Introspectable", "Introspect", {});
        // Merely looking must not start a portal that isn't running.
        question.setAutoStartService(false);
        const QDBusMessage reply = DBus::call(QDBusConnection::sessionBus(), question, patience);
        patience = QDBusError(reply).type() == QDBusError::NoReply ? patienceWithSilent : usualPatience;
        const QString answer = reply.arguments().value(0).toString();
        static const QRegularExpression node("<node name=\"([^\"]+)\"");
        QStringList paths;
        for (const QRegularExpressionMatch &match : node.globalMatch(answer))
            paths += path + '/' + match.captured(1);
        return paths;
    };
    QSet<QString> dialogs;
    // Two levels down, as in "/request/1_42/token": first the callers, then their requests.
    for (const QString &program : below(path + QString("/request"))) {
        for (const QString &request : below(program)) {
            if (!request.endsWith("/t")) // without a name of its own: nobody waits for an answer
                dialogs += request;
        }
    }
    return dialogs;
}

QString Portal::frontWindow() {
    // Window 31 gives "x11:1f"; without a focused window, or on another platform than X11, the
    // text is empty.
    const QWindow *window = QGuiApplication::focusWindow();
    return window && QGuiApplication::platformName() == "xcb" ? QString("x11:%1").arg(window->winId(), 0, 16)
                                                              : QString();
}

QString Portal::objectPath(const QString &kind, const QString &token) {
    // The portal's own spelling of the caller: ":1.42" becomes "1_42".
    const QString caller = QDBusConnection::sessionBus().baseService().mid(1).replace(u'.', u'_');
    return QStringList{path, kind, caller, token}.join('/');
}

// 32 hexadecimal digits, since an object path allows no hyphens or braces.
QString Portal::newToken() { return QUuid::createUuid().toString(QUuid::Id128); }

#include "Portal.moc"
