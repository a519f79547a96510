#include "Persistence/ShortcutEnableDBManager.h"

ShortcutEnableDBManager::ShortcutEnableDBManager(DBCentralManager &db) : db(db) { createTable(); }

void ShortcutEnableDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS ShortcutEnable ("
           "id INTEGER PRIMARY KEY AUTOINCREMENT, userId INTEGER NOT NULL, appId INTEGER NOT NULL, "
           "appName TEXT NOT NULL, isEnabled INTEGER NOT NULL DEFAULT 1, "
           "UNIQUE(userId, appId), FOREIGN KEY(userId) REFERENCES Users(id) ON DELETE CASCADE);")
        .log("✅ ShortcutEnable table created successfully", "❌ Failed to create ShortcutEnable table: ");
}

bool ShortcutEnableDBManager::dropTable() {
    return db.run("DROP TABLE IF EXISTS ShortcutEnable;")
        .log("✅ ShortcutEnable table dropped successfully", "❌ Failed to drop ShortcutEnable table: ");
}

bool ShortcutEnableDBManager::upsert(qint64 userId, qint64 appId, const QString &appName, bool isEnabled) {
    return db
        .run("INSERT INTO ShortcutEnable (userId, appId, appName, isEnabled) VALUES (?, ?, ?, ?) "
             "ON CONFLICT(userId, appId) DO UPDATE SET appName = excluded.appName, isEnabled = excluded.isEnabled;",
             userId, appId, appName, isEnabled)
        .log(phrase("✅ Upserted ShortcutEnable for userId=", userId, ", appId=", appId, ", appName=", appName,
                    ", isEnabled=", isEnabled),
             "❌ Upsert failed: ", "❌ Prepare failed: ");
}

bool ShortcutEnableDBManager::remove(qint64 userId, qint64 appId) {
    return db.run("DELETE FROM ShortcutEnable WHERE userId = ? AND appId = ?;", userId, appId)
        .log(phrase("✅ Removed ShortcutEnable for userId=", userId, ", appId=", appId),
             "❌ Failed removing ShortcutEnable: ", "❌ Error preparing DELETE: ");
}

Found<bool> ShortcutEnableDBManager::fetchIsEnabled(qint64 userId, qint64 appId) {
    const auto isEnabled =
        db.value<bool>("SELECT isEnabled FROM ShortcutEnable WHERE userId = ? AND appId = ?;", userId, appId)
            .log("❌ Error preparing SELECT: ");
    if (isEnabled.has_value())
        logLine("ℹ️ Loaded ShortcutEnable isEnabled = ", *isEnabled, " for userId=", userId, ", appId=", appId);
    else if (!isEnabled.failed())
        logLine("⚠️ No ShortcutEnable row found for userId=", userId, ", appId=", appId, " — defaulting to false");
    return isEnabled.orDefault(false);
}

Rows<ShortcutEnableData> ShortcutEnableDBManager::fetchAll(qint64 userId) {
    return db
        .rows(
            "SELECT appId, appName FROM ShortcutEnable WHERE userId = ? AND isEnabled = 1 ORDER BY id;",
            [userId](const Row &row) {
                return ShortcutEnableData{userId, row.integer(0), row.text(1), true};
            },
            userId)
        .log("❌ Error preparing SELECT: ");
}
