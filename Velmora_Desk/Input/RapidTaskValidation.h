#pragma once

#include "Models/RapidTasks.h"
#include "Platform/Programs/InstalledApplications.h"

// What the person is told when the application or function of this step isn't here.
QString notAvailableHere(const RapidActionSequenceModel &action);

// Says why a rapid task can't run on this computer, by the first step that can't; empty when it can.
QString validateRapidActions(QList<RapidActionSequenceModel> actions, const QList<InstalledApplication> &installed);
