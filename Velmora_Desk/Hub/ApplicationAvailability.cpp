/*
 * Works out which of a user's applications are installed on this computer and stores the
 * differences. `ApplicationsHere` is a snapshot of the installed lists;
 * `computeApplicationAvailability` checks one ID against it, and `storeAvailability` does so for
 * each of the user's rows. An answer may be missing, which is not the same as "not installed" and
 * leaves the stored value alone.
 */
#include "Hub/ApplicationAvailability.h"

#include "Base/Text.h"
#include "Persistence/Tables.h"
#include "Platform/Programs/InstalledApplications.h"
#include "State/AppConstants.h"

#include <QDir>

namespace {

constexpr qint64 lastCatalogueId = 12;

// Names on both sides of a comparison pass through here, so "Name.app" and "Name" match.
QString normalizeAppName(const QString &name) {
    QString folded = foldedName(name);
    return folded.endsWith(".app") ? folded.chopped(4).trimmed() : folded;
}

} // namespace

// Copying a `QList` only shares its data, so the snapshot is cheap, and later changes to the
// constants don't reach it.
ApplicationsHere::ApplicationsHere(const AppConstants &constants)
    : installed(constants.installedApps), others(constants.allSystemInstalledApp),
      isComplete(canReadInstalledApplications()) {
    for (const ApplicationData &application : std::as_const(others))
        namesOfOthers += normalizeAppName(application.name);
}

bool ApplicationsHere::isStill(const AppConstants &constants) const {
    // Compares the shared storage, not the contents: a list rebuilt with equal entries counts as
    // changed.
    return installed.isSharedWith(constants.installedApps) && others.isSharedWith(constants.allSystemInstalledApp);
}

bool ApplicationsHere::hasKnown(qint64 appId) const {
    return std::ranges::count(installed, appId, &ApplicationData::id) > 0;
}

std::optional<bool> computeApplicationAvailability(qint64 appId, const ApplicationsHere &here,
                                                   const Found<SystemAppData> &added) {
    // A find is certain, but a miss proves something only if the installed applications could be
    // read in full; otherwise the answer stays open.
    const auto unlessUnread = [&here](bool isFound) {
        return isFound || here.isComplete ? std::optional(isFound) : std::nullopt;
    };
    // IDs up to 12 belong to the catalogue and are looked up there alone; 13 and above go on to
    // the other lists.
    if (appId <= lastCatalogueId)
        return unlessUnread(here.hasKnown(appId));
    const auto hasId = [appId](const ApplicationData &application) { return application.id == appId; };
    if (std::ranges::any_of(here.others, hasId))
        return true;

    // The device may know it under an id that another computer gave it.
    if (added.failed())
        return std::nullopt;
    const auto applications = added ? added->systemAppDetails : QList<ApplicationData>();
    const auto application = std::ranges::find_if(applications, hasId);
    // An ID from elsewhere counts as installed if its icon file exists here or its name matches an
    // application found here. The path must be absolute, as a relative one would depend on the
    // working directory.
    return unlessUnread(application != applications.end() &&
                        ((QDir::isAbsolutePath(application->iconPath) && QFileInfo::exists(application->iconPath)) ||
                         here.namesOfOthers.contains(normalizeAppName(application->name))));
}

std::optional<int> storeAvailability(qint64 userId, const ApplicationsHere &here, Tables &tables) {
    const auto rows = tables.applications.fetchApplications(userId);
    const auto added = tables.systemApps.getByUserId(userId);
    if (!rows)
        return std::nullopt;
    int changed = 0;
    for (const ApplicationDB &row : rows->applications) {
        const qint64 appId = row.applicationId;
        // An open answer takes the stored value and so is never written as a change. A failed read
        // of `added` therefore doesn't stop the pass: catalogue IDs can still be settled.
        const bool isHere = computeApplicationAvailability(appId, here, added).value_or(row.isAvailable);
        if (isHere == row.isAvailable)
            continue;
        logLine("#####-----ApplicationAvailability----🔄 appId=", appId, " ", row.isAvailable, " → ", isHere);
        if (!tables.applications.updateIsAvailable(appId, userId, isHere))
            return std::nullopt;
        ++changed;
    }
    return changed;
}
