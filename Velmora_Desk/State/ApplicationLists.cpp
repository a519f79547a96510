/*
 * Splits the installed applications into those that a catalogue knows and the rest, and publishes
 * the lists in `constants`. `refresh` reads in a task of `worker` and hands the result to `main`,
 * which fills the lists and emits the signal. `read` lets each catalogue entry take its best match
 * out of the installed ones; what remains goes to `others`, from which the third list is then
 * fetched.
 */
#include "State/ApplicationLists.h"

#include "Base/Log.h"
#include "Base/Names.h"
#include "Models/Resource.h"

#include <QHash>
#include <QSet>

namespace {

constexpr auto name = "#####----AppConstants----";

QString listText(const QStringList &names) {
    return names.isEmpty() ? QString("[]") : "[\"" + names.join("\", \"") + "\"]";
}

// How well an entry fits an application of the catalogue: 0 for the very same name, 1 for one that resembles it.
std::optional<int> rankOf(const InstalledApplication &entry, const ApplicationData &application) {
    if (entry.names.contains(application.name, Qt::CaseInsensitive))
        return 0;
    // `names` must not be empty here, as first() needs an element.
    const bool isAlike = areAlike(entry.name, application.name) || areAlike(entry.names.first(), application.name);
    return isAlike ? std::optional(1) : std::nullopt;
}

// Those of the catalogue that are here, each with its entry, which is taken out of `installed`.
QList<ApplicationData> takeKnown(const QList<ApplicationData> &catalogue, QList<InstalledApplication> &installed) {
    logLine(name, "📂 Found ", installed.size(), " applications on this computer");
    QList<ApplicationData> found;
    QStringList added, skipped;
    for (ApplicationData application : catalogue) {
        const auto fit = [&](const InstalledApplication &entry) {
            // The lowest tuple wins: first the rank, with 2 for no fit, then the shorter name,
            // then the identifier, so that the order of `installed` doesn't matter. Of two that
            // merely resemble it, a name of 7 characters beats one of 12.
            return std::tuple(rankOf(entry, application).value_or(2), entry.name.size(), entry.identifier);
        };
        const auto entry = std::ranges::min_element(installed, {}, fit);
        // The minimum exists even when nothing fits, so its rank is checked once more.
        const bool isHere = entry != installed.end() && rankOf(*entry, application);
        (isHere ? added : skipped) += application.name;
        if (isHere) {
            application.iconPath = entry->path;
            found += application;
            // No later catalogue entry can take it again. This invalidates `entry`, so its path is
            // copied first.
            installed.erase(entry);
        }
    }
    logLine(name, "✅ Added (", added.size(), "): ", listText(added));
    logLine(name, "❌ Skipped (", skipped.size(), "): ", listText(skipped));
    return found;
}

// By the names that the entries give without a language: only that application gets the id.
QHash<QString, qint64> fixedIds() {
    QHash<QString, qint64> ids;
    const auto entries = loadResourceJSON<QList<OtherApplicationFixedIdEntry>>("otherApplicationIds");
    if (!entries)
        logLine(name, "⚠️ No otherApplicationIds.json found — skipping fixed appId assignment");
    for (const auto &entry : entries.value_or(QList<OtherApplicationFixedIdEntry>()))
        ids.insert(entry.name.toLower(), entry.id);
    return ids;
}

} // namespace

void ApplicationLists::refresh(std::function<void()> completion) {
    worker.post([this, completion = std::move(completion)] {
        // `read()` runs while the capture is built, thus still in the worker's task. If the other
        // applications failed to load, their previous list stays, but the signal and `completion`
        // come all the same.
        main.post([this, completion, lists = read()] {
            constants.defaultApp = lists.known;
            constants.installedApps = lists.installed;
            if (!lists.other.failed())
                constants.allSystemInstalledApp = lists.other;
            Q_EMIT constants.applicationsChanged();
            if (completion)
                completion();
        });
    });
}

ApplicationLists::Lists ApplicationLists::read() {
    Lists lists;
    if (const auto catalogue = loadResourceJSON<ApplicationDataModel>("applicationData"))
        lists.known = catalogue->applications;
    QList<InstalledApplication> installed = installedApplications();
    // What isn't in the menus is dropped before matching, so it can neither fit the catalogue nor
    // count among the rest.
    installed.removeIf([](const InstalledApplication &application) { return !application.isInMenus; });
    lists.installed = takeKnown(lists.known, installed);
    // This needs `installed` after takeKnown has removed its matches, and must come before the
    // fetch, which would otherwise miss these changes.
    keepOthersInStep(lists.installed, installed);
    lists.other = others.fetchAllOtherApplications();
    return lists;
}

// Two applications that are called the same are told apart by their entries.
void ApplicationLists::keepOthersInStep(const QList<ApplicationData> &known, const QList<InstalledApplication> &rest) {
    const QHash<QString, qint64> ids = fixedIds();
    QSet<QString> names;
    for (const ApplicationData &application : known)
        names += application.name.toLower();
    QList<ApplicationData> here;
    for (const InstalledApplication &application : rest) {
        // Case is ignored, and catalogue names count as taken. Of two entries called "Notes" the
        // first keeps its name, and the second with the identifier "b" becomes "Notes (b)".
        const bool isNameTaken = names.contains(application.name.toLower());
        names += application.name.toLower();
        // The id goes by the first name, without the added identifier; a name that isn't listed
        // gets 0.
        here += {.id = ids.value(application.names.first().toLower()),
                 .name = application.name + (isNameTaken ? " (" + application.identifier + ")" : QString()),
                 .iconName = application.iconName,
                 .iconPath = application.path};
    }
    others.keepInStep(here, canReadInstalledApplications());
}
