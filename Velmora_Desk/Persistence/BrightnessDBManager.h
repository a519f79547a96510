#pragma once

#include "Models/Levels.h"
#include "Persistence/DBCentralManager.h"
#include "Platform/Windows/MainDisplay.h"

// The brightness of the device's screen and of this computer's display, one row per user.
class BrightnessDBManager {
public:
    BrightnessDBManager(DBCentralManager &db, MainDisplay &display,
                        std::function<std::optional<qint64>()> currentUserId);

    void createTable();
    bool dropTable();

    // Gives the display the brightness of the current user's last item, and then stores all items or none.
    bool saveAndApply(const QList<BrightnessData> &items);

private:
    bool upsert(const BrightnessData &data);

    DBCentralManager &db;
    MainDisplay &display;
    const std::function<std::optional<qint64>()> currentUserId;
};
