#pragma once

#include "Models/Levels.h"
#include "Persistence/DBCentralManager.h"

// The brightness of the device's screen and of this computer's display, one row per user.
class BrightnessDBManager {
public:
    explicit BrightnessDBManager(DBCentralManager &db) : db(db) { createTable(); }

    void createTable();
    bool dropTable();

    // Stores all items or none.
    bool saveAll(const QList<BrightnessData> &items);

private:
    bool upsert(const BrightnessData &data);

    DBCentralManager &db;
};
