#include "Persistence/BrightnessDBManager.h"

#include <algorithm>

BrightnessDBManager::BrightnessDBManager(DBCentralManager &db, MainDisplay &display,
                                         std::function<std::optional<qint64>()> currentUserId)
    : db(db), display(display), currentUserId(std::move(currentUserId)) {
    createTable();
}

void BrightnessDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS BrightnessSettings ("
           "userId INTEGER PRIMARY KEY, deviceBrightness INTEGER, deviceAutoBrightness INTEGER, "
           "lapBrightness INTEGER, lapAutoBrightness INTEGER);")
        .log("✅ BrightnessSettings table created.", nullptr, "❌ Create table error: ");
}

bool BrightnessDBManager::dropTable() { return bool(db.run("DROP TABLE IF EXISTS BrightnessSettings;")); }

bool BrightnessDBManager::saveAndApply(const QList<BrightnessData> &items) {
    const auto userId = currentUserId();
    if (!userId) {
        logLine("❌ No current user ID found, cannot set brightness");
        return false;
    }
    const auto own =
        std::find_if(items.crbegin(), items.crend(), [&](const auto &item) { return item.userId == userId; });
    if (own == items.crend()) {
        logLine("❌ No brightness data found for current user ID: ", *userId);
    } else {
        setDisplayBrightness(display, own->lapBrightness);
        logLine("✅ Applied brightness ", double(own->lapBrightness), "% for current user ID: ", *userId);
    }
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
