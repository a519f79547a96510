#include "Persistence/RapidTaskDBManager.h"

#include "Models/DefaultRapidTasks.h"
#include "Models/RapidActions.h"

RapidTaskDBManager::RapidTaskDBManager(DBCentralManager &db) : db(db) { createTables(); }

void RapidTaskDBManager::createTables() {
    db.run("CREATE TABLE IF NOT EXISTS categories ("
           "Id INTEGER PRIMARY KEY AUTOINCREMENT, UserId INTEGER, RapidTask TEXT, CategoryId INTEGER, "
           "FOREIGN KEY(UserId) REFERENCES Users(id) ON DELETE CASCADE);")
        .log("✅ Categories table created.",
             "❌ Failed to create categories table: ", "❌ Failed to prepare categories table statement: ");
    db.run("CREATE TABLE IF NOT EXISTS actions ("
           "Id TEXT, PositionId INTEGER, UserId INTEGER, RapidId INTEGER, ActionType TEXT, ActionName TEXT, "
           "ActionId INTEGER, ActionShortcut TEXT, ActionShortcutWindows TEXT, "
           "FOREIGN KEY(RapidId) REFERENCES categories(Id) ON DELETE CASCADE, "
           "FOREIGN KEY(UserId) REFERENCES Users(id) ON DELETE CASCADE);")
        .log("✅ Actions table created.",
             "❌ Failed to create actions table: ", "❌ Failed to prepare actions table statement: ");
    db.run("CREATE TABLE IF NOT EXISTS RapidTaskOwners ("
           "userId INTEGER PRIMARY KEY, FOREIGN KEY(userId) REFERENCES Users(id));")
        .log(nullptr, "❌ Create RapidTaskOwners table error: ");
}

bool RapidTaskDBManager::dropTables() {
    return db.run("DROP TABLE IF EXISTS actions;")
               .log("✅ Actions table dropped successfully.", "❌ Failed to drop actions table: ") &&
           db.run("DROP TABLE IF EXISTS categories;")
               .log("✅ Categories table dropped successfully.", "❌ Failed to drop categories table: ");
}

bool RapidTaskDBManager::forgetOwners() {
    return db.run("DELETE FROM RapidTaskOwners;").log(nullptr, "❌ Failed to delete all RapidTaskOwners: ");
}

std::optional<qint64> RapidTaskDBManager::insertRapidTask(const CategoryCreateModel &category,
                                                          const QList<SelectedAction> &actions) {
    CategoryCreateModel task = category;
    const bool stored = db.transaction([&] { return insertCategory(db, task) && insertActions(db, task, actions); });
    return stored ? std::optional(task.id) : std::nullopt;
}

Found<bool> RapidTaskDBManager::hasHadTasks(qint64 userId) {
    return db.value<bool>("SELECT EXISTS(SELECT 1 FROM RapidTaskOwners WHERE userId = ?);", userId)
        .log("❌ Failed to read RapidTaskOwners: ");
}

bool RapidTaskDBManager::insertDefaultTasks(qint64 userId) {
    const auto tasks = defaultRapidTasks(userId);
    const bool isStored = db.transaction([&] {
        return std::ranges::all_of(
            tasks, [&](const RapidTask &task) { return insertRapidTask(task.category, task.actions).has_value(); });
    });
    logLine(isStored ? "✅ Default Rapid Tasks Successfully Created" : "❌ Failed to insert the default tasks");
    return isStored;
}

bool RapidTaskDBManager::replaceAll(const QList<RapidTask> &tasks) {
    return db.transaction([&] {
        return deleteAll() &&
               std::ranges::all_of(
                   thoseWithAnIdFirst(tasks, [](const RapidTask &task) { return task.category.id > 0; }),
                   [&](const RapidTask &task) { return insertRapidTask(task.category, task.actions).has_value(); });
    });
}

bool RapidTaskDBManager::deleteAll() {
    return db.transaction([&] {
        return db.run("DELETE FROM actions;")
                   .log("✅ All actions deleted successfully",
                        "❌ Failed to delete actions: ", "❌ Failed to prepare DELETE actions statement: ") &&
               db.run("DELETE FROM categories;")
                   .log("✅ All categories deleted successfully",
                        "❌ Failed to delete categories: ", "❌ Failed to prepare DELETE categories statement: ");
    });
}

bool insertCategory(DBCentralManager &db, CategoryCreateModel &category) {
    const bool inserted =
        db.run("INSERT INTO categories (Id, UserId, RapidTask, CategoryId) VALUES (?, ?, ?, ?);",
               category.id < 1 ? std::nullopt : std::optional(category.id), category.userId, category.rapidTask,
               category.categoryId)
            .log(nullptr, "❌ Failed to insert category: ", "❌ Failed to prepare category insert statement: ");
    category.id = db.lastInsertId();
    return inserted && db.run("INSERT OR IGNORE INTO RapidTaskOwners VALUES (?);", category.userId)
                           .log(nullptr, "❌ Failed to insert into RapidTaskOwners: ");
}

bool insertActions(DBCentralManager &db, const CategoryCreateModel &category, const QList<SelectedAction> &actions,
                   const char *done) {
    for (const SelectedAction &selected : normalizeSelectedActions(actions)) {
        const RapidActionSequenceModel &action = selected.action;
        const QUuid id = action.Id.value_or(QUuid::createUuid());
        // The line for a failure doesn't name the step: the name can be a text that the user typed.
        if (!db.run("INSERT INTO actions (Id, PositionId, UserId, RapidId, ActionType, ActionName, ActionId, "
                    "ActionShortcut, ActionShortcutWindows) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?);",
                    id, action.PositionId.value_or(0), category.userId, category.id, action.ActionType,
                    action.ActionName, action.ActionId, action.ActionShortcut, action.ActionShortcutWindows)
                 .log(nullptr, "❌ Failed to insert action: ", "❌ Failed to prepare action insert statement: "))
            return false;
        if (done)
            logLine(done, uuidText(id), ", rapidId=", category.id);
    }
    return true;
}
