#include "ViewModels/Profiles/UserProfiles.h"

#include "Base/Log.h"
#include "Hub/DeviceImages.h"
#include "Hub/SettingsPush.h"

namespace {

constexpr auto pauseBeforeHome = 500ms;

// The current profile after the one at `place` was deleted: its neighbour, if it was the current one itself.
UserModel successor(const QList<UserModel> &others, qsizetype place, bool wasCurrent) {
    return wasCurrent ? others[std::max<qsizetype>(place - 1, 0)] : *defaultUserOf(others);
}

} // namespace

Rows<UserModel> UserProfiles::reloadUsersAndSync() {
    const Rows<UserModel> users = services.tables.users.getAllUsers();
    if (users.failed())
        return users;
    if (const auto current = std::ranges::find_if(users, &UserModel::isDefaultUser); current != users.end())
        services.constants.setCurrentUser(*current);
    if (users.isEmpty())
        services.hub.send(CreateUserModel{"create", "CreateUserData", true});
    else
        services.settingsPush.changed("UserData", 0);
    return users;
}

bool UserProfiles::makeCurrentProfile(qint64 id) {
    if (!services.tables.users.makeDefault(id))
        return false;
    returnHome =
        services.clock.after(pauseBeforeHome, services.main, [this] { services.sideMenu.selectMenuItem("Home"); });
    return true;
}

bool UserProfiles::renameProfile(qint64 id, const QString &name) {
    Found<UserModel> user;
    const bool isRenamed = services.tables.db.transaction([&] { // the device may be changing the profile, too
        user = services.tables.users.getUserById(id);
        if (!user)
            return false;
        user->name = name;
        return services.tables.users.updateUser(*user) && services.settingsPush.changed("UserData", 0);
    });
    if (!isRenamed)
        return false;
    logLine("#####----user updated successfully");
    if (services.constants.currentUserId() == id)
        services.constants.setCurrentUser(*user);
    return true;
}

UserProfiles::Deletion UserProfiles::deleteProfile(qint64 id) {
    UserDBManager &table = services.tables.users;
    bool wasLast = false;
    const bool isDeleted = services.tables.db.transaction([&] {
        Rows<UserModel> users = table.getAllUsers();
        const qsizetype place = std::ranges::find(users, id, &UserModel::id) - users.begin();
        if (place == users.size())
            return !users.failed(); // the device has deleted it already
        const UserModel deleted = users.takeAt(place);
        wasLast = users.isEmpty();
        if (wasLast)
            return table.deleteUser(id);
        UserModel next = successor(users, place, deleted.isDefaultUser);
        for (const UserDeviceModel &device : deleted.deviceList) // this computer still knows it
            if (std::ranges::count(next.deviceList, device.deviceID, &UserDeviceModel::deviceID) == 0)
                next.deviceList += device;
        return table.deleteUser(id) && table.updateUser(next) && table.makeDefault(*next.id);
    });
    if (!isDeleted)
        return Deletion::failed;
    DeviceImages::deleteThoseOf(id);
    if (!wasLast)
        return Deletion::done;

    logLine("🔴 Last profile deleted");
    services.constants.setCurrentUser(std::nullopt);
    services.constants.editUser.reset();
    reset.resetAfterLastProfile();
    return Deletion::wasLast;
}
