#pragma once

#include "Hub/DataCentralManager.h"
#include "Input/RapidActionRunner.h"
#include "Models/RapidSync.h"
#include "Persistence/CategoryActionDBManager.h"
#include "State/AppConstants.h"

// Runs the rapid tasks that the device asks for ("RapidTriggerData"), or the person on a screen.
class RapidTaskTrigger : public QObject {
    Q_OBJECT

public:
    RapidTaskTrigger(DataCentralManager &hub, const AppConstants &constants, CategoryActionDBManager &tasks,
                     const ApplicationLauncher &launcher, RapidActionRunner &runner, SlowWorker &worker, Queue &main);

    // Runs a stored task, if it can run on this computer. From any thread; returns at once.
    void runTask(const CategoryCreateModel &task);

Q_SIGNALS:
    // On the main thread. `message` says why the task was not run, or not to its end.
    void validationFailed(const QString &message);

private:
    void trigger(const RapidTriggerInnerData &wanted, qint64 userId);
    bool run(const CategoryCreateModel &task);

    CategoryActionDBManager &tasks;
    const ApplicationLauncher &launcher;
    RapidActionRunner &runner;
    SlowWorker &worker;
    Queue &main;
};
