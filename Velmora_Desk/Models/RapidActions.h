#pragma once

#include "Models/RapidTasks.h"

// Steps reach the program from the device, the tables, the editors and its own lists, which spell the same thing
// differently. Before one is stored, sent or shown it gets its section's name, both forms of what it does, and a new
// `id`; the rest stays as it is.
RapidActionSequenceModel normalizeRapidAction(const RapidActionSequenceModel &action);
QList<RapidActionSequenceModel> normalizeRapidActionSequence(const QList<RapidActionSequenceModel> &actions);

// The same for rows of the editors, none of which is a drop target then.
QList<SelectedAction> normalizeSelectedActions(const QList<SelectedAction> &actions);

// All that a person can tell two of these steps apart by.
QStringList contentOf(const RapidActionSequenceModel &action);
