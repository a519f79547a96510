#include "Persistence/UnsentDBManager.h"

namespace {

// The column `dataType` also has the application, behind this.
constexpr char separator = '/';

} // namespace

UnsentDBManager::UnsentDBManager(DBCentralManager &db) : db(db) { createTable(); }

void UnsentDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS Unsent ("
           "id INTEGER PRIMARY KEY AUTOINCREMENT, device TEXT NOT NULL, dataType TEXT NOT NULL, "
           "userId INTEGER NOT NULL, UNIQUE(device, dataType, userId));")
        .log(nullptr, "❌ Create Unsent table error: ");
}

bool UnsentDBManager::deleteAll() { return db.run("DELETE FROM Unsent;").log(nullptr, "❌ Delete all Unsent failed: "); }

bool UnsentDBManager::add(const QString &device, const QByteArray &dataType, qint64 userId, qint64 appId) {
    const QByteArray subject = appId == 0 ? dataType : dataType + separator + QByteArray::number(appId);
    return db.run("INSERT OR REPLACE INTO Unsent (device, dataType, userId) VALUES (?, ?, ?);", device, subject, userId)
        .log(nullptr, "❌ Insert Unsent failed: ");
}

Rows<Unsent> UnsentDBManager::fetchAll(const QString &device) {
    return db
        .rows(
            "SELECT id, dataType, userId FROM Unsent WHERE device IN (?, '') ORDER BY id;",
            [](const Row &row) {
                const QByteArrayList subject = row.bytes(1).split(separator);
                return Unsent{row.integer(0), subject[0], row.integer(2), subject.value(1).toLongLong()};
            },
            device)
        .log("❌ Fetch Unsent failed: ");
}

bool UnsentDBManager::remove(qint64 id) {
    return db.run("DELETE FROM Unsent WHERE id = ?;", id).log(nullptr, "❌ Delete Unsent failed: ");
}
