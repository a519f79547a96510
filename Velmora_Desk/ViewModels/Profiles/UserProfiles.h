#pragma once

#include "ViewModels/Profiles/DeviceReset.h"

// The profiles: which there are, and which of them is the current one. Main thread only.
class UserProfiles {
public:
    enum class Deletion { failed, done, wasLast };

    UserProfiles(const ScreenServices &services, DeviceReset &reset) : services(services), reset(reset) {}

    // Reads the profiles, notes the current one and tells the device. When reading fails, the device is told nothing.
    Rows<UserModel> reloadUsersAndSync();

    // Home follows after a moment, wherever the person is by then.
    bool makeCurrentProfile(qint64 id);

    // Renames the profile here and on the device.
    bool renameProfile(qint64 id, const QString &name);

    // With the last one, the device and this program are reset.
    Deletion deleteProfile(qint64 id);

private:
    const ScreenServices &services;
    DeviceReset &reset;
    Timer returnHome;
};
