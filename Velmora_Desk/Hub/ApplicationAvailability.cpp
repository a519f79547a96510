#include "Hub/ApplicationAvailability.h"

#include "Base/Text.h"

#include <QDir>

namespace {

constexpr qint64 lastCatalogueId = 12;

QString normalizeAppName(const QString &name) {
    QString folded = foldedName(name);
    return folded.endsWith(".app") ? folded.chopped(4).trimmed() : folded;
}

} // namespace

bool computeApplicationAvailability(qint64 appId, const ApplicationsHere &here, SystemAppDBManager &systemApps,
                                    qint64 userId) {
    if (appId <= lastCatalogueId)
        return here.installed.contains(appId);
    const auto hasId = [appId](const ApplicationData &application) { return application.id == appId; };
    if (std::ranges::any_of(here.others, hasId))
        return true;

    // The device may know it under an id that another computer gave it.
    const auto added = systemApps.getByUserId(userId);
    if (!added)
        return false;
    const auto application = std::ranges::find_if(added->systemAppDetails, hasId);
    return application != added->systemAppDetails.end() &&
           ((QDir::isAbsolutePath(application->iconPath) && QFileInfo::exists(application->iconPath)) ||
            std::ranges::any_of(here.others, [name = normalizeAppName(application->name)](const auto &other) {
                return normalizeAppName(other.name) == name;
            }));
}
