#pragma once

#include "Persistence/DBCentralManager.h"

// Something that has been changed here and that a device has not got yet.
struct Unsent {
    qint64 id = 0;
    QByteArray dataType; // of the message that carries it; empty for all that belongs to a new profile
    qint64 userId = 0;   // 0 for what belongs to all users
    qint64 appId = 0;    // of the user's applications, the one that it is about; 0 for all
};

// What each device has not got yet, in the order in which it was changed. What was changed before any device was there
// is for the next one.
class UnsentDBManager {
public:
    explicit UnsentDBManager(DBCentralManager &db);

    void createTable();
    // No id is given again.
    bool deleteAll();

    // What was noted already goes behind the others, under a new id.
    bool add(const QString &device, const QByteArray &dataType, qint64 userId, qint64 appId = 0);
    Rows<Unsent> fetchAll(const QString &device);
    bool remove(qint64 id);

private:
    DBCentralManager &db;
};
