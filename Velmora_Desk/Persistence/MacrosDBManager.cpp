/*
 * Stores macros in one table and their attachments to users' applications in another, where
 * keyCode holds the macro's id. No foreign key guards that link, so the methods look after it:
 * deleteUserAppMacros removes macros that nothing refers to any more, and replaceAllMacros copies
 * attachments for a macro that gets a new id. Steps that depend on each other share a transaction.
 */
#include "Persistence/MacrosDBManager.h"

MacrosDBManager::MacrosDBManager(DBCentralManager &db) : db(db) { createTables(); }

void MacrosDBManager::createTables() {
    // Applications and users are declared to take their attachments with them, but keyCode refers
    // to nothing: replaceAllMacros empties Macros and still needs the attachments afterwards.
    for (const char *sql :
         {"CREATE TABLE IF NOT EXISTS Macros ("
          "id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT, type TEXT, iconName TEXT, iconPath TEXT, windows TEXT, mac "
          "TEXT);",
          "CREATE TABLE IF NOT EXISTS UserAppMacros ("
          "id INTEGER PRIMARY KEY AUTOINCREMENT, keyCode INTEGER, type TEXT, applicationId INTEGER, userId INTEGER, "
          "FOREIGN KEY(applicationId) REFERENCES Applications(id) ON DELETE CASCADE, "
          "FOREIGN KEY(userId) REFERENCES Users(id) ON DELETE CASCADE);"})
        db.run(sql).log(nullptr, "❌ Failed to create table: ");
}

bool MacrosDBManager::dropUserAppMacrosTable() {
    return db.run("DROP TABLE IF EXISTS UserAppMacros;")
        .log("✅ UserAppMacros table dropped successfully.", "❌ Failed to drop UserAppMacros table: ");
}

std::optional<qint64> MacrosDBManager::insertMacro(const ShortcutData &macro) {
    qint64 id = 0;
    // lastInsertId belongs to the database, not to this statement, so the insert and the question
    // for its id must stay together. An id of 7 is kept; 0 or -5 is bound as NULL, for which
    // SQLite picks a new number.
    const bool stored = db.transaction([&] {
        const Outcome inserted = db.run(
            "INSERT INTO Macros (id, name, type, iconName, iconPath, windows, mac) VALUES (?, ?, ?, ?, ?, ?, ?);",
            macro.id < 1 ? std::nullopt : std::optional(macro.id), macro.name, macro.type, macro.iconName,
            macro.iconPath, macro.windows, macro.mac);
        id = db.lastInsertId();
        return inserted.log(phrase("✅ Macro inserted with ID ", id),
                            "❌ Insert step failed: ", "❌ Prepare insert failed: ");
    });
    // After a failed insert, id may hold the number of an earlier one, so only the result decides
    // whether it is returned.
    return stored ? std::optional(id) : std::nullopt;
}

bool MacrosDBManager::deleteMacro(qint64 id) {
    return db.run("DELETE FROM Macros WHERE id = ?;", id)
        .log(phrase("✅ Deleted macro with id ", id), phrase("❌ Failed to delete macro with id ", id, ": "), nullptr);
}

Rows<ShortcutData> MacrosDBManager::fetchAllMacros() {
    // SELECT * gives the columns in the order of createTables, and the positions below rely on it.
    return db.rows("SELECT * FROM Macros;", [](const Row &row) {
        return ShortcutData{row.integer(0), row.text(1), row.text(2), row.text(3),
                            row.text(4),    row.text(5), row.text(6)};
    });
}

bool MacrosDBManager::insertUserAppMacros(qint64 applicationId, qint64 userId, const QList<ShortcutType> &macros) {
    bool stored = true;
    for (const ShortcutType &macro : macros)
        stored &= attach(macro.id, macro.type, applicationId, userId)
                      .log(nullptr, phrase("❌ Failed to insert UserAppMacro ", macro.id, "-", macro.type, ": "),
                           "❌ Failed to prepare UserAppMacro insert: ");
    return stored;
}

Outcome MacrosDBManager::attach(qint64 keyCode, const QString &type, qint64 applicationId, qint64 userId) {
    return db.run("INSERT INTO UserAppMacros (keyCode, type, applicationId, userId) VALUES (?, ?, ?, ?);", keyCode,
                  type, applicationId, userId);
}

// The table allows the same attachment twice; this removes each row that matches.
bool MacrosDBManager::deleteUserAppMacro(qint64 applicationId, qint64 userId, qint64 keyCode, const QString &type) {
    return bool(db.run("DELETE FROM UserAppMacros WHERE applicationId = ? AND userId = ? AND keyCode = ? AND type = ?;",
                       applicationId, userId, keyCode, type));
}

bool MacrosDBManager::deleteUserAppMacros(qint64 applicationId, qint64 userId) {
    return db.transaction([&] {
        // The list has to be read first, since the next statement deletes the only record of which
        // macros were attached. If reading fails, nothing is deleted.
        const auto macros = fetchAppMacros(applicationId, userId);
        return !macros.failed() &&
               db.run("DELETE FROM UserAppMacros WHERE applicationId = ? AND userId = ?;", applicationId, userId) &&
               std::ranges::all_of(macros, [&](const ShortcutType &macro) {
                   // This works only after the attachments are gone, or they would themselves keep
                   // the macro. One attached to applications 2 and 4 survives the deletion for 2
                   // and goes with that for 4.
                   return bool(db.run(
                       "DELETE FROM Macros WHERE id = ? AND id NOT IN (SELECT keyCode FROM UserAppMacros);", macro.id));
               });
    });
}

Rows<ShortcutType> MacrosDBManager::fetchAppMacros(qint64 applicationId, qint64 userId) {
    return db.rows(
        "SELECT keyCode, type FROM UserAppMacros WHERE applicationId = ? AND userId = ?;",
        [](const Row &row) {
            return ShortcutType{row.integer(0), row.text(1)};
        },
        applicationId, userId);
}

Rows<UserAppMacroModel> MacrosDBManager::fetchAllUserAppMacros() {
    return db
        .rows("SELECT id, keyCode, type, applicationId, userId FROM UserAppMacros;",
              [](const Row &row) {
                  return UserAppMacroModel{row.integer(0), row.integer(1), row.text(2), row.integer(3), row.integer(4)};
              })
        .log("❌ Failed to fetch UserAppMacros: ");
}

bool MacrosDBManager::replaceAllMacros(const QList<ShortcutData> &macros) {
    // Macros with an id go in first, so that a new number can't take one that is still to come:
    // with 7 as the highest so far, -5 would become 8 and a macro 8 after it would be refused. If
    // -5 becomes 12, the attachments of 5 with the same type are copied for 12, and those of 5
    // remain.
    return db.transaction([&] {
        if (!db.run("DELETE FROM Macros;").log("✅ All macros deleted.", "❌ Failed to delete all macros: "))
            return false;
        // One with the id -5 was 5 here until the device gave that number to another. It gets a new one, and is
        // attached to the same applications.
        for (const auto &macro : thoseWithAnIdFirst(macros, [](const ShortcutData &each) { return each.id > 0; }))
            if (const auto id = insertMacro(macro); id && macro.id < 0)
                db.run("INSERT INTO UserAppMacros (keyCode, type, applicationId, userId) "
                       "SELECT ?, type, applicationId, userId FROM UserAppMacros WHERE keyCode = ? AND type = ?;",
                       *id, -macro.id, macro.type);
        // A refused macro doesn't undo the others; only a failure to empty the table gives false
        // above.
        return true;
    });
}

bool MacrosDBManager::replaceAllUserAppMacros(const QList<UserAppMacroModel> &attachments) {
    return db.transaction([&] {
        if (!db.run("DELETE FROM UserAppMacros;"))
            return false;
        // The id of each attachment is not passed on, so the rows get new ones.
        for (const UserAppMacroModel &one : attachments)
            attach(one.keyCode, one.type, one.applicationId, one.userId)
                .log(nullptr, phrase("❌ Failed to insert macro ", one.keyCode, "-", one.type, ": "),
                     "❌ Failed to prepare macro insert: ");
        // Rows that failed are logged and left out, and the result is still true.
        return true;
    });
}
