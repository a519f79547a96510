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

RapidActionSequenceModel readAction(const Row &row) {
    const QUuid id = QUuid::fromString(row.text(0));
    return normalizeRapidAction({.Id = id.isNull() ? QUuid::createUuid() : id,
                                 .PositionId = row.integer(1),
                                 .UserId = row.integer(2),
                                 .RapidId = row.integer(3),
                                 .ActionType = row.text(4),
                                 .ActionName = row.text(5),
                                 .ActionId = row.isNull(6) ? std::nullopt : std::optional(row.integer(6)),
                                 .ActionShortcut = row.text(7),
                                 .ActionShortcutWindows = row.text(8)});
}

} // namespace

Rows<CategoryCreateModel> CategoryActionDBManager::fetchCategories(qint64 userId, qint64 categoryId) {
    auto tasks = db.rows("SELECT * FROM categories WHERE UserId = ? AND ? IN (0, CategoryId) ORDER BY Id;",
                         readCategory, userId, categoryId)
                     .log("❌ Failed to prepare categories query: ");
    QSet<std::pair<qint64, QString>> known;
    tasks.removeIf([&](const CategoryCreateModel &task) {
        const qsizetype before = known.size();
        known.insert({task.categoryId, foldedName(task.rapidTask)});
        return known.size() == before;
    });
    return tasks;
}

Found<CategoryCreateModel> CategoryActionDBManager::fetchCategoryById(qint64 id, qint64 userId) {
    return db.row("SELECT * FROM categories WHERE Id = ? AND UserId = ?;", readCategory, id, userId)
        .log("❌ Failed to prepare fetchCategoryById query: ");
}

Rows<RapidActionSequenceModel> CategoryActionDBManager::fetchActions(qint64 userId, qint64 rapidId) {
    return db
        .rows("SELECT * FROM actions WHERE UserId = ? AND RapidId = ? ORDER BY rowid;", readAction, userId, rapidId)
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
    return db.transaction([&] {
        const auto name = nameForCopy(category.rapidTask, userId);
        const auto actions = fetchActions(userId, category.id);
        if (!isStored(category.id, userId) || !name || actions.failed())
            return false;

        CategoryCreateModel copy{.userId = userId, .rapidTask = *name, .categoryId = category.categoryId};
        if (!insertCategory(db, copy))
            return false;
        logLine("✅ Copied category: new id=", copy.id, ", userId=", userId, ", name=", *name);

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

bool CategoryActionDBManager::isStored(qint64 id, qint64 userId) {
    const bool stored = fetchCategoryById(id, userId).has_value();
    if (!stored)
        logLine("❌ No such category: id=", id, ", userId=", userId);
    return stored;
}

std::optional<QString> CategoryActionDBManager::nameForCopy(const QString &name, qint64 userId) {
    static const QRegularExpression copySuffix(R"(\s*\(Copy\d+\)$)");
    const QString base = QString(name).remove(copySuffix);
    const auto taken =
        db.rows(
              "SELECT RapidTask FROM categories WHERE UserId = ?;", [](const Row &row) { return row.text(0); }, userId)
            .log("❌ Failed to prepare name check query: ");
    if (taken.failed())
        return std::nullopt;
    for (int number = 1;; ++number) {
        const QString candidate = base + " (Copy" + QString::number(number) + ')';
        if (!taken.contains(candidate))
            return candidate;
    }
}

bool CategoryActionDBManager::deleteActions(qint64 rapidId, qint64 userId) {
    return db.run("DELETE FROM actions WHERE RapidId = ? AND UserId = ?;", rapidId, userId)
        .log(phrase("✅ Deleted existing actions for rapidId=", rapidId),
             "❌ Failed to delete existing actions: ", "❌ Failed to prepare delete actions statement: ");
}
