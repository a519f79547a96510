#pragma once

#include "Base/Clock.h"
#include "Persistence/DBCentralManager.h"

// Tells data that is older than what a device has been given since, such as a folder that has come back from a backup.
// Each delivery, in either direction, leaves its time both in the database and in a file outside of the data folder.
// Usable from any thread.
class DeliveryMark {
public:
    DeliveryMark(DBCentralManager &db, const Clock &clock, const QString &file) : db(db), clock(clock), file(file) {}

    bool isLatest();
    // Something has been delivered. Old data stays old.
    void renew();
    // What is in the database from now on is new.
    void begin();

private:
    DBCentralManager &db;
    const Clock &clock;
    const QString file;
};
