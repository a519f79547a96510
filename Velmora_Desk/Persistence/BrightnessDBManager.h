#pragma once

#include "Models/Levels.h"
#include "Persistence/WholeRowTable.h"

// The brightness of the device's screen and of this computer's display.
class BrightnessDBManager : public WholeRowTable<BrightnessData> {
public:
    explicit BrightnessDBManager(DBCentralManager &db);

    void createTable();
    bool upsert(const BrightnessData &data) override;
};
