#include "Persistence/VolumeDBManager.h"

VolumeDBManager::VolumeDBManager(DBCentralManager &db)
    : WholeRowTable(db, "VolumeSettings", [](const Row &row) {
          return VolumeData{row.integer(0), row.integer(1), row.flag(2)};
      }) {
    createTable();
}

void VolumeDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS VolumeSettings ("
           "userId INTEGER PRIMARY KEY, lapVolume INTEGER, lapMuted INTEGER);")
        .log("✅ VolumeSettings table created.", nullptr, "❌ Create table error: ");
}

bool VolumeDBManager::upsert(const VolumeData &data) {
    return db
        .run("INSERT OR REPLACE INTO VolumeSettings (userId, lapVolume, lapMuted) VALUES (?, ?, ?);", data.userId,
             data.lapVolume, data.lapMuted)
        .log(nullptr, "❌ Insert/Update failed: ");
}
