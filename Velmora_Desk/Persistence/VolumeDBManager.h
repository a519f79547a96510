#pragma once

#include "Models/Levels.h"
#include "Persistence/DBCentralManager.h"
#include "Platform/Sound/SoundOutput.h"

// How loud this computer is, one row per user.
class VolumeDBManager {
public:
    VolumeDBManager(DBCentralManager &db, SoundOutput &output);

    void createTable();
    bool dropTable();

    // Sets the sound output as the last item says, whoever's it is, and then stores all items or none.
    bool saveAll(const QList<VolumeData> &items);

private:
    bool upsert(const VolumeData &data);

    DBCentralManager &db;
    SoundOutput &output;
};
