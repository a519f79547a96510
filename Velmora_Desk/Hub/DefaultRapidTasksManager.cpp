#include "Hub/DefaultRapidTasksManager.h"

#include "Base/Log.h"

void DefaultRapidTasksManager::createDefaultTasks() {
    if (sync.syncPhase() == DeviceSyncPhase::syncing)
        return;
    const auto userId = constants.currentUserId();
    if (!userId)
        return logLine("❌ Validation failed: Missing userId");
    const QString marker = markerOf(*userId);
    if (preferences.value<bool>(marker))
        return logLine("✅ Default tasks already created for user ", *userId);

    const auto seeding = tasks.insertDefaultTasks(*userId);
    if (seeding.isComplete) {
        preferences.setValue(marker, true);
        logLine("✅ Default Rapid Tasks Successfully Created");
    }
    if (seeding.inserted > 0)
        Q_EMIT defaultRapidTasksCreated();
}
