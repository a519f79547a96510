#pragma once

#include "Persistence/DBCentralManager.h"

// The versions that a device last reported, under the user for whom it did.
struct DeviceVersionRecord {
    qint64 userId = 0;
    QString androidVersion;
    QString mouseVersion;
    QString firmwareVersion;
    QString firmwareName; // chooses the channel of firmware updates
    QString device;       // that has reported them; empty if it has no name
};

// Those of one device. Each row is replaced whole by a write: to change one value, fetch the row first.
class DeviceVersionDBManager {
public:
    explicit DeviceVersionDBManager(DBCentralManager &db);

    void createTable();
    bool dropTable();

    // All users have the same device: one for whom it has reported nothing gets what it has for another.
    Found<DeviceVersionRecord> fetchVersions(qint64 userId);
    bool upsertVersions(const DeviceVersionRecord &versions);
    bool replaceAll(const QList<DeviceVersionRecord> &versions);
    bool deleteAllBut(const QString &device);

private:
    DBCentralManager &db;
};
