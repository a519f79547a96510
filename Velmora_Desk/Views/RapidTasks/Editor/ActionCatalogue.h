#pragma once

#include "Models/RapidTasks.h"
#include "State/EntryList.h"
#include "State/Published.h"

class ApplicationLookup;
struct ScreenServices;

// The steps that are ready to be taken: the system's actions and the user's applications.
class ActionCatalogue : public QObject {
    Q_OBJECT
    PUBLISHED(bool, isExpandedSystemAction, false)
    PUBLISHED(bool, isExpandedApplicationSection, false)
    PUBLISHED(QString, text) // searched for among the system's actions

    // Each has its `id` and `name`.
    Q_PROPERTY(EntryList *filteredSystemActions READ filteredSystemActions CONSTANT)
    // Each has its `name` and `icon`.
    Q_PROPERTY(EntryList *applications READ applications CONSTANT)

public:
    ActionCatalogue(ScreenServices &services, const ApplicationLookup &lookup) : services(services), lookup(lookup) {}

    void loadSystemActions();
    void loadApplications();
    void reset();

    const QList<RapidActionSequenceModel> &rapidActions() const { return systemActions; }
    EntryList *filteredSystemActions() { return &found; }
    EntryList *applications() { return &tiles; }

private:
    void filter();

    ScreenServices &services;
    const ApplicationLookup &lookup;
    QList<RapidActionSequenceModel> systemActions;
    EntryList found, tiles;
    const QPropertyNotifier searching = text.addNotifier([this] { filter(); });
};
