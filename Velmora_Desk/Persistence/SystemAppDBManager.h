#pragma once

#include "Models/Applications.h"
#include "Persistence/DBCentralManager.h"

// The applications that each user has added beyond the catalogue.
class SystemAppDBManager {
public:
    explicit SystemAppDBManager(DBCentralManager &db);

    bool createTable();
    bool dropTable();

    // Adds those whose ids the user does not have yet.
    bool insertNewApps(qint64 userId, const QList<ApplicationData> &applications);
    // Every user's list becomes what a device sent; on failure the old lists stay.
    bool replaceAll(const QList<SystemAppData> &users);
    // Each application gets the name that it has here now.
    Outcome takeUpNames();

    // None for a user without any. Leaves out an application whose list of shortcuts can't be read.
    Found<SystemAppData> getByUserId(qint64 userId);
    // Of the users who have any. An application whose list of shortcuts can't be read has none.
    Rows<SystemAppData> getAllSystemAppData();

private:
    bool insert(const SystemAppData &user);

    DBCentralManager &db;
};
