#pragma once

#include "Models/Levels.h"
#include "Persistence/WholeRowTable.h"

// How loud this computer is.
class VolumeDBManager : public WholeRowTable<VolumeData> {
public:
    explicit VolumeDBManager(DBCentralManager &db);

    void createTable();
    bool upsert(const VolumeData &data) override;
};
