#pragma once

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusUnixFileDescriptor>

#include <poll.h>
#include <unistd.h>

// The session of the person at the computer.
class TestSession : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.login1.Session")
    Q_PROPERTY(bool LockedHint MEMBER isLocked)
    Q_PROPERTY(bool Active MEMBER isInFront)

public:
    bool isLocked = false;
    bool isInFront = true;
};

// The login manager on the private system bus, as far as the program asks it.
class TestLoginManager : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.login1.Manager")

public:
    explicit TestLoginManager(bool isLocked = false) {
        session.isLocked = isLocked;
        bus.registerObject("/org/freedesktop/login1", this, QDBusConnection::ExportAllContents);
        bus.registerObject(sessionPath, &session, QDBusConnection::ExportAllProperties);
        bus.registerService("org.freedesktop.login1");
    }
    ~TestLoginManager() override { QDBusConnection::disconnectFromBus(bus.name()); }

    void setLocked(bool isLocked) { change("LockedHint", isLocked); }
    void setInFront(bool isInFront) { change("Active", isInFront); }

    // Somebody has asked for the session, and hears of everything from now on.
    bool isFollowed = false;

    // Against what the latest lock holds.
    QString heldUp;

    // Somebody holds the lock that keeps the computer from sleeping.
    bool isKeptAwake() const {
        pollfd end{.fd = lock.fileDescriptor()};
        return lock.isValid() && poll(&end, 1, 0) == 0;
    }

public Q_SLOTS:
    QDBusUnixFileDescriptor Inhibit(const QString &what, const QString &, const QString &, const QString &mode) {
        int ends[2];
        QDBusUnixFileDescriptor given;
        heldUp = what;
        if (what.contains("sleep") && mode == "block" && pipe(ends) == 0) {
            lock.giveFileDescriptor(ends[0]);
            given.giveFileDescriptor(ends[1]);
        }
        return given;
    }
    QDBusObjectPath GetSession(const QString &name) {
        isFollowed = name == "auto";
        return QDBusObjectPath(isFollowed ? sessionPath : "/none");
    }

Q_SIGNALS:
    void PrepareForSleep(bool begins);

private:
    void change(const char *property, bool value) {
        session.setProperty(property, value);
        auto change = QDBusMessage::createSignal(sessionPath, "org.freedesktop.DBus.Properties", "PropertiesChanged");
        change << "org.freedesktop.login1.Session" << QVariantMap{{property, value}} << QStringList();
        bus.send(change);
    }

    const QString sessionPath = "/org/freedesktop/login1/session/_31";
    QDBusConnection bus = QDBusConnection::connectToBus(qEnvironmentVariable("DBUS_SYSTEM_BUS_ADDRESS"), "login");
    TestSession session;
    QDBusUnixFileDescriptor lock;
};
