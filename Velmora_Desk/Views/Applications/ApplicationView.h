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
    Q_PROPERTY(EntryList *tiles READ tiles CONSTANT)
    // Those that the search finds, as `ShortcutGrid::describe` gives them.
    Q_PROPERTY(EntryList *tools READ tools CONSTANT)
    Q_PROPERTY(ApplicationViewModel *viewModel READ viewModel CONSTANT)
    Q_PROPERTY(ShortcutGrid *grid READ grid CONSTANT)
    Q_PROPERTY(MacrosSection *macros READ macros CONSTANT)
    Q_PROPERTY(AppApplicationDialog *appDialog READ appDialog CONSTANT)

public:
    ApplicationView(ApplicationViewModel::Needs needs, ApplicationAdder &adder);

    void load() override { model.load(); }
    void appear() override { model.synchronize(); }
    void disappear() override { macrosSection.resetCreation(); }

    EntryList *tiles() { return &applicationTiles; }
    EntryList *tools() { return &foundTools; }
    ApplicationViewModel *viewModel() { return &model; }
    ShortcutGrid *grid() { return &shortcutGrid; }
    MacrosSection *macros() { return &macrosSection; }
    AppApplicationDialog *appDialog() { return &dialog; }

    Q_INVOKABLE void selectApp(qint64 appId);
    Q_INVOKABLE void toggleExpanded();
    Q_INVOKABLE void toggleTools();
    Q_INVOKABLE void confirmDeleteApplication();

private:
    void listApplications();
    void listTools();

    const ApplicationLookup &lookup;
    ApplicationViewModel model;
    ShortcutGrid shortcutGrid{model};
    MacrosSection macrosSection{model, shortcutGrid};
    AppApplicationDialog dialog;
    EntryList applicationTiles, foundTools;
    QPropertyNotifier search = toolSearch.addNotifier([this] { listTools(); });
};
