/*
 * Inserts the ready-made tasks and reports them as changed within one transaction; each step runs
 * only if the one before it has succeeded.
 */
#include "Hub/DefaultRapidTasksManager.h"

#include "Base/Log.h"

void DefaultRapidTasksManager::createDefaultTasks() {
    if (sync.syncPhase() == DeviceSyncPhase::syncing)
        return;
    const auto userId = constants.currentUserId();
    if (!userId)
        return logLine("❌ Validation failed: Missing userId");
    tables.db.transaction([&] {
        return tables.rapidTasks.hasHadTasks(*userId) == false && tables.rapidTasks.insertDefaultTasks(*userId) &&
               settingsPush.changed("RapidData", *userId);
    });
}
