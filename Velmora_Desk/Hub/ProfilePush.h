#pragma once

#include "Hub/ApplicationAvailability.h"
#include "Hub/SettingsPush.h"

// Makes a profile on this computer and gives the device all that belongs to it.
class ProfilePush {
public:
    // Works on `worker`, so that the screens go on.
    ProfilePush(const DeviceSync::Needs &needs, DeviceSync &sync, SettingsPush &settings)
        : needs(needs), sync(sync), settings(settings) {}

    // The new profile becomes the default one and the current user. `done`, on the main thread, hears whether it has
    // been made; false also while another one is being made. Call it on the main thread.
    void syncDummyData(const QString &name, std::function<void(bool)> done);

private:
    std::optional<UserModel> makeProfile(const QString &name, const ApplicationsHere &here);
    bool storeFirstSettings(qint64 userId, const ApplicationsHere &here);
    bool storeApplications(qint64 userId, const ApplicationsHere &here);

    const DeviceSync::Needs needs;
    DeviceSync &sync;
    SettingsPush &settings;
    bool isRunning = false; // on the main thread
};
