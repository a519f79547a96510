#pragma once

#include "Hub/DataCentralManager.h"
#include "Persistence/Tables.h"

#include <QProperty>

// Stores what the device sends of the user's settings: each list takes the place of what there was, whole or not at
// all.
class StoredSettings : public QObject {
    Q_OBJECT

public:
    StoredSettings(DataCentralManager &hub, Tables &tables, Queue &main, Queue &worker);

    // Of the device, 0 to 1. Main thread only.
    QProperty<float> batteryLevel{0};

Q_SIGNALS:
    // On the main thread.
    void systemAppDataUpdated();
    void hyperKeysChanged();
    void calendarTasksReceived(const QList<TaskDetail> &tasks);
};
