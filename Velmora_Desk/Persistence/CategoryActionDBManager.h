#pragma once

#include "Models/RapidSync.h"
#include "Persistence/DBCentralManager.h"

// Reads and edits single rapid tasks in the tables of RapidTaskDBManager. The device may replace all tasks at any time:
// to copy or change one that is there no more fails.
class CategoryActionDBManager {
public:
    explicit CategoryActionDBManager(DBCentralManager &db) : db(db) {}

    // The user's tasks with this tag, or all of them for 0. Of tasks with the same tag, name and steps, the first.
    Rows<RapidTask> fetchTasks(qint64 userId, qint64 categoryId);
    // The same without their steps.
    Rows<CategoryCreateModel> fetchCategories(qint64 userId, qint64 categoryId);
    Found<CategoryCreateModel> fetchCategoryById(qint64 id, qint64 userId);
    // The task's steps, normalized.
    Rows<RapidActionSequenceModel> fetchActions(qint64 userId, qint64 rapidId);

    // True also when there is no such task.
    bool deleteCategory(qint64 id, qint64 userId);

    // Copies the task with its steps under the next free name, such as "Focus (Copy1)".
    bool duplicateCategory(const CategoryCreateModel &category, qint64 userId);

    // Gives the task this name, tag and steps.
    bool updateCategory(const CategoryCreateModel &category, const QList<SelectedAction> &actions);

private:
    bool isStored(qint64 id, qint64 userId);
    std::optional<QString> nameForCopy(const QString &name, qint64 userId);
    bool deleteActions(qint64 rapidId, qint64 userId);

    DBCentralManager &db;
};
