#include "State/ApplicationLists.h"

#include "Base/Log.h"
#include "Models/Resource.h"

#include <QSet>

namespace {

constexpr auto name = "#####----AppConstants----";

// Whether two names are those of one application: either holds the other, as "zoom.us" holds "Zoom".
bool belongTogether(const QString &left, const QString &right) {
    const QString a = left.toLower(), b = right.toLower();
    return !a.isEmpty() && !b.isEmpty() && (a.contains(b) || b.contains(a));
}

bool holdsOneOf(const QString &candidate, const QList<ApplicationData> &applications) {
    return std::any_of(applications.begin(), applications.end(),
                       [&](const ApplicationData &application) { return belongTogether(candidate, application.name); });
}

QString listText(const QStringList &names) {
    return names.isEmpty() ? QString("[]") : "[\"" + names.join("\", \"") + "\"]";
}

QList<ApplicationData> installedAmong(const QList<ApplicationData> &known,
                                      const QList<InstalledApplication> &installed) {
    logLine(name, "📂 Found ", installed.size(), " applications on this computer");
    QList<ApplicationData> found;
    QStringList added, skipped;
    for (const ApplicationData &application : known) {
        const bool isHere = std::any_of(installed.begin(), installed.end(), [&](const InstalledApplication &candidate) {
            return belongTogether(candidate.name, application.name);
        });
        if (isHere)
            found += application;
        (isHere ? added : skipped) += application.name;
    }
    logLine(name, "✅ Added (", added.size(), "): ", listText(added));
    logLine(name, "❌ Skipped (", skipped.size(), "): ", listText(skipped));
    return found;
}

// By the names of these applications.
QMap<QString, qint64> fixedIdsOf(const QStringList &applications) {
    const auto entries = loadResourceJSON<QList<OtherApplicationFixedIdEntry>>("otherApplicationIds");
    if (!entries) {
        logLine(name, "⚠️ No otherApplicationIds.json found — skipping fixed appId assignment");
        return {};
    }
    QMap<QString, qint64> ids;
    for (const OtherApplicationFixedIdEntry &entry : *entries)
        ids.insert(entry.name, entry.id);
    logLine(name, "✅ Applied ", ids.size(), " fixed appId mapping(s) to OtherApplications");
    return matchAppIds(ids, applications);
}

} // namespace

void ApplicationLists::refresh(std::function<void()> completion) {
    worker.post([this, completion = std::move(completion)] {
        main.post([this, completion, lists = read()] {
            constants.defaultApp = lists.known;
            constants.installedApps = lists.installed;
            constants.allSystemInstalledApp = lists.other;
            Q_EMIT constants.applicationsChanged();
            if (completion)
                completion();
        });
    });
}

ApplicationLists::Lists ApplicationLists::read() {
    const auto catalogue = loadResourceJSON<ApplicationDataModel>("applicationData");
    const QList<ApplicationData> known = catalogue ? catalogue->applications : QList<ApplicationData>();

    QList<InstalledApplication> installed = installedApplications();
    installed.removeIf([](const InstalledApplication &application) { return !application.isInMenus; });

    Lists lists{.known = known, .installed = installedAmong(known, installed)};
    keepOthersInStep(known, installed);
    lists.other = others.fetchAllOtherApplications();
    return lists;
}

// The table of other applications holds exactly those that are installed and not in the catalogue.
void ApplicationLists::keepOthersInStep(const QList<ApplicationData> &known,
                                        const QList<InstalledApplication> &installed) {
    const Rows<ApplicationData> stored = others.fetchAllOtherApplications();
    if (stored.failed())
        return;
    QSet<QString> storedNames, seen;
    for (const ApplicationData &application : stored)
        storedNames += application.name;

    QMap<QString, InstalledApplication> found;
    for (const InstalledApplication &application : installed) {
        const QString key = application.name.toLower();
        if (!seen.contains(key) && !holdsOneOf(application.name, known))
            found.insert(application.name, application);
        seen += key;
    }

    const QMap<QString, qint64> fixedIds = fixedIdsOf(found.keys());
    for (const InstalledApplication &application : std::as_const(found)) {
        if (!storedNames.contains(application.name) &&
            !others.insertOtherApplication({.id = fixedIds.value(application.name),
                                            .name = application.name,
                                            .iconName = application.iconName,
                                            .iconPath = application.path}))
            break;
    }
    if (canReadInstalledApplications()) {
        for (const ApplicationData &application : stored)
            if (!seen.contains(application.name.toLower()))
                others.deleteOtherApplication(application.name);
    }
}
