/*
 * Creates and drops the DeviceData table. The constructor creates it, and IF NOT EXISTS keeps the
 * rows of a file that already has it; after dropTable it is gone until createTable runs.
 */
#include "Persistence/DeviceSessionDBManager.h"

DeviceSessionDBManager::DeviceSessionDBManager(DBCentralManager &db) : db(db) { createTable(); }

void DeviceSessionDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS DeviceData ("
           "id INTEGER PRIMARY KEY AUTOINCREMENT, deviceId TEXT NOT NULL UNIQUE, "
           "isLastConnected INTEGER NOT NULL DEFAULT 0);")
        .log("✅ DeviceData table created successfully",
             "❌ DeviceData table creation failed: ", "❌ Failed to prepare DeviceData table statement: ");
}

bool DeviceSessionDBManager::dropTable() {
    return db.run("DROP TABLE IF EXISTS DeviceData;").log("✅ DeviceData table dropped.", nullptr);
}
