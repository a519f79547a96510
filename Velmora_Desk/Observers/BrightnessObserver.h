#pragma once

#include "Hub/DataCentralManager.h"
#include "Persistence/BrightnessDBManager.h"
#include "Platform/Windows/MainDisplay.h"
#include "State/AppConstants.h"

// Keeps the device informed of the brightness of the main display, and answers its "Brightness_check".
class BrightnessObserver {
public:
    BrightnessObserver(DataCentralManager &hub, Queue &main, const AppConstants &constants, MainDisplay &display,
                       BrightnessDBManager &table);

private:
    void reportChange();
    void handleBrightnessCheck();
    // Never 0: a display that can't be read, or is at its darkest, counts as 1.
    qint64 percent() const;
    void send(qint64 userId, qint64 percent);

    DataCentralManager &hub;
    const AppConstants &constants;
    MainDisplay &display;
    BrightnessDBManager &table;
    qint64 lastPercent = -1;
    Subscription changes;
};
