#pragma once

#include "Base/Clock.h"
#include "Base/SerialQueue.h"
#include "Persistence/ScreenTimeDBManager.h"
#include "Platform/Input/IdleTime.h"

// Counts the seconds that the person spends at the computer. Whole minutes are stored; the rest of one is lost at quit.
class ScreenTimeTracker {
public:
    ScreenTimeTracker(Clock &clock, const IdleTime &idleTime, ScreenTimeDBManager &table);

    void start();

private:
    void tick();
    void saveActiveTime();

    Clock &clock;
    const IdleTime &idleTime;
    ScreenTimeDBManager &table;
    qint64 unsavedSeconds = 0;

    SerialQueue queue{"ScreenTime"};
    Timer timer;
};
