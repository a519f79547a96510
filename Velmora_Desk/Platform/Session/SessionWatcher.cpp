#include "Platform/Session/SessionWatcher.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>

namespace {

constexpr auto service = "org.freedesktop.login1";
constexpr auto manager = "org.freedesktop.login1.Manager";
constexpr auto session = "org.freedesktop.login1.Session";
constexpr auto properties = "org.freedesktop.DBus.Properties";
constexpr auto managerPath = "/org/freedesktop/login1";

// Calls `use` with the answer, if there is one.
template <class Answer, class Use>
void ask(QObject *owner, const QDBusMessage &question, Use use) {
    const auto watcher = new QDBusPendingCallWatcher(QDBusConnection::systemBus().asyncCall(question), owner);
    QObject::connect(watcher, &QDBusPendingCallWatcher::finished, owner, [watcher, use] {
        if (const QDBusPendingReply<Answer> reply = *watcher; !reply.isError())
            use(reply.value());
        watcher->deleteLater();
    });
}

} // namespace

SessionWatcher::SessionWatcher(SleepAndLock &state) : state(state) {
    QDBusConnection::systemBus().connect(service, managerPath, manager, "PrepareForSleep", &state,
                                         SLOT(setAsleep(bool)));
    const auto question = QDBusMessage::createMethodCall(service, managerPath, manager, "GetSession") << "auto";
    ask<QDBusObjectPath>(this, question, [this](const QDBusObjectPath &session) { follow(session.path()); });
}

void SessionWatcher::follow(const QString &path) {
    QDBusConnection::systemBus().connect(service, path, properties, "PropertiesChanged", this,
                                         SLOT(propertiesChanged(QString, QVariantMap)));
    const auto question = QDBusMessage::createMethodCall(service, path, properties, "Get") << session << "LockedHint";
    ask<QVariant>(this, question, [this](const QVariant &locked) { state.setLocked(locked.toBool()); });
}

void SessionWatcher::propertiesChanged(const QString &, const QVariantMap &properties) {
    if (properties.contains("LockedHint"))
        state.setLocked(properties["LockedHint"].toBool());
}
