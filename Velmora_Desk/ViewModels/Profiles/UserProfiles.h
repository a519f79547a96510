#pragma once

#include "ViewModels/Profiles/DeviceReset.h"

// The profiles: which there are, and which of them is the current one. Main thread only.
class UserProfiles {
public:
    enum class Deletion { failed, done, wasLast };

    UserProfiles(const ScreenServices &services, DeviceReset &reset) : services(services), reset(reset) {}

    // Reads them, takes up the current one and tells the device. After a read that has failed nothing is told.
    Rows<UserModel> reloadUsersAndSync();

    // Home follows after a moment, wherever the person is by then.
    bool makeCurrentProfile(qint64 id);

    // Tells the device, too.
    bool renameProfile(qint64 id, const QString &name);

    // With the last one, the device and this program are reset.
    Deletion deleteProfile(qint64 id);

private:
    void send(const QList<UserModel> &users);

    const ScreenServices &services;
    DeviceReset &reset;
    Timer returnHome;
};
