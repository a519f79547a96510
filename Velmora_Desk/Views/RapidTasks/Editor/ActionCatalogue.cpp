/*
 * Fills the two lists of ready-made steps. The system's actions are kept whole in `systemActions`,
 * and `filter` picks from them what is shown, again whenever the search text changes. The
 * applications are matched once per load and are not searched.
 */
#include "Views/RapidTasks/Editor/ActionCatalogue.h"

#include "Models/RapidActions.h"
#include "Models/Resource.h"
#include "ViewModels/Personalize/ApplicationLookup.h"
#include "ViewModels/ScreenServices.h"

void ActionCatalogue::loadSystemActions() {
    if (const auto data = loadResourceJSON<RapidActionsData>("rapidSystemActions"))
        systemActions = normalizeRapidActionSequence(data->rapidActions);
    filter();
}

// Lists the user's applications that this computer has.
void ActionCatalogue::loadApplications(qint64 userId) {
    const AppConstants &constants = services.constants;
    const QList<ApplicationData> here = constants.installedApps + constants.allSystemInstalledApp;
    const auto rows = services.tables.applications.fetchApplications(userId);
    // A failed read keeps the former list.
    if (!rows)
        return;
    QList<QVariantMap> entries;
    for (const ApplicationDB &row : rows->applications) {
        // The row gives only the id; name and icon come from the installed application. Rows
        // without one are left out.
        if (const auto found = std::ranges::find(here, row.applicationId, &ApplicationData::id); found != here.end())
            entries += QVariantMap{{"name", found->name}, {"icon", lookup.loadAppIcon(found->id)}};
    }
    applications.set(entries);
}

void ActionCatalogue::reset() {
    isExpandedSystemAction = false;
    isExpandedApplicationSection = false;
    text = QString();
}

void ActionCatalogue::filter() {
    QList<QVariantMap> entries;
    for (const RapidActionSequenceModel &action : std::as_const(systemActions)) {
        // An empty search text is contained in every name, so it lists all actions.
        if (action.ActionName.contains(text.value(), Qt::CaseInsensitive))
            entries += QVariantMap{{"id", QString(uuidText(action.id))}, {"name", action.ActionName}};
    }
    filteredSystemActions.set(entries);
}
