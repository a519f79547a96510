#include "Persistence/AppShortcutDBManager.h"

AppShortcutDBManager::AppShortcutDBManager(DBCentralManager &db) : db(db) { createTable(); }

void AppShortcutDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS AppShortcutControl (userId INTEGER PRIMARY KEY, isEnabled INTEGER);")
        .log("✅ AppShortcutControl table created.", nullptr, "❌ Create table error: ");
}

bool AppShortcutDBManager::upsertIsEnabled(qint64 userId, bool isEnabled) {
    return db
        .run("INSERT INTO AppShortcutControl (userId, isEnabled) VALUES (?, ?) "
             "ON CONFLICT(userId) DO UPDATE SET isEnabled = excluded.isEnabled;",
             userId, isEnabled)
        .log(nullptr, "❌ Insert/Update failed: ");
}

Found<bool> AppShortcutDBManager::fetchIsEnabled(qint64 userId) {
    return db.value<bool>("SELECT isEnabled FROM AppShortcutControl WHERE userId = ?;", userId).orDefault(true);
}
