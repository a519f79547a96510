#include "Persistence/BrightnessDBManager.h"

BrightnessDBManager::BrightnessDBManager(DBCentralManager &db)
    : WholeRowTable(db, "BrightnessSettings", [](const Row &row) {
          return BrightnessData{row.integer(0), row.integer(1), row.flag(2), row.integer(3), row.flag(4)};
      }) {
    createTable();
}

void BrightnessDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS BrightnessSettings ("
           "userId INTEGER PRIMARY KEY, deviceBrightness INTEGER, deviceAutoBrightness INTEGER, "
           "lapBrightness INTEGER, lapAutoBrightness INTEGER);")
        .log("✅ BrightnessSettings table created.", nullptr, "❌ Create table error: ");
}

bool BrightnessDBManager::upsert(const BrightnessData &data) {
    return db
        .run("INSERT OR REPLACE INTO BrightnessSettings "
             "(userId, deviceBrightness, deviceAutoBrightness, lapBrightness, lapAutoBrightness) VALUES (?, ?, ?, ?, "
             "?);",
             data.userId, data.deviceBrightness, data.deviceAutoBrightness, data.lapBrightness, data.lapAutoBrightness)
        .log(nullptr, "❌ Insert/Update failed: ");
}
