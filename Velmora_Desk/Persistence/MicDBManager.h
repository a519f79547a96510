#pragma once

#include "Models/DeviceSettings.h"
#include "Persistence/WholeRowTable.h"

// How the device's microphone is used.
class MicDBManager : public WholeRowTable<MicData> {
public:
    explicit MicDBManager(DBCentralManager &db);

    void createTable();
    bool upsert(const MicData &data) override;
};
