#include "Persistence/MultiSwitchDBManager.h"

#include <algorithm>

MultiSwitchDBManager::MultiSwitchDBManager(DBCentralManager &db) : db(db) { createTable(); }

void MultiSwitchDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS AvailablePCs ("
           "bleNo INTEGER PRIMARY KEY, isConnected INTEGER, isForgot INTEGER, macAddress TEXT, name TEXT);")
        .log("✅ AvailablePCs table created.", "❌ Table creation failed: ", "❌ Prepare failed: ");
}

bool MultiSwitchDBManager::forget(qint64 bleNo) {
    const Outcome outcome = db.run("UPDATE AvailablePCs SET isForgot = 1 WHERE bleNo = ?;", bleNo);
    return outcome.log(nullptr, "❌ Update failed: ") && outcome.changedRows > 0;
}

bool MultiSwitchDBManager::saveAll(const QList<AvailablePC> &pcs) {
    return db.transaction([&] {
        return std::ranges::all_of(pcs, [&](const AvailablePC &pc) {
            return db
                .run("INSERT OR REPLACE INTO AvailablePCs (bleNo, isConnected, isForgot, macAddress, name) "
                     "VALUES (?, ?, ?, ?, ?);",
                     pc.bleNo, pc.isConnected, pc.isForgot, pc.macAddress,
                     pc.name.value_or("PC " + QString::number(pc.bleNo)))
                .log(nullptr, "❌ Insert failed: ", "❌ Prepare insert failed: ");
        });
    });
}

bool MultiSwitchDBManager::replaceAll(const QList<AvailablePC> &pcs) {
    return db.transaction([&] { return deleteAll() && saveAll(pcs); });
}

bool MultiSwitchDBManager::deleteAll() {
    return db.run("DELETE FROM AvailablePCs;").log(nullptr, "❌ Delete all failed: ");
}

Rows<AvailablePC> MultiSwitchDBManager::fetchAll() {
    return db
        .rows("SELECT * FROM AvailablePCs;",
              [](const Row &row) {
                  return AvailablePC{.bleNo = row.integer(0),
                                     .isConnected = row.integer(1) != 0,
                                     .isForgot = row.integer(2) != 0,
                                     .macAddress = row.text(3),
                                     .name = row.text(4)};
              })
        .log("❌ Select failed: ");
}
