#include "Persistence/PersonalizeDBManager.h"

namespace {

// The short name of a background, which a wallpaper's file name holds as in "3-wallpaper-Beach.png". A name that is no
// plain one could lead out of the image folder: it gives way to the default.
QString backgroundName(QString name) {
    const QString mark = "-wallpaper-";
    if (const qsizetype start = name.indexOf(mark); start >= 0)
        name.remove(0, start + mark.size());
    if (name.endsWith(".png"))
        name.chop(4);
    return isPlainFileName(name) ? name : "mirror";
}

// The cells of an item are one column: "1,2,5,6".
QString joined(const QList<qint64> &cells) {
    QStringList texts;
    for (const qint64 cell : cells)
        texts += QString::number(cell);
    return texts.join(u',');
}

QList<qint64> split(const QString &text) {
    QList<qint64> cells;
    for (const QString &part : text.split(u',')) {
        bool isNumber;
        const qint64 cell = part.toLongLong(&isNumber);
        if (isNumber)
            cells += cell;
    }
    return cells;
}

// There is a row for each application on an item, and one for an item without any.
void addRow(QList<PersonalizeLayoutModel> &layouts, const Row &row) {
    if (layouts.isEmpty() || layouts.last().id != row.integer(0))
        layouts += PersonalizeLayoutModel{.id = row.integer(0),
                                          .userId = row.integer(1),
                                          .layoutId = split(row.text(2)),
                                          .widgetType = row.text(3),
                                          .widgetSize = row.text(4),
                                          .widgetName = row.text(5)};
    if (!row.isNull(6))
        layouts.last().applications += AppShortcutModel{row.integer(6), row.integer(0), row.integer(7), row.integer(8)};
}

// By the smallest cell, then the larger item first; one without cells comes last.
auto placeOf(const PersonalizeLayoutModel &layout) {
    const auto smallest = std::min_element(layout.layoutId.begin(), layout.layoutId.end());
    return std::pair(smallest == layout.layoutId.end() ? std::numeric_limits<qint64>::max() : *smallest,
                     -layout.layoutId.size());
}

} // namespace

PersonalizeDBManager::PersonalizeDBManager(DBCentralManager &db) : db(db) { createTables(); }

void PersonalizeDBManager::createTables() {
    for (const char *sql : {"CREATE TABLE IF NOT EXISTS PersonalizeMeta ("
                            "id INTEGER PRIMARY KEY AUTOINCREMENT, userId INTEGER, bgImage TEXT, font TEXT, "
                            "FOREIGN KEY(userId) REFERENCES Users(id) ON DELETE CASCADE);",
                            "CREATE TABLE IF NOT EXISTS Layouts ("
                            "id INTEGER PRIMARY KEY AUTOINCREMENT, userId INTEGER, layoutId TEXT, widgetType TEXT, "
                            "widgetSize TEXT, widgetName TEXT, "
                            "FOREIGN KEY(userId) REFERENCES Users(id) ON DELETE CASCADE);",
                            "CREATE TABLE IF NOT EXISTS AppShortcuts ("
                            "id INTEGER PRIMARY KEY AUTOINCREMENT, layoutForeignKey INTEGER, position INTEGER, "
                            "appId INTEGER, "
                            "FOREIGN KEY(layoutForeignKey) REFERENCES Layouts(id) ON DELETE CASCADE);"})
        db.run(sql).log(nullptr, nullptr, "❌ Prepare failed: ");
}

bool PersonalizeDBManager::dropTables() {
    const bool dropped = db.transaction([&] {
        return db.run("DROP TABLE IF EXISTS AppShortcuts;") && db.run("DROP TABLE IF EXISTS Layouts;") &&
               db.run("DROP TABLE IF EXISTS PersonalizeMeta;");
    });
    logLine(dropped ? "✅ Successfully dropped all personalize-related tables."
                    : "❌ Drop operation failed. Rolling back...");
    return dropped;
}

bool PersonalizeDBManager::savePersonalizeData(const QList<PersonalizeDataModel> &models) {
    return db.transaction([&] {
        for (const PersonalizeDataModel &model : models) {
            if (!insertPersonalizeData(model)) {
                logLine("Rolling back insert failure for userId: ", model.userId);
                return false;
            }
        }
        return true;
    });
}

bool PersonalizeDBManager::replace(std::optional<qint64> userId, const QList<PersonalizeDataModel> &models) {
    if (userId)
        logLine("Deleting all personalize data for userId: ", *userId);
    const bool replaced = db.transaction([&] {
        if (!deleteRows(userId)) {
            logLine(userId ? "❌ Deletion failed. Rolling back..." : "❌ Error during deletion. Rolling back...");
            return false;
        }
        return savePersonalizeData(models);
    });
    if (replaced && userId)
        logLine("✅ Successfully deleted personalize data for userId: ", *userId);
    else if (replaced)
        logLine("✅ Successfully deleted all personalize-related data.");
    return replaced;
}

bool PersonalizeDBManager::deleteRows(std::optional<qint64> userId) {
    // Also those of users who have been deleted.
    return db.run("DELETE FROM AppShortcuts "
                  "WHERE ?1 IS NULL OR layoutForeignKey NOT IN (SELECT id FROM Layouts WHERE userId <> ?1);",
                  userId) &&
           db.run("DELETE FROM Layouts WHERE ?1 IS NULL OR userId = ?1;", userId) &&
           db.run("DELETE FROM PersonalizeMeta WHERE ?1 IS NULL OR userId = ?1;", userId);
}

bool PersonalizeDBManager::insertPersonalizeData(const PersonalizeDataModel &model) {
    const auto user = db.value<qint64>("SELECT id FROM Users WHERE id = ?;", model.userId).log("Prepare failed: ");
    return user &&
           db.run("INSERT INTO PersonalizeMeta (userId, bgImage, font) VALUES (?, ?, ?);", model.userId,
                  backgroundName(model.bgImage), model.font)
               .log(nullptr, nullptr, "❌ Prepare failed: ") &&
           std::all_of(model.layouts.begin(), model.layouts.end(),
                       [&](const PersonalizeLayoutModel &layout) { return insertLayout(layout, model.userId); });
}

bool PersonalizeDBManager::insertLayout(const PersonalizeLayoutModel &layout, qint64 userId) {
    if (!db.run("INSERT INTO Layouts (userId, layoutId, widgetType, widgetSize, widgetName) VALUES (?, ?, ?, ?, ?);",
                userId, joined(layout.layoutId), layout.widgetType, layout.widgetSize, layout.widgetName)
             .log(nullptr, "Step failed: ", "Prepare failed: "))
        return false;
    const qint64 id = db.lastInsertId();
    return std::all_of(layout.applications.begin(), layout.applications.end(),
                       [&](const AppShortcutModel &application) {
                           return db
                               .run("INSERT INTO AppShortcuts (layoutForeignKey, position, appId) VALUES (?, ?, ?);",
                                    id, application.position, application.appId)
                               .log(nullptr, nullptr, "❌ Prepare failed: ");
                       });
}

Outcome PersonalizeDBManager::takeUpTaskNumbers() {
    return db.run("UPDATE AppShortcuts SET appId = task.Id "
                  "FROM Layouts item JOIN categories task ON task.UserId = item.userId AND task.RapidTask = widgetName "
                  "WHERE item.id = layoutForeignKey AND widgetType = 'rapidWidget' AND NOT EXISTS "
                  "(SELECT 1 FROM categories known WHERE known.Id = appId AND known.UserId = item.userId);");
}

Outcome PersonalizeDBManager::takeUpTaskNames(qint64 userId) {
    return db.run("UPDATE Layouts SET widgetName = task.RapidTask "
                  "FROM AppShortcuts app JOIN categories task ON task.Id = app.appId AND task.UserId = ?1 "
                  "WHERE Layouts.userId = ?1 AND widgetType = 'rapidWidget' AND app.layoutForeignKey = Layouts.id "
                  "AND widgetName <> task.RapidTask;",
                  userId);
}

Found<PersonalizeDataModel> PersonalizeDBManager::fetchPersonalizeData(qint64 userId) {
    PersonalizeDataModel model{.userId = userId, .bgImage = "mirror", .font = "Roboto"};
    const bool read = db.transaction([&] { // nobody writes between the two reads
        const auto readMeta = [&](const Row &row) {
            model.id = row.integer(0);
            if (!row.isNull(1))
                model.bgImage = backgroundName(row.text(1));
            if (!row.isNull(2))
                model.font = row.text(2);
            return true;
        };
        const auto meta =
            db.row("SELECT id, bgImage, font FROM PersonalizeMeta WHERE userId = ? LIMIT 1;", readMeta, userId)
                .log("❌ Failed to prepare meta query: ");
        const auto layouts =
            db.collect<PersonalizeLayoutModel>(
                  "SELECT item.id, userId, layoutId, widgetType, widgetSize, widgetName, app.id, position, appId "
                  "FROM Layouts item LEFT JOIN AppShortcuts app ON layoutForeignKey = item.id "
                  "WHERE userId = ? ORDER BY item.id, position;",
                  addRow, userId)
                .log("❌ Failed to prepare layout query: ");
        model.layouts = layouts;
        return !meta.failed() && !layouts.failed();
    });
    if (!read)
        return {.error = "the home screen could not be read"};
    std::ranges::stable_sort(model.layouts, {}, placeOf);
    return {model};
}

Rows<PersonalizeDataModel> PersonalizeDBManager::getAllPersonalizeData() {
    const auto users = db.rows("SELECT DISTINCT userId FROM PersonalizeMeta;", [](const Row &row) {
                             return row.integer(0);
                         }).log("❌ Failed to prepare getAllPersonalizeData query: ");
    Rows<PersonalizeDataModel> models{{}, users.error};
    for (const qint64 user : users) {
        const auto model = fetchPersonalizeData(user);
        if (!model)
            return {{}, model.error};
        models += *model;
    }
    return models;
}
