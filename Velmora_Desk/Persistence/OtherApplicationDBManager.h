#pragma once

#include "Models/Applications.h"
#include "Persistence/DBCentralManager.h"

#include <QMap>

// The applications of this computer that the catalogue doesn't know. Each gets an `appId` of its own, by which the
// device speaks of it: from 1001 upward, a fixed one, or the one that the device knows it by. An id that a person's
// rows use never changes and never passes to another application. Survives every reset.
class OtherApplicationDBManager {
public:
    // The ids in the people's rows, with the application's name where a row has it.
    using UsedIds = Rows<std::pair<qint64, QString>>;
    using IdsByName = QMap<QString, qint64>;

    explicit OtherApplicationDBManager(
        DBCentralManager &db, std::function<UsedIds()> usedIds = [] { return UsedIds(); });

    void createTable();

    // It gets the first of these that is nobody else's: the id that people's rows know it by, the one that it had
    // before it was deleted, the `id` that it comes with, a new one. False when the name is stored already.
    bool insertOtherApplication(const ApplicationData &application);
    // Its id is kept for it.
    bool deleteOtherApplication(const QString &name);

    // By name, without regard to case.
    Rows<ApplicationData> fetchAllOtherApplications();
    Found<qint64> appIdForName(const QString &name);
    Found<QString> nameForAppId(qint64 appId);

    // Takes up the ids of the rows that a device has sent, all or none. Whoever else has one of them gets a new one.
    bool syncAppIds(const IdsByName &appIds);

private:
    std::optional<qint64> chooseAppId(const ApplicationData &application);
    std::optional<qint64> nextAppId();
    bool reassignAppId(const QString &name, qint64 appId);
    bool updateAppIdRaw(const QString &name, qint64 appId);

    DBCentralManager &db;
    const std::function<UsedIds()> usedIds;
};

// Gives each id to the application of its name, else to the first that has none yet and whose name contains that name
// or is contained in it. The result is by the applications' names.
QMap<QString, qint64> matchAppIds(const QMap<QString, qint64> &appIds, QStringList applications);
