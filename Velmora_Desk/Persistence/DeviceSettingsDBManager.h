#pragma once

#include "Models/DeviceSettings.h"
#include "Persistence/SettingsTable.h"

// The settings of the device itself, in a table for each kind.

class DeviceSettingsDBManager : public SettingsTable<DeviceSettingsData> {
public:
    explicit DeviceSettingsDBManager(DBCentralManager &db);
};

class DpiDBManager : public SettingsTable<DPIData> {
public:
    explicit DpiDBManager(DBCentralManager &db);
};

// One button is the primary one: a write to either column sets both.
class MouseClickDBManager : public SettingsTable<MouseClickData> {
public:
    explicit MouseClickDBManager(DBCentralManager &db);

    // `name` is "leftClick" or "rightClick". Changes no rows for a user who has none.
    Outcome setPrimaryClick(qint64 userId, const QString &name, bool value);

    // Makes the left button the primary one where neither is.
    Found<Settings> fetchSettings(qint64 userId);
};

class TouchBlockerDBManager : public SettingsTable<TouchBlockerData> {
public:
    explicit TouchBlockerDBManager(DBCentralManager &db);

    // Makes the user's row, if need be.
    bool upsert(qint64 userId, bool isEnabled);
};
