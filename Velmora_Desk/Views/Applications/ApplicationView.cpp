#include "Views/Applications/ApplicationView.h"

#include "ViewModels/Personalize/ApplicationLookup.h"
#include "ViewModels/ScreenServices.h"

ApplicationView::ApplicationView(ApplicationViewModel::Needs needs, ApplicationAdder &adder)
    : lookup(needs.lookup), model(needs), dialog(needs.services, adder) {
    connect(&model, &ApplicationViewModel::changed, this, &ApplicationView::listApplications);
    connect(&model, &ApplicationViewModel::changed, this, &ApplicationView::listTools);
}

void ApplicationView::selectApp(qint64 appId) {
    if (!model.selectApplication(appId))
        return;
    isExpandedTools = false;
    toolSearch = QString();
    macrosSection.setExpanded(false);
    isExpanded = true;
}

void ApplicationView::toggleExpanded() {
    isExpanded = !isExpanded;
    toolSearch = QString();
    macrosSection.resetCreation();
}

void ApplicationView::toggleTools() {
    isExpandedTools = !isExpandedTools;
    macrosSection.selectedMacroID = 0;
}

void ApplicationView::confirmDeleteApplication() {
    if (model.deleteApplication())
        macrosSection.setExpanded(false);
    showDeleteDialog = false;
}

void ApplicationView::listApplications() {
    QVariantMap selectedTile;
    applicationTiles.set(model.applicationIds(), [&](qint64 appId) {
        const QVariantMap tile{{"id", appId},
                               {"name", lookup.applicationName(appId)},
                               {"picture", lookup.loadAppIcon(appId)},
                               {"isDimmed", !model.isApplicationAvailable(appId)}};
        if (model.selectedApp() && model.selectedApp()->id == appId)
            selectedTile = tile;
        return tile;
    });
    selectedApp = selectedTile;
}

void ApplicationView::listTools() {
    QList<ShortcutData> found = model.shortcutsData();
    hasTools = !found.isEmpty();
    found.removeIf([wanted = toolSearch.value().toLower()](const ShortcutData &tool) {
        return !tool.name.toLower().contains(wanted);
    });
    foundTools.set(found, [this](const ShortcutData &tool) { return shortcutGrid.describe(tool); });
}
