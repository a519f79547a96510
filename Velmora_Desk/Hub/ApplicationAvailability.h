#pragma once

#include "Models/Applications.h"

#include <QSet>

class AppConstants;
struct Tables;

// What this computer has, as it was when the question arose: for work off the main thread.
struct ApplicationsHere {
    explicit ApplicationsHere(const AppConstants &constants);

    QSet<qint64> installed;        // ids of the catalogue
    QList<ApplicationData> others; // those that the catalogue does not know
};

// Whether a user's application is installed here. None when that can't be found out now.
std::optional<bool> computeApplicationAvailability(qint64 appId, const ApplicationsHere &here, Tables &tables,
                                                   qint64 userId);

// Does so for all of the user's applications, and stores what has changed; what can't be found out stays as it was.
// False when their rows can't be read or changed.
bool storeAvailability(qint64 userId, const ApplicationsHere &here, Tables &tables);
