/*
 * Reads, copies, changes and deletes single tasks, each a row of `categories` with its steps in
 * `actions`. Reading joins the two tables and folds the rows into tasks, leaving out those that
 * look the same as an earlier one. The edits run in a transaction, as they touch both tables, and
 * check through isStored where a missing task has to count as a failure. Columns are read by
 * position from SELECT *, so the code depends on their order in the tables.
 */
#include "Persistence/CategoryActionDBManager.h"

#include "Base/Text.h"
#include "Models/RapidActions.h"
#include "Persistence/RapidTaskDBManager.h"

#include <QRegularExpression>
#include <QSet>

namespace {

CategoryCreateModel readCategory(const Row &row) {
    return {.id = row.integer(0), .userId = row.integer(1), .rapidTask = row.text(2), .categoryId = row.integer(3)};
}

// From the columns of `actions` that begin at `first`.
RapidActionSequenceModel readAction(const Row &row, int first) {
    // A text that is no UUID gives a null id, and the step gets a fresh one. That isn't written
    // back, so the next read makes up another.
    const QUuid id = QUuid::fromString(row.text(first));
    return normalizeRapidAction(
        {.Id = id.isNull() ? QUuid::createUuid() : id,
         .PositionId = row.integer(first + 1),
         .UserId = row.integer(first + 2),
         .RapidId = row.integer(first + 3),
         .ActionType = row.text(first + 4),
         .ActionName = row.text(first + 5),
         .ActionId = row.isNull(first + 6) ? std::nullopt : std::optional(row.integer(first + 6)),
         .ActionShortcut = row.text(first + 7),
         .ActionShortcutWindows = row.text(first + 8)});
}

// A row has a task's columns, and then those of one of its steps, if it has any.
void addStep(QList<RapidTask> &tasks, const Row &row) {
    // The task takes columns 0 to 3, so the step's RapidId is column 4 + 3 = 7. The join matches
    // on it, so it is NULL just where a task has no steps. Comparing with the last task is enough
    // because the query sorts by the task's id.
    constexpr int firstOfStep = 4, rapidId = firstOfStep + 3;
    if (tasks.isEmpty() || tasks.last().category.id != row.integer(0))
        tasks += RapidTask{readCategory(row)};
    if (!row.isNull(rapidId))
        tasks.last().actions += SelectedAction{.action = readAction(row, firstOfStep)};
}

// All that a person can tell two tasks apart by.
QStringList contentOf(const RapidTask &task) {
    QStringList content{QString::number(task.category.categoryId), foldedName(task.category.rapidTask)};
    for (const SelectedAction &step : task.actions)
        content += contentOf(step.action);
    return content;
}

} // namespace

Rows<RapidTask> CategoryActionDBManager::fetchTasks(qint64 userId, qint64 categoryId) {
    // With 0 the IN test holds for each task of the user; with 5 it holds for those tagged 5.
    auto tasks = db.collect<RapidTask>("SELECT * FROM categories c "
                                       "LEFT JOIN actions a ON a.RapidId = c.Id AND a.UserId = c.UserId "
                                       "WHERE c.UserId = ? AND ? IN (0, c.CategoryId) ORDER BY c.Id, a.rowid;",
                                       addStep, userId, categoryId)
                     .log("❌ Failed to prepare categories query: ");
    QSet<QStringList> known;
    // A set that hasn't grown already knew this content. The tasks come in the order of their ids,
    // so the lowest id stays. The others are still in the table: once the one shown is deleted,
    // the next of them appears.
    tasks.removeIf([&](const RapidTask &task) {
        const qsizetype before = known.size();
        known.insert(contentOf(task));
        return known.size() == before;
    });
    return tasks;
}

Rows<CategoryCreateModel> CategoryActionDBManager::fetchCategories(qint64 userId, qint64 categoryId) {
    // The steps are needed here although they are dropped: two tasks with the same name and tag
    // but other steps both belong in the list.
    const Rows<RapidTask> tasks = fetchTasks(userId, categoryId);
    Rows<CategoryCreateModel> categories{{}, tasks.error};
    for (const RapidTask &task : tasks)
        categories += task.category;
    return categories;
}

Found<CategoryCreateModel> CategoryActionDBManager::fetchCategoryById(qint64 id, qint64 userId) {
    return db.row("SELECT * FROM categories WHERE Id = ? AND UserId = ?;", readCategory, id, userId)
        .log("❌ Failed to prepare fetchCategoryById query: ");
}

Rows<RapidActionSequenceModel> CategoryActionDBManager::fetchActions(qint64 userId, qint64 rapidId) {
    return db
        .rows(
            "SELECT * FROM actions WHERE UserId = ? AND RapidId = ? ORDER BY rowid;",
            [](const Row &row) { return readAction(row, 0); }, userId, rapidId)
        .log("❌ Failed to prepare actions query: ");
}

bool CategoryActionDBManager::deleteCategory(qint64 id, qint64 userId) {
    return db.transaction([&] {
        return deleteActions(id, userId) &&
               db.run("DELETE FROM categories WHERE Id = ? AND UserId = ?;", id, userId)
                   .log(phrase("✅ Category deleted: id=", id, ", userId=", userId),
                        "❌ Failed to delete category: ", "❌ Failed to prepare delete category statement: ");
    });
}

bool CategoryActionDBManager::duplicateCategory(const CategoryCreateModel &category, qint64 userId) {
    // The free name, the stored steps and the inserts share one transaction, so no other thread
    // can take the name in between. Name and tag come from `category`, the steps from the
    // database; if these can't be read, there is no copy rather than one without steps.
    return db.transaction([&] {
        const auto name = nameForCopy(category.rapidTask, userId);
        const auto actions = fetchActions(userId, category.id);
        if (!isStored(category.id, userId) || !name || actions.failed())
            return false;

        CategoryCreateModel copy{.userId = userId, .rapidTask = *name, .categoryId = category.categoryId};
        if (!insertCategory(db, copy))
            return false;
        logLine("✅ Copied category: new id=", copy.id, ", userId=", userId);

        QList<SelectedAction> steps;
        for (const RapidActionSequenceModel &action : actions) {
            steps += SelectedAction{.action = action};
            steps.last().action.Id.reset(); // it gets one of its own
        }
        return insertActions(db, copy, steps, "✅ Copied action: new id=");
    });
}

bool CategoryActionDBManager::updateCategory(const CategoryCreateModel &category,
                                             const QList<SelectedAction> &actions) {
    // An UPDATE that matches no row succeeds too, so without isStored the steps would be inserted
    // for a task that isn't there. The old steps have to go before the new ones come, as
    // deleteActions removes all of the task's steps.
    return db.transaction([&] {
        return isStored(category.id, category.userId) &&
               db.run("UPDATE categories SET RapidTask = ?, CategoryId = ? WHERE Id = ? AND UserId = ?;",
                      category.rapidTask, category.categoryId, category.id, category.userId)
                   .log(phrase("✅ Updated category: id=", category.id, ", userId=", category.userId),
                        "❌ Failed to update category: ", "❌ Failed to prepare update category statement: ") &&
               deleteActions(category.id, category.userId) &&
               insertActions(db, category, actions, "✅ Inserted action: id=");
    });
}

// A read that failed counts as not stored, so the edits stop there as well.
bool CategoryActionDBManager::isStored(qint64 id, qint64 userId) {
    const bool stored = fetchCategoryById(id, userId).has_value();
    if (!stored)
        logLine("❌ No such category: id=", id, ", userId=", userId);
    return stored;
}

// An ending such as "(Copy1)" is cut off first: a copy of "Focus (Copy1)" becomes "Focus (Copy2)",
// or a higher number if that is taken. Gaps are filled from 1 up, and the user's tasks of all tags
// count.
std::optional<QString> CategoryActionDBManager::nameForCopy(const QString &name, qint64 userId) {
    static const QRegularExpression copySuffix(R"(\s*\(Copy\d+\)$)");
    const QString base = QString(name).remove(copySuffix);
    const auto taken = db.rows(
                             "SELECT RapidTask FROM categories WHERE UserId = ?;",
                             [](const Row &row) { return foldedName(row.text(0)); }, userId)
                           .log("❌ Failed to prepare name check query: ");
    // The list is empty after a failed read, and each name would pass for free.
    if (taken.failed())
        return std::nullopt;
    for (int number = 1;; ++number) {
        const QString candidate = base + " (Copy" + QString::number(number) + ')';
        if (!taken.contains(foldedName(candidate)))
            return candidate;
    }
}

// True also for a task without steps. Call it inside a transaction, since the task is left without
// its steps until the caller goes on.
bool CategoryActionDBManager::deleteActions(qint64 rapidId, qint64 userId) {
    return db.run("DELETE FROM actions WHERE RapidId = ? AND UserId = ?;", rapidId, userId)
        .log(phrase("✅ Deleted existing actions for rapidId=", rapidId),
             "❌ Failed to delete existing actions: ", "❌ Failed to prepare delete actions statement: ");
}
