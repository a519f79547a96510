/*
 * Keeps a list of devices that a flash may have emptied, in the database so that it outlasts a run
 * of the program. An entry stays until add replaces it or remove or deleteAll takes it away.
 */
#include "Persistence/ErasureDBManager.h"

ErasureDBManager::ErasureDBManager(DBCentralManager &db) : db(db) { createTable(); }

void ErasureDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS Erasures (device TEXT PRIMARY KEY, port TEXT NOT NULL, visit INTEGER NOT NULL);")
        .log(nullptr, "❌ Create Erasures table error: ");
}

bool ErasureDBManager::deleteAll() {
    return db.run("DELETE FROM Erasures;").log(nullptr, "❌ Delete all Erasures failed: ");
}

// The device is the primary key, so a second entry replaces the first: visit 4 gives way to visit
// 9, along with its port.
bool ErasureDBManager::add(const Erasure &erasure) {
    return db
        .run("INSERT OR REPLACE INTO Erasures (device, port, visit) VALUES (?, ?, ?);", erasure.device,
             erasure.place.port, erasure.place.visit)
        .log(nullptr, "❌ Insert Erasure failed: ");
}

Rows<Erasure> ErasureDBManager::fetchAll() {
    return db
        .rows("SELECT device, port, visit FROM Erasures;",
              [](const Row &row) {
                  return Erasure{row.text(0), {row.text(1), row.integer(2)}};
              })
        .log("❌ Fetch Erasures failed: ");
}

bool ErasureDBManager::remove(const QString &device) {
    return db.run("DELETE FROM Erasures WHERE device = ?;", device).log(nullptr, "❌ Delete Erasure failed: ");
}
