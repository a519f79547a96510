#pragma once

#include "Persistence/DBCentralManager.h"

// A list of known devices that files of every version have. Nothing writes or reads it.
class DeviceSessionDBManager {
public:
    explicit DeviceSessionDBManager(DBCentralManager &db);

    void createTable();
    bool dropTable();

private:
    DBCentralManager &db;
};
