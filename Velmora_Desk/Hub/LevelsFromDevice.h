#pragma once

#include "Hub/DeviceSync.h"
#include "Platform/Sound/SoundOutput.h"
#include "Platform/Windows/MainDisplay.h"

#include <QProperty>

// Takes the levels that the device sends. Those of this computer are stored and set; the device then hears of the
// change as of any other.
class LevelsFromDevice {
public:
    LevelsFromDevice(const DeviceSync::Needs &needs, DeviceSync &sync, MainDisplay &display, SoundOutput &output);

    // Of the device, 0 to 1. Main thread only.
    QProperty<float> batteryLevel{0};

private:
    // Each says whether the levels could be stored.
    bool takeBrightness(const Message &message);
    bool takeVolume(const Message &message);

    const DeviceSync::Needs needs;
    MainDisplay &display;
    SoundOutput &output;
};
