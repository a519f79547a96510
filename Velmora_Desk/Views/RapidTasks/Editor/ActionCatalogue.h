#pragma once

#include "Models/RapidTasks.h"
#include "State/EntryList.h"
#include "State/Exposed.h"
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
    EXPOSED(EntryList, filteredSystemActions)
    // Each has its `name` and `icon`.
    EXPOSED(EntryList, applications)

public:
    ActionCatalogue(ScreenServices &services, const ApplicationLookup &lookup) : services(services), lookup(lookup) {}

    void loadSystemActions();
    void loadApplications(qint64 userId);
    void reset();

    const QList<RapidActionSequenceModel> &rapidActions() const { return systemActions; }

private:
    void filter();

    ScreenServices &services;
    const ApplicationLookup &lookup;
    QList<RapidActionSequenceModel> systemActions;
    const QPropertyNotifier searching = text.addNotifier([this] { filter(); });
};
