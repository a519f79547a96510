#pragma once

#include "Persistence/SystemAppDBManager.h"

#include <QSet>

// What this computer has, as it was when the question arose: for work off the main thread.
struct ApplicationsHere {
    QSet<qint64> installed;        // ids of the catalogue
    QList<ApplicationData> others; // those that the catalogue does not know
};

// Whether a user's application is installed here.
bool computeApplicationAvailability(qint64 appId, const ApplicationsHere &here, SystemAppDBManager &systemApps,
                                    qint64 userId);
