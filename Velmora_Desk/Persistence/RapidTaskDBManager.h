#pragma once

#include "Models/RapidSync.h"
#include "Persistence/DBCentralManager.h"

// The rapid tasks of all users, written whole: `categories` has a row for each task, `actions` one for each of its
// steps, `RapidTaskOwners` one for everybody who has or had a task. CategoryActionDBManager reads and edits them.
class RapidTaskDBManager {
public:
    explicit RapidTaskDBManager(DBCentralManager &db);

    void createTables();
    // All but who has had tasks.
    bool dropTables();
    bool forgetOwners();

    // Stores a new task with its steps in their order. Returns its id, which is the given one if that is 1 or more;
    // none when the task can't be stored.
    std::optional<qint64> insertRapidTask(const CategoryCreateModel &category, const QList<SelectedAction> &actions);

    // Whether the user has any task, or had one at some time.
    Found<bool> hasHadTasks(qint64 userId);
    // Gives the user the ready-made tasks, all or none.
    bool insertDefaultTasks(qint64 userId);

    // Stores these tasks in place of all that there are, of every user, or leaves those. No id may be there twice.
    bool replaceAll(const QList<RapidTask> &tasks);
    bool deleteAll();

private:
    DBCentralManager &db;
};

// Stores the row of a new task and gives the task its id.
bool insertCategory(DBCentralManager &db, CategoryCreateModel &category);

// Stores the steps of a task that has its row. `done`, if there is one, begins a console line for each.
bool insertActions(DBCentralManager &db, const CategoryCreateModel &category, const QList<SelectedAction> &actions,
                   const char *done = nullptr);
