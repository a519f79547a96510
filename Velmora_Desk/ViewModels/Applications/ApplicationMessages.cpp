#include "ViewModels/Applications/ApplicationMessages.h"

#include "Persistence/Tables.h"
#include "ViewModels/ScreenServices.h"

void sendApplications(ScreenServices &services, QList<ApplicationDBModel> users,
                      const IsApplicationAvailable &isAvailable) {
    // Before the first search, every application would seem to be missing.
    if (!services.constants.defaultApp.isEmpty())
        for (ApplicationDBModel &user : users)
            for (ApplicationDB &row : user.applications)
                row.isAvailable = isAvailable(row.applicationId);
    services.hub.send(ApplicationBTModel{"create", "ApplicationData", users});
}

void sendAllApplicationData(ScreenServices &services, const IsApplicationAvailable &isAvailable) {
    if (services.sync.syncPhase() == DeviceSyncPhase::syncing)
        return;
    if (const auto users = services.tables.applications.fetchAllApplications(); !users.failed())
        sendApplications(services, users, isAvailable);
}
