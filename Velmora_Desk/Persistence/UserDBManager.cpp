#include "Persistence/UserDBManager.h"

#include <algorithm>

namespace {

QString nameKey(const QString &name) { return name.trimmed().toLower(); }

std::optional<QString> storedName(const QString &name) {
    const QString trimmed = name.trimmed();
    return trimmed.isEmpty() ? std::nullopt : std::optional(trimmed);
}

UserModel readUser(const Row &row) {
    return {.id = row.integer(0),
            .name = row.text(1),
            .isDefaultUser = row.flag(2),
            .deviceList = fromColumn<UserDeviceModel>(row.bytes(3)).value_or(QList<UserDeviceModel>())};
}

} // namespace

UserDBManager::UserDBManager(DBCentralManager &db) : db(db) { createTable(); }

void UserDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS Users ("
           "id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT, isDefaultUser INTEGER, deviceList TEXT);")
        .log("✅ User Table created successfully",
             "❌ User Table creation failed: ", "❌ Failed to prepare User table statement: ");
}

bool UserDBManager::dropTable() {
    return db.run("DROP TABLE IF EXISTS Users;")
        .log("✅ Users table dropped.", "❌ Failed to drop table: ", "❌ Failed to prepare drop statement: ");
}

std::optional<qint64> UserDBManager::insertUser(const UserModel &user) {
    qint64 id = 0;
    const bool stored = db.transaction([&] {
        if (isNameTaken(user.name, std::nullopt) == true) {
            logLine("❌ Error inserting user: duplicate user name");
            return false;
        }
        const bool inserted = db.run("INSERT INTO Users (id, name, isDefaultUser, deviceList) VALUES (?, ?, ?, ?);",
                                     user.id, storedName(user.name), user.isDefaultUser, toColumn(user.deviceList))
                                  .log(nullptr, "❌ Error inserting user: ", "❌ Failed to prepare insert statement: ");
        id = db.lastInsertId();
        return inserted;
    });
    return stored ? std::optional(id) : std::nullopt;
}

bool UserDBManager::updateUser(const UserModel &user) {
    return db.transaction([&] {
        if (isNameTaken(user.name, user.id) == true) {
            logLine("❌ Failed to update user: duplicate user name");
            return false;
        }
        const Outcome outcome =
            db.run("UPDATE Users SET name = ?, isDefaultUser = ?, deviceList = ? WHERE id = ?;", storedName(user.name),
                   user.isDefaultUser, toColumn(user.deviceList), user.id.value_or(0));
        return outcome.log("✅ User updated successfully.",
                           "❌ Failed to update user: ", "❌ Failed to prepare update statement: ") &&
               outcome.changedRows > 0;
    });
}

bool UserDBManager::makeDefault(qint64 id) {
    const Outcome outcome =
        db.run("UPDATE Users SET isDefaultUser = (id = ?1) WHERE EXISTS(SELECT 1 FROM Users WHERE id = ?1);", id);
    return outcome.log(nullptr, "❌ Failed to update user: ") && outcome.changedRows > 0;
}

bool UserDBManager::replaceAll(const QList<UserModel> &users) {
    return db.transaction([&] {
        const auto before = getAllUsers();
        if (before.failed() || !db.run("DELETE FROM Users;").log(nullptr, "❌ Could not delete all users: "))
            return false;
        for (const UserModel &user : thoseWithAnIdFirst(users, [](const auto &each) { return each.id.has_value(); }))
            insertUser(user);
        return std::ranges::all_of(before, [&](const UserModel &user) {
            return std::ranges::count(users, user.id, &UserModel::id) > 0 || deleteBelongings(*user.id);
        });
    });
}

Found<bool> UserDBManager::isNameTaken(const QString &name, std::optional<qint64> exceptId) {
    const QString key = nameKey(name);
    const auto users = key.isEmpty() ? Rows<UserModel>() : getAllUsers();
    if (users.failed())
        return {.error = users.error};
    return {std::any_of(users.begin(), users.end(), [&](const UserModel &user) {
        return !(exceptId && user.id == exceptId) && nameKey(user.name) == key;
    })};
}

Rows<UserModel> UserDBManager::getAllUsers() {
    return db.rows("SELECT * FROM Users;", readUser).log("❌ Failed to prepare getAllUsers: ");
}

Found<UserModel> UserDBManager::getUserById(qint64 id) {
    return db.row("SELECT * FROM Users WHERE id = ?;", readUser, id).log("❌ Failed to prepare getUserById: ");
}

bool UserDBManager::deleteUser(qint64 id) {
    return db.transaction([&] {
        return db.run("DELETE FROM Users WHERE id = ?;", id)
                   .log("✅ User deleted.", "❌ Could not delete user: ", "❌ Failed to prepare delete statement: ") &&
               deleteBelongings(id);
    });
}

// The tables say themselves whose rows belong to a user. The library doesn't see to it: it would delete everything
// whenever the list of users is replaced.
bool UserDBManager::deleteBelongings(qint64 id) {
    const auto tables = db.rows("SELECT name FROM sqlite_master JOIN pragma_foreign_key_list(name) AS reference "
                                "WHERE reference.\"table\" = 'Users';",
                                [](const Row &row) { return row.bytes(0); });
    return !tables.failed() && std::ranges::all_of(tables, [&](const QByteArray &table) {
        return db.run("DELETE FROM " + table + " WHERE userId = ?;", id)
            .log(nullptr, "❌ Could not delete what belongs to the user: ");
    });
}
