#include "Views/Applications/ApplicationView.h"

#include "ViewModels/Personalize/ApplicationLookup.h"
#include "ViewModels/ScreenServices.h"

ApplicationView::ApplicationView(ApplicationViewModel::Needs needs, ApplicationAdder &adder)
    : viewModel(needs), grid(viewModel), macros(viewModel, grid), appDialog(needs.services, adder),
      lookup(needs.lookup) {
    connect(&viewModel, &ApplicationViewModel::changed, this, &ApplicationView::listApplications);
    connect(&viewModel, &ApplicationViewModel::changed, this, &ApplicationView::listTools);
}

void ApplicationView::selectApp(qint64 appId) {
    if (!viewModel.selectApplication(appId))
        return;
    isExpandedTools = false;
    toolSearch = QString();
    macros.setExpanded(false);
    isExpanded = true;
}

void ApplicationView::toggleExpanded() {
    isExpanded = !isExpanded;
    toolSearch = QString();
    macros.resetCreation();
}

void ApplicationView::toggleTools() {
    isExpandedTools = !isExpandedTools;
    macros.selectedMacroID = 0;
}

void ApplicationView::confirmDeleteApplication() {
    if (viewModel.deleteApplication())
        macros.setExpanded(false);
    showDeleteDialog = false;
}

void ApplicationView::listApplications() {
    QVariantMap selectedTile;
    tiles.set(viewModel.applicationIds(), [&](qint64 appId) {
        const QVariantMap tile{{"id", appId},
                               {"name", lookup.applicationName(appId)},
                               {"picture", lookup.loadAppIcon(appId)},
                               {"isDimmed", !viewModel.isApplicationAvailable(appId)}};
        if (viewModel.selectedApp() && viewModel.selectedApp()->id == appId)
            selectedTile = tile;
        return tile;
    });
    selectedApp = selectedTile;
}

void ApplicationView::listTools() {
    QList<ShortcutData> found = viewModel.shortcutsData();
    hasTools = !found.isEmpty();
    found.removeIf([wanted = toolSearch.value().toLower()](const ShortcutData &tool) {
        return !tool.name.toLower().contains(wanted);
    });
    tools.set(found, [this](const ShortcutData &tool) { return grid.describe(tool); });
}
