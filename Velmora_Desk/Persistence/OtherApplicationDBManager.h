#pragma once

#include "Models/Applications.h"
#include "Persistence/DBCentralManager.h"

#include <QMap>

// The applications of this computer that the catalogue doesn't know. Each gets an `appId` of its own, from 1001 upward,
// by which the device speaks of it; a mapping may give it another, between 1 and 2^31 - 2. Survives every reset.
class OtherApplicationDBManager {
public:
    explicit OtherApplicationDBManager(DBCentralManager &db);

    void createTable();

    // Only the name and the icon count. False when the name is stored already.
    bool insertOtherApplication(const ApplicationData &application);
    bool deleteOtherApplication(const QString &name);

    // By name, without regard to case.
    Rows<ApplicationData> fetchAllOtherApplications();
    Found<qint64> appIdForName(const QString &name);
    Found<QString> nameForAppId(qint64 appId);

    // Gives each name's id to the application of that name, else to the first whose name contains it or is contained in
    // it. Whoever has the id gets the other's.
    void syncAppIds(const QMap<QString, qint64> &appIds);
    bool reassignAppId(const QString &name, qint64 appId);

private:
    qint64 nextAppId();
    bool updateAppIdRaw(const QString &name, qint64 appId);

    DBCentralManager &db;
};
