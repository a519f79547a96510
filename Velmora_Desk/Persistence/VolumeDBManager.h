#pragma once

#include "Models/Levels.h"
#include "Persistence/DBCentralManager.h"

// How loud this computer is, one row per user.
class VolumeDBManager {
public:
    explicit VolumeDBManager(DBCentralManager &db) : db(db) { createTable(); }

    void createTable();
    bool dropTable();

    // Stores all items or none.
    bool saveAll(const QList<VolumeData> &items);

private:
    bool upsert(const VolumeData &data);

    DBCentralManager &db;
};
