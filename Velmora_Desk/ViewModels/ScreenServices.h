#pragma once

#include "Hub/SettingsPush.h"
#include "Link/UsbCentralManager.h"
#include "Link/USBMonitor.h"
#include "State/AppConstants.h"
#include "State/ApplicationLists.h"
#include "State/NavigationManager.h"
#include "State/Preferences.h"
#include "ViewModels/SideMenuViewModel.h"

// What nearly every screen works with. All of it outlives them. What only some need, they take as further arguments.
struct ScreenServices {
    Queue &main;
    Clock &clock;
    Queue &worker; // for what would hold up the main thread
    NavigationManager &navigation;
    SideMenuViewModel &sideMenu;
    AppConstants &constants;
    ApplicationLists &applications;
    Preferences &preferences;
    Tables &tables;
    UsbBus &usb;
    USBMonitor &usbMonitor;
    UsbCentralManager &link;
    DataCentralManager &hub;
    DeviceSync &sync;
    SettingsPush &settingsPush; // hears of what has been changed and stored

    // Makes a profile of that name and gives the device all that belongs to it. `done` is called on the main thread.
    std::function<void(const QString &name, std::function<void(bool isStored)> done)> syncDummyData;
};
