#include "Persistence/Tables.h"

Tables::Tables(DBCentralManager &db, MainDisplay &display, SoundOutput &output, const Clock &clock,
               std::function<std::optional<qint64>()> currentUserId)
    : db(db), applications(db), brightness(db, display, std::move(currentUserId)), deviceSettings(db), dpi(db),
      keyboard(db), macros(db), mic(db), mouseClick(db), multiSwitch(db), navigations(db), personalize(db),
      rapidTasks(db), rapidActions(db), systemApps(db), users(db), volume(db, output), calendarTasks(db),
      deviceSessions(db), calendarReminders(db, clock), screenTime(db), deviceVersions(db), touchBlocker(db),
      shortcutEnable(db), otherApplications(db), appShortcuts(db) {}

bool Tables::reset() {
    return db.transaction([this] {
        applications.dropTables();
        applications.createTables();
        brightness.dropTable();
        brightness.createTable();
        deviceSettings.dropTable();
        deviceSettings.createTable();
        dpi.dropTable();
        dpi.createTable();
        keyboard.dropTable();
        keyboard.createTable();
        macros.dropUserAppMacrosTable();
        macros.createTables();
        mic.dropTable();
        mic.createTable();
        mouseClick.dropTable();
        mouseClick.createTable();
        navigations.dropTables();
        navigations.createTables();
        personalize.dropTables();
        personalize.createTables();
        rapidTasks.dropTables();
        rapidTasks.createTables();
        systemApps.dropTable();
        systemApps.createTable();
        users.dropTable();
        users.createTable();
        volume.dropTable();
        volume.createTable();
        calendarTasks.dropTable();
        calendarTasks.createTable();
        deviceSessions.dropTable();
        deviceSessions.createTable();
        calendarReminders.dropTables();
        calendarReminders.createTables();
        screenTime.recreateTable();
        deviceVersions.dropTable();
        deviceVersions.createTable();
        touchBlocker.dropTable();
        touchBlocker.createTable();
        shortcutEnable.dropTable();
        shortcutEnable.createTable();
        return true;
    });
}
