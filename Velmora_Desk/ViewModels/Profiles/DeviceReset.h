#pragma once

#include "ViewModels/ScreenServices.h"

// Makes the device and this program as new: tells the device to erase itself, ends the connection, and empties the
// tables and the preferences. Once begun it runs to its end, whatever is on the screen. Main thread only.
class DeviceReset {
public:
    explicit DeviceReset(const ScreenServices &services) : services(services) {}

    void factoryReset();
    // Gives the device a moment before the connection ends, and asks for the name of a new profile once it is back.
    void resetAfterLastProfile();

private:
    struct Plan {
        const char *sendingLine;
        Clock::Duration pauseAfterMessage;
        Queue::Job done;
    };

    void start(Plan newPlan);
    void sendDeviceResetData();
    void awaitDeparture(Clock::Duration deadline);
    void closeLink();
    void resetLocalData();
    void openProfileSetup();

    const ScreenServices &services;
    std::optional<Plan> plan; // of the reset that is under way
    Timer nextStep, profileSetup;
};
