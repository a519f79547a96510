#pragma once

#include "Models/MultiSwitch.h"
#include "Persistence/DBCentralManager.h"

// The computers that the device can switch between, whoever uses it. They stay when everything else is reset.
class MultiSwitchDBManager {
public:
    explicit MultiSwitchDBManager(DBCentralManager &db);

    void createTable();

    // Marks one of them, which must be there, as forgotten by the device.
    bool forget(qint64 bleNo);
    // Stores all of them or none. One with a known `bleNo` takes the place of the old one; the others stay.
    bool saveAll(const QList<AvailablePC> &pcs);
    // Stores these in place of all that there are.
    bool replaceAll(const QList<AvailablePC> &pcs);
    bool deleteAll();

    // Each has a name.
    Rows<AvailablePC> fetchAll();

private:
    DBCentralManager &db;
};
