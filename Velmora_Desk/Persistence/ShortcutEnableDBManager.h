#pragma once

#include "Models/Shortcuts.h"
#include "Persistence/DBCentralManager.h"

// Whether the device shows the shortcuts of an application to a user. A row means on, none means off.
class ShortcutEnableDBManager {
public:
    explicit ShortcutEnableDBManager(DBCentralManager &db);

    void createTable();
    bool dropTable();

    bool upsert(qint64 userId, qint64 appId, const QString &appName, bool isEnabled);
    bool remove(qint64 userId, qint64 appId);
    Found<bool> fetchIsEnabled(qint64 userId, qint64 appId);
    // Those that are on.
    Rows<ShortcutEnableData> fetchAll(qint64 userId);

private:
    DBCentralManager &db;
};
