#include "Persistence/OtherApplicationDBManager.h"

#include <QSet>

namespace {

constexpr qint64 firstOwnId = 1001;
constexpr qint64 largestMappedId = std::numeric_limits<qint32>::max() - 1;

bool isUsable(qint64 appId) { return appId >= 1 && appId <= largestMappedId; }

bool isSameName(const QString &left, const QString &right) { return left.compare(right, Qt::CaseInsensitive) == 0; }

bool areAlike(const QString &left, const QString &right) {
    return !left.isEmpty() && !right.isEmpty() &&
           (left.contains(right, Qt::CaseInsensitive) || right.contains(left, Qt::CaseInsensitive));
}

// Of the applications that are here, and of those that were.
OtherApplicationDBManager::UsedIds givenIds(DBCentralManager &db) {
    return db
        .rows("SELECT appId, name FROM OtherApplications UNION SELECT appId, name FROM FormerApplications;",
              [](const Row &row) { return std::pair(row.integer(0), row.text(1)); })
        .log("❌ Failed to prepare nextAppId query: ");
}

} // namespace

OtherApplicationDBManager::OtherApplicationDBManager(DBCentralManager &db, std::function<UsedIds()> usedIds)
    : db(db), usedIds(std::move(usedIds)) {
    createTable();
}

void OtherApplicationDBManager::createTable() {
    db.run("CREATE TABLE IF NOT EXISTS OtherApplications ("
           "id INTEGER PRIMARY KEY AUTOINCREMENT, appId INTEGER UNIQUE, name TEXT NOT NULL UNIQUE, "
           "iconName TEXT, iconPath TEXT);")
        .log("✅ OtherApplications table created.", nullptr, "❌ Create OtherApplications table error: ");
    db.run("CREATE TABLE IF NOT EXISTS FormerApplications (appId INTEGER UNIQUE, name TEXT NOT NULL UNIQUE);")
        .log(nullptr, "❌ Create FormerApplications table error: ");
}

bool OtherApplicationDBManager::insertOtherApplication(const ApplicationData &application) {
    return db.transaction([&] {
        const std::optional<qint64> appId = chooseAppId(application);
        return appId && db.run("DELETE FROM FormerApplications WHERE name = ?;", application.name) &&
               db.run("INSERT INTO OtherApplications (appId, name, iconName, iconPath) VALUES (?, ?, ?, ?);", appId,
                      application.name, application.iconName, application.iconPath)
                   .log(phrase("✅ Inserted other application: ", application.name, " appId=", *appId),
                        "❌ Insert OtherApplication Failed: ", "❌ Prepare insert OtherApplication failed: ");
    });
}

std::optional<qint64> OtherApplicationDBManager::chooseAppId(const ApplicationData &application) {
    const UsedIds used = usedIds(), given = givenIds(db);
    if (used.failed() || given.failed())
        return std::nullopt;
    QList<qint64> wishes;
    for (const auto &[appId, name] : used + given)
        if (isSameName(name, application.name))
            wishes += appId;
    wishes += application.id;

    for (const qint64 wish : std::as_const(wishes)) {
        const auto isGivenAway = [&](const auto &id) { return id.first == wish && id.second != application.name; };
        const auto meansAnother = [&](const auto &id) {
            return id.first == wish && !id.second.isEmpty() && !areAlike(id.second, application.name);
        };
        if (isUsable(wish) && std::ranges::none_of(given, isGivenAway) && std::ranges::none_of(used, meansAnother))
            return wish;
    }
    return nextAppId();
}

std::optional<qint64> OtherApplicationDBManager::nextAppId() {
    const UsedIds used = usedIds(), given = givenIds(db);
    if (used.failed() || given.failed())
        return std::nullopt;
    QSet<qint64> taken;
    for (const auto &[appId, name] : used + given)
        taken += appId;
    qint64 appId = firstOwnId;
    while (taken.contains(appId))
        ++appId;
    return appId;
}

bool OtherApplicationDBManager::deleteOtherApplication(const QString &name) {
    return db.transaction([&] {
        return db.run("INSERT OR REPLACE INTO FormerApplications SELECT appId, name FROM OtherApplications WHERE name "
                      "= ?;",
                      name) &&
               db.run("DELETE FROM OtherApplications WHERE name = ?;", name)
                   .log(phrase("✅ Deleted other application: ", name),
                        "❌ Failed to delete OtherApplication: ", "❌ Prepare delete OtherApplication failed: ");
    });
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

bool OtherApplicationDBManager::syncAppIds(const IdsByName &appIds) {
    return db.transaction([&] {
        IdsByName stored;
        for (const ApplicationData &application : fetchAllOtherApplications())
            stored.insert(application.name, application.id);
        IdsByName wanted = matchAppIds(appIds, stored.keys());

        // People may know one application by two ids, which two computers have given it: it keeps the one that it has.
        QStringList displaced;
        for (const auto &[appId, usedName] : usedIds()) {
            const QString name = stored.key(appId);
            if (name.isEmpty() || usedName.isEmpty())
                continue;
            if (isSameName(name, usedName))
                wanted.insert(name, appId);
            else if (!wanted.contains(name) && !areAlike(name, usedName))
                displaced += name;
        }

        for (const auto &[name, appId] : wanted.asKeyValueRange())
            if (!reassignAppId(name, appId))
                return false;
        return std::ranges::all_of(displaced, [&](const QString &name) {
            if (appIdForName(name) != stored[name])
                return true;
            const std::optional<qint64> appId = nextAppId();
            return appId && reassignAppId(name, *appId);
        });
    });
}

// In the caller's transaction.
bool OtherApplicationDBManager::reassignAppId(const QString &name, qint64 appId) {
    const auto oldId = appIdForName(name);
    if (!oldId || *oldId == appId)
        return oldId.has_value();
    if (!db.run("DELETE FROM FormerApplications WHERE appId = ?;", appId))
        return false;

    const auto holder = nameForAppId(appId);
    if (!holder) {
        logLine("✅ Reassigned appId: '", name, "' ", *oldId, " -> ", appId);
        return updateAppIdRaw(name, appId);
    }
    // No two rows may have the same id, not even on the way. The holder gets the old id only if nobody uses that.
    if (!updateAppIdRaw(*holder, -(appId + 1)) || !updateAppIdRaw(name, appId))
        return false;
    const std::optional<qint64> otherId = nextAppId();
    if (!otherId || !updateAppIdRaw(*holder, *otherId))
        return false;
    logLine("🔁 Swapped appId: '", name, "' -> ", appId, ", '", *holder, "' -> ", *otherId);
    return true;
}

bool OtherApplicationDBManager::updateAppIdRaw(const QString &name, qint64 appId) {
    return db.run("UPDATE OtherApplications SET appId = ? WHERE name = ?;", appId, name)
        .log(nullptr, phrase("❌ Failed to update appId for ", name, ": "), "❌ Prepare updateAppIdRaw failed: ");
}

QMap<QString, qint64> matchAppIds(const QMap<QString, qint64> &appIds, QStringList applications) {
    applications.sort(Qt::CaseInsensitive);
    QMap<QString, qint64> unmatched = appIds, matched;
    for (const auto fits : {isSameName, areAlike}) {
        for (const QString &name : unmatched.keys()) {
            const auto found = std::ranges::find_if(applications, std::bind_front(fits, name));
            if (found == applications.end() || !isUsable(unmatched[name]))
                continue;
            matched.insert(*found, unmatched.take(name));
            applications.erase(found);
        }
    }
    return matched;
}
