#pragma once

#include "Platform/Session/SleepAndLock.h"

#include <QVariantMap>

// Hears from the login manager when the computer falls asleep or wakes, and when this session's screen is locked.
class SessionWatcher : public QObject {
    Q_OBJECT

public:
    explicit SessionWatcher(SleepAndLock &state);

private:
    void follow(const QString &session);
    Q_SLOT void propertiesChanged(const QString &interface, const QVariantMap &properties);

    SleepAndLock &state;
};
