/*
 * Stores one keyboard flag for each user. The constructor gives WholeRowTable the table's name and
 * a function that builds a record from a row, then creates the table; upsert replaces the user's
 * row.
 */
#include "Persistence/KeyboardDBManager.h"

KeyboardDBManager::KeyboardDBManager(DBCentralManager &db)
    : WholeRowTable(db, "KeyboardSettings", [](const Row &row) {
          // The positions follow the column order in createTable: change both together.
          return KeyboardData{row.integer(0), row.flag(1)};
      }) {
    createTable();
}

void KeyboardDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS KeyboardSettings ("
           "userId INTEGER PRIMARY KEY, desktopKeyboardOverlay INTEGER, "
           "FOREIGN KEY(userId) REFERENCES Users(id) ON DELETE CASCADE);")
        .log("✅ KeyboardSettings table created.", "❌ Table creation failed: ", "❌ Create table prepare failed: ");
}

bool KeyboardDBManager::upsert(const KeyboardData &data) {
    return db
        .run("INSERT OR REPLACE INTO KeyboardSettings (userId, desktopKeyboardOverlay) VALUES (?, ?);", data.userId,
             data.desktopKeyboardOverlay)
        .log(phrase("✅ Insert/Update succeeded for userId: ", data.userId),
             "❌ Insert/Update failed: ", "❌ Insert/Update prepare failed: ");
}
