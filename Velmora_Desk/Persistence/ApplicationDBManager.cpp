#include "Persistence/ApplicationDBManager.h"

#include <QHash>

namespace {

// One row for each shortcut, and one for an application without any.
QByteArray selectApplications(const QByteArray &condition) {
    return "SELECT app.userId, app.id, app.applicationId, app.isAvailable, app.pinToDrawer, shortcut.keyCode, "
           "shortcut.type "
           "FROM Applications app LEFT JOIN Shortcuts shortcut "
           "ON shortcut.applicationId = app.id AND shortcut.userId = app.userId " +
           condition + " ORDER BY app.userId, app.id, shortcut.id;";
}

void addRow(QList<ApplicationDBModel> &users, const Row &row) {
    if (users.isEmpty() || users.last().userId != row.integer(0))
        users.emplaceBack().userId = row.integer(0);
    auto &applications = users.last().applications;
    if (applications.isEmpty() || applications.last().id != row.integer(1))
        applications += ApplicationDB{.id = row.integer(1),
                                      .isAvailable = row.flag(3),
                                      .applicationId = row.integer(2),
                                      .pinToDrawer = row.flag(4)};
    if (!row.isNull(5))
        applications.last().shortCuts += ShortcutType{row.integer(5), row.text(6)};
}

bool haveSameContent(const ApplicationDB &one, const ApplicationDB &other) {
    return one.isAvailable == other.isAvailable && one.pinToDrawer == other.pinToDrawer &&
           one.shortCuts == other.shortCuts;
}

} // namespace

ApplicationDBManager::ApplicationDBManager(DBCentralManager &db) : db(db) {
    createTables();
    db.addColumnIfMissing("Applications", "pinToDrawer", "INTEGER DEFAULT 0");
}

void ApplicationDBManager::createTables() {
    db.run("CREATE TABLE IF NOT EXISTS Applications ("
           "id INTEGER PRIMARY KEY AUTOINCREMENT, applicationId INTEGER, userId INTEGER, "
           "isAvailable INTEGER DEFAULT 0, pinToDrawer INTEGER DEFAULT 0, "
           "FOREIGN KEY(userId) REFERENCES Users(id) ON DELETE CASCADE);")
        .log("✅ Applications table created.", nullptr, "❌ Create Applications table error: ");
    db.run("CREATE TABLE IF NOT EXISTS Shortcuts ("
           "id INTEGER PRIMARY KEY AUTOINCREMENT, keyCode INTEGER, type TEXT, applicationId INTEGER, userId INTEGER, "
           "FOREIGN KEY(applicationId) REFERENCES Applications(id) ON DELETE CASCADE, "
           "FOREIGN KEY(userId) REFERENCES Users(id) ON DELETE CASCADE);")
        .log("✅ Shortcuts table created.", nullptr, "❌ Create Shortcuts table error: ");
}

bool ApplicationDBManager::dropTables() {
    const auto drop = [&](const char *sql) {
        return db.run(sql).log(phrase("✅ Dropped table: ", sql), phrase("❌ Failed to drop table: ", sql, " → "));
    };
    return drop("DROP TABLE IF EXISTS Applications;") && drop("DROP TABLE IF EXISTS Shortcuts;");
}

bool ApplicationDBManager::upsertAll(const QList<ApplicationDBModel> &models) {
    const auto storeEach = [&](const auto &store) {
        return std::all_of(models.begin(), models.end(), [&](const ApplicationDBModel &model) {
            return std::all_of(model.applications.begin(), model.applications.end(),
                               [&](const ApplicationDB &application) { return store(application, model.userId); });
        });
    };
    const auto storeTogether = [&] {
        const auto users = fetchAllApplications().log("❌ Upsert prepare failed: ");
        QHash<std::pair<qint64, qint64>, ApplicationDB> known;
        for (const ApplicationDBModel &user : users)
            for (const ApplicationDB &application : user.applications)
                known.insert({user.userId, application.applicationId}, application);
        return !users.failed() && storeEach([&](const ApplicationDB &application, qint64 userId) {
            const auto old = known.constFind({userId, application.applicationId});
            const bool isKnown = old != known.constEnd(), isSame = isKnown && haveSameContent(*old, application);
            known.insert({userId, application.applicationId}, application);
            return isSame || (isKnown ? update(application, userId) : insert(application, userId));
        });
    };
    // Together is many times faster. If one fails, those before it are stored all the same.
    return db.transaction(storeTogether) || storeEach([&](const ApplicationDB &application, qint64 userId) {
               return upsertApplication(application, userId);
           });
}

bool ApplicationDBManager::upsertApplication(const ApplicationDB &application, qint64 userId) {
    return db.transaction([&] {
        const auto row = findRow(application.applicationId, userId).log("❌ Upsert prepare failed: ");
        return !row.failed() && (row ? update(application, userId) : insert(application, userId));
    });
}

bool ApplicationDBManager::updateApplication(const ApplicationDB &application, qint64 userId) {
    return db.transaction([&] { return update(application, userId); });
}

Outcome ApplicationDBManager::updateIsAvailable(qint64 applicationId, qint64 userId, bool isAvailable) {
    return updateFlag("isAvailable", applicationId, userId, isAvailable);
}

Outcome ApplicationDBManager::updatePinToDrawer(qint64 applicationId, qint64 userId, bool pinToDrawer) {
    return updateFlag("pinToDrawer", applicationId, userId, pinToDrawer);
}

Outcome ApplicationDBManager::updateFlag(const QByteArray &column, qint64 applicationId, qint64 userId, bool value) {
    const Outcome outcome = db.run("UPDATE Applications SET " + column + " = ? WHERE applicationId = ? AND userId = ?;",
                                   value, applicationId, userId);
    outcome.log(nullptr, "❌ Failed to update Application: ");
    return outcome;
}

bool ApplicationDBManager::insert(const ApplicationDB &application, qint64 userId) {
    return db.run("INSERT INTO Applications (applicationId, userId, isAvailable, pinToDrawer) VALUES (?, ?, ?, ?);",
                  application.applicationId, userId, application.isAvailable, application.pinToDrawer)
               .log("✅ Inserted application", nullptr, "❌ Insert Application Failed: ") &&
           insertShortcuts(db.lastInsertId(), application.shortCuts, userId);
}

bool ApplicationDBManager::update(const ApplicationDB &application, qint64 userId) {
    const auto row = findRow(application.applicationId, userId).log("❌ Failed to select appId: ");
    return row &&
           db.run("UPDATE Applications SET isAvailable = ?, pinToDrawer = ? WHERE applicationId = ? AND userId = ?;",
                  application.isAvailable, application.pinToDrawer, application.applicationId, userId)
               .log(nullptr, "❌ Failed to update Application: ") &&
           deleteShortcuts(*row, userId)
               .log(nullptr, "❌ Failed to delete shortcuts: ", "❌ Failed to prepare delete: ") &&
           insertShortcuts(*row, application.shortCuts, userId);
}

Found<qint64> ApplicationDBManager::findRow(qint64 applicationId, qint64 userId) {
    return db.value<qint64>("SELECT id FROM Applications WHERE applicationId = ? AND userId = ?;", applicationId,
                            userId);
}

bool ApplicationDBManager::insertShortcuts(qint64 row, const QList<ShortcutType> &shortcuts, qint64 userId) {
    return std::all_of(shortcuts.begin(), shortcuts.end(), [&](const ShortcutType &shortcut) {
        return db
            .run("INSERT INTO Shortcuts (keyCode, type, applicationId, userId) VALUES (?, ?, ?, ?);", shortcut.id,
                 shortcut.type, row, userId)
            .log(nullptr, phrase("❌ Failed to insert shortcut ", shortcut.id, ": "),
                 "❌ Prepare shortcut insert failed: ");
    });
}

Outcome ApplicationDBManager::deleteShortcuts(qint64 row, qint64 userId) {
    return db.run("DELETE FROM Shortcuts WHERE applicationId = ? AND userId = ?;", row, userId);
}

Found<ApplicationDBModel> ApplicationDBManager::fetchApplications(qint64 userId) {
    const auto users = db.collect<ApplicationDBModel>(selectApplications("WHERE app.userId = ?"), addRow, userId)
                           .log("❌ Fetch Applications Failed: ");
    if (users.failed())
        return {.error = users.error};
    return {users.value(0, {.userId = userId})};
}

Rows<ApplicationDBModel> ApplicationDBManager::fetchAllApplications() {
    return db.collect<ApplicationDBModel>(selectApplications(""), addRow);
}

bool ApplicationDBManager::deleteApplication(qint64 applicationId, qint64 userId) {
    return db.transaction([&] {
        const auto row = findRow(applicationId, userId).log("❌ Failed to prepare internal applicationId lookup: ");
        if (row.failed())
            return false;
        if (row && !deleteShortcuts(*row, userId)
                        .log(nullptr, phrase("❌ Failed to delete shortcuts for internal appId ", *row, ": "),
                             "❌ Failed to prepare shortcut delete: "))
            return false;
        return db.run("DELETE FROM Applications WHERE applicationId = ? AND userId = ?;", applicationId, userId)
            .log(phrase("✅ Successfully deleted applicationId ", applicationId, " for userId ", userId),
                 "❌ Failed to delete application: ", "❌ Failed to prepare delete application: ");
    });
}
