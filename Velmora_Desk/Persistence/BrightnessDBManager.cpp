#include "Persistence/BrightnessDBManager.h"

#include <algorithm>

void BrightnessDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS BrightnessSettings ("
           "userId INTEGER PRIMARY KEY, deviceBrightness INTEGER, deviceAutoBrightness INTEGER, "
           "lapBrightness INTEGER, lapAutoBrightness INTEGER);")
        .log("✅ BrightnessSettings table created.", nullptr, "❌ Create table error: ");
}

bool BrightnessDBManager::dropTable() { return bool(db.run("DROP TABLE IF EXISTS BrightnessSettings;")); }

bool BrightnessDBManager::saveAll(const QList<BrightnessData> &items) {
    return db.transaction([&] { return std::ranges::all_of(items, [&](const auto &item) { return upsert(item); }); });
}

bool BrightnessDBManager::upsert(const BrightnessData &data) {
    return db
        .run("INSERT OR REPLACE INTO BrightnessSettings "
             "(userId, deviceBrightness, deviceAutoBrightness, lapBrightness, lapAutoBrightness) VALUES (?, ?, ?, ?, "
             "?);",
             data.userId, data.deviceBrightness, data.deviceAutoBrightness, data.lapBrightness, data.lapAutoBrightness)
        .log(nullptr, "❌ Insert/Update failed: ");
}
