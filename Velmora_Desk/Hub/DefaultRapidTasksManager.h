#pragma once

#include "Hub/SettingsPush.h"

// Gives each user the ready-made rapid tasks, once: those that he deletes, here or on the device, stay deleted. Main
// thread only.
class DefaultRapidTasksManager {
public:
    DefaultRapidTasksManager(Tables &tables, const AppConstants &constants, const DeviceSync &sync,
                             SettingsPush &settingsPush)
        : tables(tables), constants(constants), sync(sync), settingsPush(settingsPush) {}

    // For the current user; call it before his tasks are shown. Does nothing while the device's own are arriving, nor
    // for somebody who has or had tasks.
    void createDefaultTasks();

private:
    Tables &tables;
    const AppConstants &constants;
    const DeviceSync &sync;
    SettingsPush &settingsPush;
};
