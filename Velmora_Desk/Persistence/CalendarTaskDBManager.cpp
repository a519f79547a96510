/*
 * Keeps calendar tasks as one batch for each user: a new batch replaces the old one inside a
 * transaction, so that a failure leaves the former rows in place.
 */
#include "Persistence/CalendarTaskDBManager.h"

#include <algorithm>

CalendarTaskDBManager::CalendarTaskDBManager(DBCentralManager &db) : db(db) { createTable(); }

void CalendarTaskDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS CalendarTasks ("
           "id INTEGER PRIMARY KEY AUTOINCREMENT, userId INTEGER NOT NULL, taskName TEXT, taskDate TEXT, "
           "taskTime TEXT, FOREIGN KEY(userId) REFERENCES Users(id) ON DELETE CASCADE);")
        .log("✅ CalendarTasks table created.", "❌ Error creating table: ", "❌ prepare failed: ");
}

bool CalendarTaskDBManager::dropTable() {
    return db.run("DROP TABLE IF EXISTS CalendarTasks;").log("🗑️ CalendarTasks table dropped.", "❌ Drop failed: ");
}

bool CalendarTaskDBManager::insertOrUpdateAll(qint64 userId, const QList<TaskDetail> &tasks) {
    const auto insert = [&](const TaskDetail &task) {
        return db
            .run("INSERT INTO CalendarTasks (userId, taskName, taskDate, taskTime) VALUES (?, ?, ?, ?);", userId,
                 task.taskName, task.taskDate, task.taskTime)
            .log(nullptr, "❌ insert step failed: ", "❌ insert prepare failed: ");
    };
    // If the third of five inserts fails, all_of stops there and the rollback brings back the
    // deleted rows. An empty list succeeds and just clears the user's tasks. Stored tasks get new
    // ids each time.
    const bool stored = db.transaction([&] {
        return db.run("DELETE FROM CalendarTasks WHERE userId = ?;", userId)
                   .log(nullptr, nullptr, "❌ deleteByUserId prepare failed: ") &&
               std::ranges::all_of(tasks, insert);
    });
    // The delete writes nothing when its step fails, so this line is what shows it.
    if (!stored)
        logLine("❌ insertOrUpdateAll failed");
    return stored;
}

bool CalendarTaskDBManager::deleteAll() {
    return db.run("DELETE FROM CalendarTasks;").log(nullptr, "❌ deleteAll failed: ");
}
