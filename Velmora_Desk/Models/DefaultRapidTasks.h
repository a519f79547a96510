#pragma once

#include "Models/RapidSync.h"

// The rapid tasks that every user begins with, not stored yet.
QList<RapidTask> defaultRapidTasks(qint64 userId);
