#include "Persistence/OtherApplicationDBManager.h"

namespace {

constexpr qint64 firstOwnId = 1001;
constexpr qint64 largestMappedId = std::numeric_limits<qint32>::max() - 1;

bool holds(const QString &text, const QString &part) { return !part.isEmpty() && text.contains(part); }

} // namespace

OtherApplicationDBManager::OtherApplicationDBManager(DBCentralManager &db) : db(db) { createTable(); }

void OtherApplicationDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS OtherApplications ("
           "id INTEGER PRIMARY KEY AUTOINCREMENT, appId INTEGER UNIQUE, name TEXT NOT NULL UNIQUE, "
           "iconName TEXT, iconPath TEXT);")
        .log("✅ OtherApplications table created.", nullptr, "❌ Create OtherApplications table error: ");
}

bool OtherApplicationDBManager::insertOtherApplication(const ApplicationData &application) {
    return db.transaction([&] {
        const qint64 appId = nextAppId();
        return db
            .run("INSERT INTO OtherApplications (appId, name, iconName, iconPath) VALUES (?, ?, ?, ?);", appId,
                 application.name, application.iconName, application.iconPath)
            .log(phrase("✅ Inserted other application: ", application.name, " appId=", appId),
                 "❌ Insert OtherApplication Failed: ", "❌ Prepare insert OtherApplication failed: ");
    });
}

qint64 OtherApplicationDBManager::nextAppId() {
    const auto largest =
        db.value<qint64>("SELECT MAX(appId) FROM OtherApplications;").log("❌ Failed to prepare nextAppId query: ");
    return std::max(largest.value_or(0) + 1, firstOwnId);
}

bool OtherApplicationDBManager::deleteOtherApplication(const QString &name) {
    return db.run("DELETE FROM OtherApplications WHERE name = ?;", name)
        .log(phrase("✅ Deleted other application: ", name),
             "❌ Failed to delete OtherApplication: ", "❌ Prepare delete OtherApplication failed: ");
}

Rows<ApplicationData> OtherApplicationDBManager::fetchAllOtherApplications() {
    return db
        .rows("SELECT appId, name, iconName, iconPath FROM OtherApplications ORDER BY name COLLATE NOCASE ASC;",
              [](const Row &row) {
                  return ApplicationData{row.integer(0), row.text(1), row.text(2), row.text(3), {}};
              })
        .log("❌ Fetch OtherApplications Failed: ");
}

Found<qint64> OtherApplicationDBManager::appIdForName(const QString &name) {
    return db.value<qint64>("SELECT appId FROM OtherApplications WHERE name = ?;", name)
        .log("❌ Failed to prepare appId(forName:) lookup: ");
}

Found<QString> OtherApplicationDBManager::nameForAppId(qint64 appId) {
    return db.value<QString>("SELECT name FROM OtherApplications WHERE appId = ?;", appId)
        .log("❌ Failed to prepare name(forAppId:) lookup: ");
}

void OtherApplicationDBManager::syncAppIds(const QMap<QString, qint64> &appIds) {
    QHash<QString, qint64> wanted;
    for (auto entry = appIds.begin(); entry != appIds.end(); ++entry)
        wanted.insert(entry.key().toLower(), entry.value());

    db.transaction([&] {
        const auto applications = fetchAllOtherApplications();
        QStringList stored;
        for (const ApplicationData &application : applications)
            stored += application.name.toLower();

        for (auto entry = wanted.begin(); entry != wanted.end(); ++entry) {
            const QString &name = entry.key();
            const auto isAlike = [&](const QString &other) {
                return !wanted.contains(other) && (holds(other, name) || holds(name, other));
            };
            qsizetype found = stored.indexOf(name);
            if (found < 0)
                found = std::find_if(stored.begin(), stored.end(), isAlike) - stored.begin();
            if (found < stored.size())
                reassignAppId(applications[found].name, entry.value());
        }
        return true;
    });
}

bool OtherApplicationDBManager::reassignAppId(const QString &name, qint64 appId) {
    if (appId < 1 || appId > largestMappedId) {
        logLine("❌ Refused appId ", appId, " for ", name);
        return false;
    }
    return db.transaction([&] {
        const auto oldId = appIdForName(name);
        if (!oldId) {
            logLine("⚠️ reassignAppId — no OtherApplications row found for name: ", name);
            return false;
        }
        if (*oldId == appId)
            return true;

        const auto holder = nameForAppId(appId);
        if (holder && holder->toLower() != name.toLower()) {
            // No two rows may have the same id, not even on the way.
            if (!updateAppIdRaw(name, -(appId + 1)) || !updateAppIdRaw(*holder, *oldId) || !updateAppIdRaw(name, appId))
                return false;
            logLine("🔁 Swapped appId: '", name, "' -> ", appId, ", '", *holder, "' -> ", *oldId);
            return true;
        }
        if (!updateAppIdRaw(name, appId))
            return false;
        logLine("✅ Reassigned appId: '", name, "' ", *oldId, " -> ", appId);
        return true;
    });
}

bool OtherApplicationDBManager::updateAppIdRaw(const QString &name, qint64 appId) {
    return db.run("UPDATE OtherApplications SET appId = ? WHERE name = ?;", appId, name)
        .log(nullptr, phrase("❌ Failed to update appId for ", name, ": "), "❌ Prepare updateAppIdRaw failed: ");
}
