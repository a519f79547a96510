#include "Persistence/DeviceVersionDBManager.h"

DeviceVersionDBManager::DeviceVersionDBManager(DBCentralManager &db) : db(db) {
    createTable();
    db.addColumnIfMissing("DeviceVersionSettings", "firmwareName", "TEXT");
}

void DeviceVersionDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS DeviceVersionSettings ("
           "userId INTEGER PRIMARY KEY, androidVersion TEXT, mouseVersion TEXT, firmwareVersion TEXT, firmwareName "
           "TEXT);")
        .log("✅ DeviceVersionSettings table created.", nullptr, "❌ Create table error: ");
}

bool DeviceVersionDBManager::dropTable() { return bool(db.run("DROP TABLE IF EXISTS DeviceVersionSettings;")); }

Found<DeviceVersionRecord> DeviceVersionDBManager::fetchVersions(qint64 userId) {
    return db
        .row(
            "SELECT userId, androidVersion, mouseVersion, firmwareVersion, firmwareName "
            "FROM DeviceVersionSettings WHERE userId = ?;",
            [](const Row &row) {
                return DeviceVersionRecord{row.integer(0), row.text(1), row.text(2), row.text(3), row.text(4)};
            },
            userId)
        .log("❌ Select failed: ");
}

bool DeviceVersionDBManager::upsertVersions(const DeviceVersionRecord &versions) {
    return db
        .run("INSERT OR REPLACE INTO DeviceVersionSettings "
             "(userId, androidVersion, mouseVersion, firmwareVersion, firmwareName) VALUES (?, ?, ?, ?, ?);",
             versions.userId, versions.androidVersion, versions.mouseVersion, versions.firmwareVersion,
             versions.firmwareName)
        .log(nullptr, "❌ Insert/Update failed: ");
}
