#pragma once

#include "Hub/DeviceSync.h"

// Gives each user the ready-made rapid tasks, once: those that he deletes, here or on the device, stay deleted. Main
// thread only.
class DefaultRapidTasksManager : public QObject {
    Q_OBJECT

public:
    DefaultRapidTasksManager(RapidTaskDBManager &tasks, const AppConstants &constants, Preferences &preferences,
                             const DeviceSync &sync)
        : tasks(tasks), constants(constants), preferences(preferences), sync(sync) {}

    // The preference that says that this user needs none any more.
    static QString markerOf(qint64 userId) { return "hasCreatedDefaultTasks_" + QString::number(userId); }

    // For the current user; call it before his tasks are shown. Does nothing while the device's own are arriving.
    void createDefaultTasks();

Q_SIGNALS:
    // At least one task has been added.
    void defaultRapidTasksCreated();

private:
    RapidTaskDBManager &tasks;
    const AppConstants &constants;
    Preferences &preferences;
    const DeviceSync &sync;
};
