#pragma once

#include "Models/DeviceSettings.h"
#include "Persistence/WholeRowTable.h"

// Whether the device lays its keyboard over the desktop.
class KeyboardDBManager : public WholeRowTable<KeyboardData> {
public:
    explicit KeyboardDBManager(DBCentralManager &db);

    void createTable();
    bool upsert(const KeyboardData &data) override;
};
