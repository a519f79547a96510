#include "Persistence/SystemAppDBManager.h"

namespace {

std::optional<QList<ShortcutType>> readShortcuts(const Row &row) { return fromColumn<ShortcutType>(row.bytes(6)); }

ApplicationData readApplication(const Row &row, const QList<ShortcutType> &shortcuts) {
    return {row.integer(2), row.text(3), row.text(4), row.text(5), shortcuts};
}

} // namespace

SystemAppDBManager::SystemAppDBManager(DBCentralManager &db) : db(db) { createTable(); }

bool SystemAppDBManager::createTable() {
    return db
        .run("CREATE TABLE IF NOT EXISTS SystemAppData ("
             "id INTEGER PRIMARY KEY AUTOINCREMENT, userId INTEGER NOT NULL, appId INTEGER, name TEXT, iconName TEXT, "
             "iconPath TEXT, shortcuts TEXT, FOREIGN KEY(userId) REFERENCES Users(id) ON DELETE CASCADE);")
        .log("✅ SystemAppData table created.", "❌ Create table error: ");
}

bool SystemAppDBManager::dropTable() {
    return db.run("DROP TABLE IF EXISTS SystemAppData;")
        .log("✅ Dropped table SystemAppData", "❌ Failed to drop table: ");
}

bool SystemAppDBManager::insertNewApps(qint64 userId, const QList<ApplicationData> &applications) {
    return db.transaction([&] {
        const auto stored = getByUserId(userId);
        if (stored.failed())
            return false;
        SystemAppData added{userId, applications};
        added.systemAppDetails.removeIf([&](const ApplicationData &application) {
            return stored && std::any_of(stored->systemAppDetails.begin(), stored->systemAppDetails.end(),
                                         [&](const ApplicationData &known) { return known.id == application.id; });
        });
        if (added.systemAppDetails.isEmpty())
            logLine("ℹ️ No new apps to insert for userId ", userId);
        return insert(added);
    });
}

bool SystemAppDBManager::replaceAll(const QList<SystemAppData> &users) {
    return db.transaction([&] {
        if (!db.run("DELETE FROM SystemAppData;")
                 .log("✅ All records deleted from SystemAppData", "❌ Failed to delete all: "))
            return false;
        for (const SystemAppData &user : users) {
            if (!insert(user)) {
                logLine("❌ Failed to save SystemAppData for userId ", user.userId, ". Rolling back!");
                return false;
            }
        }
        logLine("✅ Successfully saved all SystemAppData records.");
        return true;
    });
}

Outcome SystemAppDBManager::takeUpNames() {
    const QByteArray nameHere = "(SELECT name FROM OtherApplications WHERE appId = SystemAppData.appId)";
    return db.run("UPDATE SystemAppData SET name = " + nameHere + " WHERE name <> " + nameHere + ";");
}

bool SystemAppDBManager::insert(const SystemAppData &user) {
    const auto &applications = user.systemAppDetails;
    return std::all_of(applications.begin(), applications.end(), [&](const ApplicationData &application) {
        return db
            .run("INSERT INTO SystemAppData (userId, appId, name, iconName, iconPath, shortcuts) "
                 "VALUES (?, ?, ?, ?, ?, ?);",
                 user.userId, application.id, application.name, application.iconName, application.iconPath,
                 toColumn(application.shortCuts))
            .log(nullptr, "❌ Insert failed: ");
    });
}

Found<SystemAppData> SystemAppDBManager::getByUserId(qint64 userId) {
    const auto applications = db.collect<ApplicationData>(
                                    "SELECT * FROM SystemAppData WHERE userId = ?;",
                                    [](QList<ApplicationData> &list, const Row &row) {
                                        if (const auto shortcuts = readShortcuts(row))
                                            list += readApplication(row, *shortcuts);
                                    },
                                    userId)
                                  .log("❌ getByUserId failed: ");
    if (applications.isEmpty())
        return {.error = applications.error};
    return {SystemAppData{userId, applications}};
}

Rows<SystemAppData> SystemAppDBManager::getAllSystemAppData() {
    return db
        .collect<SystemAppData>("SELECT * FROM SystemAppData ORDER BY userId, id;",
                                [](QList<SystemAppData> &users, const Row &row) {
                                    if (users.isEmpty() || users.last().userId != row.integer(1))
                                        users.emplaceBack().userId = row.integer(1);
                                    users.last().systemAppDetails +=
                                        readApplication(row, readShortcuts(row).value_or(QList<ShortcutType>()));
                                })
        .log("❌ getAllSystemAppData failed: ");
}
