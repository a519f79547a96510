#pragma once

#include "Base/Clock.h"
#include "Hub/DataCentralManager.h"
#include "Platform/Windows/RunningApplications.h"

// Tells the device whether the calculator is "open", in use in front of the person, or "closed": in the background,
// minimized or gone. Main thread only.
class CalcStateListener {
public:
    CalcStateListener(DataCentralManager &hub, Clock &clock, Queue &main, RunningApplications &running);

    // The device learns the state from the first change on.
    void start();
    void stop();

private:
    struct Calculator {
        bool isRunning = false;
        bool hasFocus = false;
        bool isMinimized = false;
    };

    Calculator look() const;
    void compare();
    void tell(const char *event, const char *state);

    DataCentralManager &hub;
    Clock &clock;
    Queue &main;
    RunningApplications &running;
    Calculator last;
    QString lastSent;
    Timer launch;
    Subscription changes;
};
