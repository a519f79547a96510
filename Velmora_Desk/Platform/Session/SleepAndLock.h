#pragma once

#include <QObject>

#include <atomic>

// Whether the computer sleeps, and whether its screen is locked. `SessionWatcher` keeps it up to date. On the main
// thread.
class SleepAndLock : public QObject {
    Q_OBJECT

public:
    bool isSleepingOrLocked() const { return asleep || locked; }
    bool isLocked() const { return locked; } // usable from any thread

public Q_SLOTS:
    void setAsleep(bool isAsleep) { change(asleep, isAsleep); }
    void setLocked(bool isLocked) { change(locked, isLocked); }

Q_SIGNALS:
    void changed(bool isSleepingOrLocked);

private:
    void change(std::atomic<bool> &part, bool value) {
        const bool before = isSleepingOrLocked();
        part = value;
        if (isSleepingOrLocked() != before)
            Q_EMIT changed(!before);
    }

    std::atomic<bool> asleep = false, locked = false;
};
