#pragma once

#include "Models/Levels.h"
#include "Persistence/WholeRowTable.h"

// The brightness of the device's screen and of this computer's display.
class BrightnessDBManager : public WholeRowTable<BrightnessData> {
public:
    explicit BrightnessDBManager(DBCentralManager &db);

    void createTable();
    bool upsert(const BrightnessData &data) override;

    // Tells the device of this computer's brightness, and leaves the device's own as it was. None when that can't be
    // read.
    std::optional<BrightnessDataModel> message(qint64 userId, qint64 percent);
};
