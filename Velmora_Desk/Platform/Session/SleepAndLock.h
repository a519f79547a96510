#pragma once

#include <QObject>

// Whether the computer sleeps, and whether its screen is locked. `SessionWatcher` keeps it up to date. On the main
// thread.
class SleepAndLock : public QObject {
    Q_OBJECT

public:
    bool isSleepingOrLocked() const { return isAsleep || isLocked; }

public Q_SLOTS:
    void setAsleep(bool asleep) { change(isAsleep, asleep); }
    void setLocked(bool locked) { change(isLocked, locked); }

Q_SIGNALS:
    void changed(bool isSleepingOrLocked);

private:
    void change(bool &part, bool value) {
        const bool before = isSleepingOrLocked();
        part = value;
        if (isSleepingOrLocked() != before)
            Q_EMIT changed(!before);
    }

    bool isAsleep = false;
    bool isLocked = false;
};
