#pragma once

#include "Persistence/DBCentralManager.h"

// The versions that the device last reported for a user.
struct DeviceVersionRecord {
    qint64 userId = 0;
    QString androidVersion;
    QString mouseVersion;
    QString firmwareVersion;
    QString firmwareName; // chooses the channel of firmware updates
};

// One row per user, replaced whole by each write: to change one value, fetch the row first.
class DeviceVersionDBManager {
public:
    explicit DeviceVersionDBManager(DBCentralManager &db);

    void createTable();
    bool dropTable();

    Found<DeviceVersionRecord> fetchVersions(qint64 userId);
    bool upsertVersions(const DeviceVersionRecord &versions);

private:
    DBCentralManager &db;
};
