#pragma once

#include "Base/Clock.h"
#include "Hub/DataCentralManager.h"
#include "State/AppConstants.h"
#include "State/NavigationManager.h"

// Hears from the device that it sleeps, and brings up the sleep-mode screen once that has lasted.
class SleepReport {
public:
    SleepReport(DataCentralManager &hub, AppConstants &constants, NavigationManager &navigation, Clock &clock,
                Queue &main);

private:
    void take(bool sleeps);
    void confirm();

    AppConstants &constants;
    NavigationManager &navigation;
    Clock &clock;
    Queue &main;
    Timer confirmation;
};
