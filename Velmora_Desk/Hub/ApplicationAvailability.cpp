#include "Hub/ApplicationAvailability.h"

#include "Base/Text.h"
#include "Persistence/Tables.h"
#include "Platform/Programs/InstalledApplications.h"
#include "State/AppConstants.h"

#include <QDir>

namespace {

constexpr qint64 lastCatalogueId = 12;

QString normalizeAppName(const QString &name) {
    QString folded = foldedName(name);
    return folded.endsWith(".app") ? folded.chopped(4).trimmed() : folded;
}

} // namespace

ApplicationsHere::ApplicationsHere(const AppConstants &constants) : others(constants.allSystemInstalledApp) {
    for (const ApplicationData &application : constants.installedApps)
        installed += application.id;
}

std::optional<bool> computeApplicationAvailability(qint64 appId, const ApplicationsHere &here, Tables &tables,
                                                   qint64 userId) {
    // One that wasn't found may be here all the same.
    const auto unlessUnread = [](bool isFound) {
        return isFound || canReadInstalledApplications() ? std::optional(isFound) : std::nullopt;
    };
    if (appId <= lastCatalogueId)
        return unlessUnread(here.installed.contains(appId));
    const auto hasId = [appId](const ApplicationData &application) { return application.id == appId; };
    if (std::ranges::any_of(here.others, hasId))
        return true;

    // The device may know it under an id that another computer gave it.
    const auto added = tables.systemApps.getByUserId(userId);
    if (added.failed())
        return std::nullopt;
    const auto applications = added ? added->systemAppDetails : QList<ApplicationData>();
    const auto application = std::ranges::find_if(applications, hasId);
    return unlessUnread(
        application != applications.end() &&
        ((QDir::isAbsolutePath(application->iconPath) && QFileInfo::exists(application->iconPath)) ||
         std::ranges::any_of(here.others, [name = normalizeAppName(application->name)](const auto &other) {
             return normalizeAppName(other.name) == name;
         })));
}

bool storeAvailability(qint64 userId, const ApplicationsHere &here, Tables &tables) {
    const auto rows = tables.applications.fetchApplications(userId);
    return rows && std::ranges::all_of(rows->applications, [&](const ApplicationDB &row) {
               const qint64 appId = row.applicationId;
               const bool isHere =
                   computeApplicationAvailability(appId, here, tables, userId).value_or(row.isAvailable);
               if (isHere == row.isAvailable)
                   return true;
               logLine("#####-----ApplicationAvailability----🔄 appId=", appId, " ", row.isAvailable, " → ", isHere);
               return bool(tables.applications.updateIsAvailable(appId, userId, isHere));
           });
}
