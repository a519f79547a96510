#pragma once

#include "State/Screen.h"
#include "ViewModels/Applications/ApplicationViewModel.h"
#include "Views/Applications/Adding/AppApplicationDialog.h"
#include "Views/Applications/Details/MacrosSection.h"
#include "Views/Applications/Grid/ShortcutGrid.h"

// The screen on which a person picks an application, arranges its shortcuts and records macros for it.
class ApplicationView : public Screen {
    Q_OBJECT
    PUBLISHED(QVariantMap, selectedApp) // one of `tiles`; empty when none is selected
    PUBLISHED(bool, isExpanded, false)  // the card shows the details of that one
    PUBLISHED(bool, hasTools, false)
    PUBLISHED(bool, isExpandedTools, false)
    PUBLISHED(QString, toolSearch)
    PUBLISHED(bool, showDeleteDialog, false)

    // {id, name, picture, isDimmed}
    EXPOSED(EntryList, tiles)
    // Those that the search finds, as `ShortcutGrid::describe` gives them.
    EXPOSED(EntryList, tools)
    EXPOSED(ApplicationViewModel, viewModel)
    EXPOSED(ShortcutGrid, grid)
    EXPOSED(MacrosSection, macros)
    EXPOSED(AppApplicationDialog, appDialog)

public:
    ApplicationView(ApplicationViewModel::Needs needs, ApplicationAdder &adder);

    void load() override { viewModel.load(); }
    void appear() override { viewModel.synchronize(); }
    void disappear() override { macros.resetCreation(); }

    Q_INVOKABLE void selectApp(qint64 appId);
    Q_INVOKABLE void toggleExpanded();
    Q_INVOKABLE void toggleTools();
    Q_INVOKABLE void confirmDeleteApplication();

private:
    void listApplications();
    void listTools();

    const ApplicationLookup &lookup;
    QPropertyNotifier search = toolSearch.addNotifier([this] { listTools(); });
};
