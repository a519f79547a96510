#include "Platform/SessionWatcher.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>

namespace {

const QString service = "org.freedesktop.login1", managerPath = "/org/freedesktop/login1",
              sessionPath = "/org/freedesktop/login1/session/_31";

// The login manager, as far as the program asks it.
class LoginManager : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.login1.Manager")

public Q_SLOTS:
    QDBusObjectPath GetSession(const QString &name) { return QDBusObjectPath(name == "auto" ? sessionPath : "/none"); }

Q_SIGNALS:
    void PrepareForSleep(bool begins);
};

class Session : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.login1.Session")
    Q_PROPERTY(bool LockedHint MEMBER isLocked)

public:
    bool isLocked = true;
};

} // namespace

TEST(SessionWatcher, FollowsSleepAndTheLockOfThisSession) {
    QDBusConnection bus = QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SYSTEM_BUS_ADDRESS"), "login");
    LoginManager manager;
    Session session;
    ASSERT_TRUE(bus.registerObject(managerPath, &manager, QDBusConnection::ExportAllContents));
    ASSERT_TRUE(bus.registerObject(sessionPath, &session, QDBusConnection::ExportAllProperties));
    ASSERT_TRUE(bus.registerService(service));

    SleepAndLock state;
    const SessionWatcher watcher(state);
    EXPECT_TRUE(waitUntil([&] { return state.isSleepingOrLocked(); })) << "locked from the beginning";

    auto change = QDBusMessage::createSignal(sessionPath, "org.freedesktop.DBus.Properties", "PropertiesChanged");
    change << "org.freedesktop.login1.Session" << QVariantMap{{"LockedHint", false}} << QStringList();
    bus.send(change);
    EXPECT_TRUE(waitUntil([&] { return !state.isSleepingOrLocked(); }));

    Q_EMIT manager.PrepareForSleep(true);
    EXPECT_TRUE(waitUntil([&] { return state.isSleepingOrLocked(); }));
    Q_EMIT manager.PrepareForSleep(false);
    EXPECT_TRUE(waitUntil([&] { return !state.isSleepingOrLocked(); }));
}

#include "SessionWatcherTest.moc"
