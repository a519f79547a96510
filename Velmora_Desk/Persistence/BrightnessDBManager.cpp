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

std::optional<BrightnessDataModel> BrightnessDBManager::message(qint64 userId, qint64 percent) {
    constexpr qint64 standard = 50; // until the device has told it
    const auto rows = fetchAll();
    if (rows.failed())
        return std::nullopt;
    const auto own = std::ranges::find(rows, userId, &BrightnessData::userId);
    const BrightnessData known = own == rows.end() ? rows.value(0) : *own; // all users have the same screen
    return BrightnessDataModel{"create",
                               "BrightnessData",
                               {{.userId = userId,
                                 .deviceBrightness = known.deviceBrightness > 0 ? known.deviceBrightness : standard,
                                 .deviceAutoBrightness = known.deviceAutoBrightness,
                                 .lapBrightness = percent}}};
}
