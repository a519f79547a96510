#include "Persistence/Tables.h"

namespace {

OtherApplicationDBManager::UsedIds applicationIdsInUse(DBCentralManager &db) {
    return db.rows("SELECT appId, name FROM SystemAppData UNION SELECT applicationId, '' FROM Applications "
                   "UNION SELECT appId, '' FROM AppShortcuts UNION SELECT appId, '' FROM ShortcutEnable "
                   "UNION SELECT applicationId, '' FROM UserAppMacros;",
                   [](const Row &row) { return std::pair(row.integer(0), row.text(1)); });
}

} // namespace

Tables::Tables(DBCentralManager &db, const Clock &clock)
    : db(db), applications(db), brightness(db), deviceSettings(db), dpi(db), keyboard(db), macros(db), mic(db),
      mouseClick(db), multiSwitch(db), navigations(db), personalize(db), rapidTasks(db), rapidActions(db),
      systemApps(db), users(db), volume(db), calendarTasks(db), deviceSessions(db), calendarReminders(db, clock),
      screenTime(db), deviceVersions(db), touchBlocker(db), shortcutEnable(db),
      otherApplications(db, [&db] { return applicationIdsInUse(db); }), appShortcuts(db), unsent(db), erasures(db) {}

// Calls `visit` with each manager whose tables belong to the users and their device, until it says no.
bool Tables::forEachOfTheUsers(const auto &visit) {
    const auto each = [&](auto &...managers) { return (visit(managers) && ...); };
    return each(applications, brightness, deviceSettings, dpi, keyboard, mic, mouseClick, navigations, personalize,
                rapidTasks, systemApps, users, volume, calendarTasks, deviceSessions, deviceVersions, touchBlocker,
                shortcutEnable);
}

bool Tables::createMissing() {
    // A table that can't be made fails the transaction by itself.
    return db.transaction([&] {
        macros.createTables();
        multiSwitch.createTable();
        otherApplications.createTable();
        appShortcuts.createTable();
        unsent.createTable();
        erasures.createTable();
        calendarReminders.createTables();
        screenTime.createTable();
        return forEachOfTheUsers([](auto &manager) {
            if constexpr (requires { manager.createTables(); })
                manager.createTables();
            else
                manager.createTable();
            return true;
        });
    });
}

bool Tables::reset(bool sameUsersReturn) {
    const auto drop = [](auto &manager) {
        if constexpr (requires { manager.dropTables(); })
            return manager.dropTables();
        else
            return manager.dropTable();
    };
    return db.transaction([&] {
        return (sameUsersReturn ||
                (rapidTasks.forgetOwners() && drop(calendarReminders) && drop(screenTime) && erasures.deleteAll())) &&
               forEachOfTheUsers(drop) && macros.dropUserAppMacrosTable() && createMissing() && unsent.deleteAll();
    });
}
