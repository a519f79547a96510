#pragma once

#include "Persistence/DBCentralManager.h"

// Where a device sits on the USB bus.
struct BusPlace {
    QString port;     // empty if nobody knows
    qint64 visit = 0; // another one each time that a device comes there
};

// A device that a flash has emptied, perhaps, or is about to. Until it has come back, what is here may be all that is
// left of its data.
struct Erasure {
    QString device; // empty if it never said who it is
    BusPlace place; // before the flash
};

// Of each device there is one, the last.
class ErasureDBManager {
public:
    explicit ErasureDBManager(DBCentralManager &db);

    void createTable();
    bool deleteAll();

    bool add(const Erasure &erasure);
    Rows<Erasure> fetchAll();
    bool remove(const QString &device);

private:
    DBCentralManager &db;
};
