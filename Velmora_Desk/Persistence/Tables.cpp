#include "Persistence/Tables.h"

namespace {

OtherApplicationDBManager::UsedIds applicationIdsInUse(DBCentralManager &db) {
    return db.rows("SELECT appId, name FROM SystemAppData UNION SELECT applicationId, '' FROM Applications "
                   "UNION SELECT appId, '' FROM AppShortcuts UNION SELECT appId, '' FROM ShortcutEnable "
                   "UNION SELECT applicationId, '' FROM UserAppMacros;",
                   [](const Row &row) { return std::pair(row.integer(0), row.text(1)); });
}

} // namespace

Tables::Tables(DBCentralManager &db, MainDisplay &display, SoundOutput &output, const Clock &clock,
               std::function<std::optional<qint64>()> currentUserId)
    : db(db), applications(db), brightness(db, display, std::move(currentUserId)), deviceSettings(db), dpi(db),
      keyboard(db), macros(db), mic(db), mouseClick(db), multiSwitch(db), navigations(db), personalize(db),
      rapidTasks(db), rapidActions(db), systemApps(db), users(db), volume(db, output), calendarTasks(db),
      deviceSessions(db), calendarReminders(db, clock), screenTime(db), deviceVersions(db), touchBlocker(db),
      shortcutEnable(db), otherApplications(db, [&db] { return applicationIdsInUse(db); }), appShortcuts(db) {}

bool Tables::reset() {
    const auto renew = [](auto &manager) {
        if constexpr (requires { manager.dropTables(); })
            return manager.dropTables() && (manager.createTables(), true);
        else
            return manager.dropTable() && (manager.createTable(), true);
    };
    const auto renewAll = [&](auto &...managers) { return (renew(managers) && ...); };
    // A table that can't be made again fails the transaction by itself.
    return db.transaction([&] {
        if (!macros.dropUserAppMacrosTable())
            return false;
        macros.createTables();
        return renewAll(applications, brightness, deviceSettings, dpi, keyboard, mic, mouseClick, navigations,
                        personalize, rapidTasks, systemApps, users, volume, calendarTasks, deviceSessions,
                        calendarReminders, screenTime, deviceVersions, touchBlocker, shortcutEnable);
    });
}
