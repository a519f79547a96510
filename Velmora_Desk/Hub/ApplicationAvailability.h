#pragma once

#include "Models/Applications.h"
#include "Persistence/DBCentralManager.h"

#include <QSet>

class AppConstants;
struct Tables;

// What this computer has, as it was when the question arose: for work off the main thread.
struct ApplicationsHere {
    explicit ApplicationsHere(const AppConstants &constants);

    // Whether nothing has been found or missed since.
    bool isStill(const AppConstants &constants) const;
    bool hasKnown(qint64 appId) const;

    QList<ApplicationData> installed; // of the catalogue
    QList<ApplicationData> others;    // those that the catalogue does not know
    QSet<QString> namesOfOthers;      // folded
    bool isComplete = false;          // else what is in neither list may be here all the same
};

// Whether a user's application is installed here, if he has `added` these. None when that can't be found out now.
std::optional<bool> computeApplicationAvailability(qint64 appId, const ApplicationsHere &here,
                                                   const Found<SystemAppData> &added);

// Does so for all of the user's applications, and stores what has changed; what can't be found out stays as it was.
// Returns how many have changed, or none when their rows can't be read or changed.
std::optional<int> storeAvailability(qint64 userId, const ApplicationsHere &here, Tables &tables);
