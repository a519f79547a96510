/*
 * Keeps one row of version texts for each user, and prefers a row that names its firmware when one
 * is fetched. Writes replace rows whole, either singly or as a complete list in one transaction.
 * deleteAllBut clears out the rows of other devices.
 */
#include "Persistence/DeviceVersionDBManager.h"

DeviceVersionDBManager::DeviceVersionDBManager(DBCentralManager &db) : db(db) {
    createTable();
    // CREATE TABLE IF NOT EXISTS leaves an older table as it is, so the columns that it may lack
    // are added separately, after the table is sure to have been asked for.
    db.addColumnIfMissing("DeviceVersionSettings", "firmwareName", "TEXT");
    db.addColumnIfMissing("DeviceVersionSettings", "device", "TEXT");
}

void DeviceVersionDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS DeviceVersionSettings ("
           "userId INTEGER PRIMARY KEY, androidVersion TEXT, mouseVersion TEXT, firmwareVersion TEXT, firmwareName "
           "TEXT, device TEXT);")
        .log("✅ DeviceVersionSettings table created.", nullptr, "❌ Create table error: ");
}

bool DeviceVersionDBManager::dropTable() { return bool(db.run("DROP TABLE IF EXISTS DeviceVersionSettings;")); }

// An earlier version of this program has stored rows that lack the firmware, which tells the chip.
Found<DeviceVersionRecord> DeviceVersionDBManager::fetchVersions(qint64 userId) {
    // Both sort terms are 0 or 1, and 0 comes first: rows with a firmware name lead, and among
    // those the user's own. If user 3 has no firmware name but user 7 has one, asking for 3 gives
    // the row of 7, with userId 7 in the record.
    return db
        .row(
            "SELECT userId, androidVersion, mouseVersion, firmwareVersion, firmwareName, device "
            "FROM DeviceVersionSettings ORDER BY ifnull(firmwareName, '') = '', userId <> ?;",
            [](const Row &row) {
                return DeviceVersionRecord{row.integer(0), row.text(1), row.text(2),
                                           row.text(3),    row.text(4), row.text(5)};
            },
            userId)
        .log("❌ Select failed: ");
}

bool DeviceVersionDBManager::upsertVersions(const DeviceVersionRecord &versions) {
    return db
        .run("INSERT OR REPLACE INTO DeviceVersionSettings "
             "(userId, androidVersion, mouseVersion, firmwareVersion, firmwareName, device) VALUES (?, ?, ?, ?, ?, ?);",
             versions.userId, versions.androidVersion, versions.mouseVersion, versions.firmwareVersion,
             versions.firmwareName, versions.device)
        .log(nullptr, "❌ Insert/Update failed: ");
}

// The first row that fails ends the loop and makes the result false. Of two records with the same
// userId, the later one stays.
bool DeviceVersionDBManager::replaceAll(const QList<DeviceVersionRecord> &versions) {
    return db.transaction([&] {
        return db.run("DELETE FROM DeviceVersionSettings;").log(nullptr, "❌ Delete failed: ") &&
               std::ranges::all_of(versions, [this](const auto &each) { return upsertVersions(each); });
    });
}

// What an earlier version of this program has stored goes, too: it may be another one's, with another chip.
bool DeviceVersionDBManager::deleteAllBut(const QString &device) {
    // IS NOT also matches rows whose device is NULL; with <> the comparison would be NULL and they
    // would stay.
    return db.run("DELETE FROM DeviceVersionSettings WHERE device IS NOT ?;", device).log(nullptr, "❌ Delete failed: ");
}
