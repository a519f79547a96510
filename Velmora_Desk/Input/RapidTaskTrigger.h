#pragma once

#include "Hub/DataCentralManager.h"
#include "Input/RapidActionRunner.h"
#include "Models/RapidSync.h"
#include "Persistence/CategoryActionDBManager.h"
#include "State/AppConstants.h"

// Runs the rapid tasks that the device asks for ("RapidTriggerData").
class RapidTaskTrigger : public QObject {
    Q_OBJECT

public:
    RapidTaskTrigger(DataCentralManager &hub, const AppConstants &constants, CategoryActionDBManager &tasks,
                     RapidActionRunner &runner, SlowWorker &worker, Queue &main);

Q_SIGNALS:
    // On the main thread. `message` says why the task was not run.
    void validationFailed(const QString &message);

private:
    void trigger(const RapidTriggerInnerData &wanted, qint64 userId);

    CategoryActionDBManager &tasks;
    RapidActionRunner &runner;
    Queue &main;
};
