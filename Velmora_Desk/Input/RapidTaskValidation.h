#pragma once

#include "Models/RapidTasks.h"
#include "Platform/Programs/InstalledApplications.h"

// Says why a rapid task can't run on this computer, by the first step that can't; empty when it can.
QString validateRapidActions(QList<RapidActionSequenceModel> actions, const QList<InstalledApplication> &installed);
