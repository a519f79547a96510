#include "Persistence/OtherApplicationDBManager.h"

#include "Base/Names.h"

#include <QSet>

namespace {

constexpr qint64 firstOwnId = 1001;
constexpr qint64 largestMappedId = std::numeric_limits<qint32>::max() - 1;

bool isUsable(qint64 appId) { return appId >= 1 && appId <= largestMappedId; }

bool isSameEntry(const ApplicationData &left, const ApplicationData &right) {
    return !left.iconPath.isEmpty() && entryIdentifier(left.iconPath) == entryIdentifier(right.iconPath);
}

// What an application is called, in every language, and was called before an upgrade.
class Names {
public:
    Names(const ApplicationData &application, const QList<ApplicationData> &former) : names(application.name) {
        if (const auto entry = readDesktopEntry(application.iconPath))
            names += entry->names;
        for (const ApplicationData &other : former)
            if (isSameEntry(other, application))
                names += other.name;
    }

    bool contain(const QString &name) const { return names.contains(name, Qt::CaseInsensitive); }
    bool resemble(const QString &name) const { return std::ranges::any_of(names, std::bind_front(areAlike, name)); }

private:
    QStringList names;
};

ApplicationData readApplication(const Row &row) { return {row.integer(0), row.text(1), row.text(2), row.text(3), {}}; }

// Gives each id to the application of its name, else to the first that has none yet and whose name resembles that one.
// The result is by the applications' names.
QMap<QString, qint64> matchAppIds(QMap<QString, qint64> appIds, const QList<ApplicationData> &applications,
                                  const QList<ApplicationData> &former) {
    QList<std::pair<QString, Names>> unmatched;
    for (const ApplicationData &application : applications)
        unmatched.emplaceBack(application.name, Names(application, former));
    QMap<QString, qint64> matched;
    for (const auto fits : {&Names::contain, &Names::resemble}) {
        for (const QString &name : appIds.keys()) {
            const auto found = std::ranges::find_if(
                unmatched, [&](const auto &application) { return (application.second.*fits)(name); });
            if (found == unmatched.end() || !isUsable(appIds[name]))
                continue;
            matched.insert(found->first, appIds.take(name));
            unmatched.erase(found);
        }
    }
    return matched;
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
    db.run("CREATE TABLE IF NOT EXISTS FormerApplications "
           "(appId INTEGER UNIQUE, name TEXT NOT NULL UNIQUE, iconPath TEXT);")
        .log(nullptr, "❌ Create FormerApplications table error: ");
}

bool OtherApplicationDBManager::keepInStep(const QList<ApplicationData> &here, bool isComplete) {
    return db.transaction([&] {
        Rows<ApplicationData> missing = fetchAllOtherApplications();
        if (missing.failed())
            return false;
        QList<ApplicationData> changed, added;
        for (ApplicationData application : here) {
            const auto row = std::ranges::find_if(missing, std::bind_front(isSameEntry, application));
            if (row == missing.end()) {
                added += application;
                continue;
            }
            application.id = row->id;
            if (toLine(application) != toLine(*row))
                changed += application;
            missing.erase(row);
        }
        if (isComplete) {
            for (const ApplicationData &application : std::as_const(missing))
                if (!deleteOtherApplication(application.name))
                    return false;
        } else {
            const auto isNameTaken = [&](const ApplicationData &application) {
                return std::ranges::count(missing, application.name, &ApplicationData::name) > 0;
            };
            changed.removeIf(isNameTaken);
            added.removeIf(isNameTaken);
        }
        return describeAnew(changed) &&
               std::ranges::all_of(added, std::bind_front(&OtherApplicationDBManager::insertOtherApplication, this));
    });
}

// In the caller's transaction. Two of them may have changed names, which no two rows may share on the way.
bool OtherApplicationDBManager::describeAnew(const QList<ApplicationData> &applications) {
    // People, their tasks and the device may go on using the old name.
    const auto keepFormerName = [&](const ApplicationData &application) {
        return bool(db.run("INSERT OR REPLACE INTO FormerApplications (appId, name, iconPath) "
                           "SELECT appId, name, iconPath FROM OtherApplications WHERE appId = ? AND name <> ?;",
                           application.id, application.name));
    };
    const auto update = [&](const ApplicationData &application, const QString &name) {
        return bool(db.run("UPDATE OtherApplications SET name = ?, iconName = ?, iconPath = ? WHERE appId = ?;", name,
                           application.iconName, application.iconPath, application.id));
    };
    return std::ranges::all_of(applications, keepFormerName) &&
           std::ranges::all_of(applications, [&](const auto &one) { return update(one, one.iconPath); }) &&
           std::ranges::all_of(applications, [&](const auto &one) { return update(one, one.name); });
}

bool OtherApplicationDBManager::insertOtherApplication(const ApplicationData &application) {
    return db.transaction([&] {
        const std::optional<qint64> appId = chooseAppId(application);
        return appId &&
               db.run("DELETE FROM FormerApplications WHERE appId = ? OR name = ?;", appId, application.name) &&
               db.run("INSERT INTO OtherApplications (appId, name, iconName, iconPath) VALUES (?, ?, ?, ?);", appId,
                      application.name, application.iconName, application.iconPath)
                   .log(phrase("✅ Inserted other application: ", application.name, " appId=", *appId),
                        "❌ Insert OtherApplication Failed: ", "❌ Prepare insert OtherApplication failed: ");
    });
}

std::optional<qint64> OtherApplicationDBManager::chooseAppId(const ApplicationData &application) {
    const UsedIds used = usedIds();
    const Rows<ApplicationData> here = fetchAllOtherApplications(), former = formerApplications();
    if (used.failed() || here.failed() || former.failed())
        return std::nullopt;

    const Names names(application, former);
    QList<qint64> wishes;
    for (const auto &[appId, name] : used)
        if (names.contain(name))
            wishes += appId;
    const auto wasIt = [&](const ApplicationData &other) {
        return isSameEntry(other, application) || other.name == application.name;
    };
    for (const ApplicationData &other : former)
        if (wasIt(other))
            wishes += other.id;
    wishes += application.id;

    for (const qint64 wish : std::as_const(wishes)) {
        const auto wasAnothers = [&](const ApplicationData &other) { return other.id == wish && !wasIt(other); };
        const auto meansAnother = [&](const auto &id) {
            return id.first == wish && !id.second.isEmpty() && !names.resemble(id.second);
        };
        if (isUsable(wish) && !std::ranges::count(here, wish, &ApplicationData::id) &&
            std::ranges::none_of(former, wasAnothers) && std::ranges::none_of(used, meansAnother))
            return wish;
    }
    return nextAppId();
}

std::optional<qint64> OtherApplicationDBManager::nextAppId() {
    const UsedIds used = usedIds();
    const Rows<ApplicationData> here = fetchAllOtherApplications(), former = formerApplications();
    if (used.failed() || here.failed() || former.failed())
        return std::nullopt;
    QSet<qint64> taken;
    for (const auto &[appId, name] : used)
        taken += appId;
    for (const ApplicationData &application : here + former)
        taken += application.id;
    qint64 appId = firstOwnId;
    while (taken.contains(appId))
        ++appId;
    return appId;
}

bool OtherApplicationDBManager::deleteOtherApplication(const QString &name) {
    return db.transaction([&] {
        return db.run("INSERT OR REPLACE INTO FormerApplications (appId, name, iconPath) "
                      "SELECT appId, name, iconPath FROM OtherApplications WHERE name = ?;",
                      name) &&
               db.run("DELETE FROM OtherApplications WHERE name = ?;", name)
                   .log(phrase("✅ Deleted other application: ", name),
                        "❌ Failed to delete OtherApplication: ", "❌ Prepare delete OtherApplication failed: ");
    });
}

Rows<ApplicationData> OtherApplicationDBManager::fetchAllOtherApplications() {
    return db
        .rows("SELECT appId, name, iconName, iconPath FROM OtherApplications ORDER BY name COLLATE NOCASE ASC;",
              readApplication)
        .log("❌ Fetch OtherApplications Failed: ");
}

QList<InstalledApplication> OtherApplicationDBManager::installedApplications() {
    QHash<QString, QStringList> names;
    for (const ApplicationData &known : fetchAllOtherApplications() + formerApplications())
        names[entryIdentifier(known.iconPath)] += known.name;
    QList<InstalledApplication> installed = ::installedApplications();
    for (InstalledApplication &application : installed)
        application.names += names.value(application.identifier);
    return installed;
}

Rows<ApplicationData> OtherApplicationDBManager::formerApplications() {
    return db.rows("SELECT appId, name, '', iconPath FROM FormerApplications;", readApplication)
        .log("❌ Failed to prepare nextAppId query: ");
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
        const Rows<ApplicationData> here = fetchAllOtherApplications(), former = formerApplications();
        IdsByName wanted = matchAppIds(appIds, here, former);

        // People may know one application by two ids, which two computers have given it: it keeps the one that it has.
        QList<ApplicationData> displaced;
        for (const auto &[appId, usedName] : usedIds()) {
            const auto application = std::ranges::find(here, appId, &ApplicationData::id);
            if (application == here.end() || usedName.isEmpty())
                continue;
            const Names names(*application, former);
            if (names.contain(usedName))
                wanted.insert(application->name, appId);
            else if (!wanted.contains(application->name) && !names.resemble(usedName))
                displaced += *application;
        }

        for (const auto &[name, appId] : wanted.asKeyValueRange())
            if (!reassignAppId(name, appId))
                return false;
        return std::ranges::all_of(displaced, [&](const ApplicationData &application) {
            if (appIdForName(application.name) != application.id)
                return true;
            const std::optional<qint64> appId = nextAppId();
            return appId && reassignAppId(application.name, *appId);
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
