#pragma once

#include "Persistence/DBCentralManager.h"

// Whether the device shows application shortcuts to a user at all. They are on until the user switches them off.
class AppShortcutDBManager {
public:
    explicit AppShortcutDBManager(DBCentralManager &db);

    void createTable();

    bool upsertIsEnabled(qint64 userId, bool isEnabled);
    Found<bool> fetchIsEnabled(qint64 userId);

private:
    DBCentralManager &db;
};
