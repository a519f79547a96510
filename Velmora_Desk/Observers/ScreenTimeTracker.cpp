#include "Observers/ScreenTimeTracker.h"

#include "Base/Log.h"

ScreenTimeTracker::ScreenTimeTracker(Clock &clock, const IdleTime &idleTime, ScreenTimeDBManager &table)
    : clock(clock), idleTime(idleTime), table(table) {}

void ScreenTimeTracker::start() {
    if (timer.isActive())
        return;
    timer = clock.every(1s, queue, [this] { tick(); });
    logLine("[ScreenTime] Tracker started");
}

void ScreenTimeTracker::tick() {
    if (idleTime.get() <= 5min)
        ++unsavedSeconds;
    if (unsavedSeconds >= 60)
        saveActiveTime();
}

// Adds the unsaved time to the present hour. If it can't be stored, the next call tries again.
void ScreenTimeTracker::saveActiveTime() {
    const QDateTime now = clock.now();
    const QString date = now.toString("yyyy-MM-dd");
    const int hour = now.time().hour();
    if (!table.addActiveSeconds(date, hour, unsavedSeconds))
        return;
    logLine("[ScreenTime] Saved ", unsavedSeconds, "s for ", date, " hour ", hour);
    unsavedSeconds = 0;
}
