#include "Persistence/MicDBManager.h"

MicDBManager::MicDBManager(DBCentralManager &db)
    : WholeRowTable(db, "MicSettings", [](const Row &row) {
          return MicData{row.integer(0), row.integer(1) != 0, row.integer(2) != 0, row.integer(3) != 0};
      }) {
    createTable();
}

void MicDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS MicSettings ("
           "userId INTEGER PRIMARY KEY, speechToText INTEGER, instantMic INTEGER, holdToActivateMic INTEGER, "
           "FOREIGN KEY(userId) REFERENCES Users(id) ON DELETE CASCADE);")
        .log("✅ MicSettings table created.", "❌ Table creation failed: ", "❌ Table creation prepare failed: ");
}

bool MicDBManager::upsert(const MicData &data) {
    return db
        .run("INSERT OR REPLACE INTO MicSettings (userId, speechToText, instantMic, holdToActivateMic) "
             "VALUES (?, ?, ?, ?);",
             data.userId, data.speechToText, data.instantMic, data.holdToActivateMic)
        .log(nullptr, "❌ Insert/Update failed: ", "❌ Insert/Update prepare failed: ");
}
