#pragma once

#include "Platform/Session/SleepAndLock.h"
#include "Platform/X11Connection.h"

#include <QDBusMessage>
#include <QDBusServiceWatcher>
#include <QSet>
#include <QVariantMap>

// Hears from the login manager when the computer falls asleep or wakes, and when this session's screen is locked. Many
// desktops don't tell it of a lock: there the screen saver itself is heard.
class SessionWatcher : public QObject {
    Q_OBJECT

public:
    explicit SessionWatcher(SleepAndLock &state);

private:
    void follow(const QString &session);
    Q_SLOT void propertiesChanged(const QString &interface, const QVariantMap &properties);
    void followScreenSavers();
    Q_SLOT void screenSaverChanged(const QDBusMessage &change);
    void followXScreenSaver();
    bool hasWindow(const QByteArray &property, const QByteArray &value = {}) const;
    void setLocked(const QString &witness, bool isLocked);

    SleepAndLock &state;
    QSet<QString> witnesses; // of the locked screen
    QDBusServiceWatcher screenSavers;
    X11Events events;
};
