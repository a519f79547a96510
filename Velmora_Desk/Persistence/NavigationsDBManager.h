#pragma once

#include "Models/Gestures.h"
#include "Persistence/SettingsTable.h"

// What the gestures on the device do, in five tables.
class NavigationsDBManager {
public:
    explicit NavigationsDBManager(DBCentralManager &db);

    void createTables();
    bool dropTables();

    SettingsTable<TrackpadData> trackpad;
    SettingsTable<NavigationBarData> navigationBar;
    SettingsTable<CornerSwipeData> cornerSwipe;
    SettingsTable<HyperKeyData> hyperKey;
    SettingsTable<GyroscopeData> gyroscope;
};
