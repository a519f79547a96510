#include "Persistence/VolumeDBManager.h"

#include <algorithm>

void VolumeDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS VolumeSettings ("
           "userId INTEGER PRIMARY KEY, lapVolume INTEGER, lapMuted INTEGER);")
        .log("✅ VolumeSettings table created.", nullptr, "❌ Create table error: ");
}

bool VolumeDBManager::dropTable() { return bool(db.run("DROP TABLE IF EXISTS VolumeSettings;")); }

bool VolumeDBManager::saveAll(const QList<VolumeData> &items) {
    return db.transaction([&] { return std::ranges::all_of(items, [&](const auto &item) { return upsert(item); }); });
}

bool VolumeDBManager::upsert(const VolumeData &data) {
    return db
        .run("INSERT OR REPLACE INTO VolumeSettings (userId, lapVolume, lapMuted) VALUES (?, ?, ?);", data.userId,
             data.lapVolume, data.lapMuted)
        .log(nullptr, "❌ Insert/Update failed: ");
}
