#pragma once

#include "Models/Applications.h"
#include "Persistence/DBCentralManager.h"
#include "Platform/Programs/InstalledApplications.h"

#include <QMap>

// The applications of this computer that the catalogue doesn't know. Each is known by its desktop entry (`iconPath`),
// and gets an `appId` of its own, by which the device speaks of it: from 1001 upward, a fixed one, or the one that the
// device knows it by. An id that a person's rows use never changes and never passes to another application, whatever
// the application is called meanwhile. Survives every reset.
class OtherApplicationDBManager {
public:
    // The ids in the people's rows, with the application's name where a row has it.
    using UsedIds = Rows<std::pair<qint64, QString>>;
    using IdsByName = QMap<QString, qint64>;

    explicit OtherApplicationDBManager(
        DBCentralManager &db, std::function<UsedIds()> usedIds = [] { return UsedIds(); });

    void createTable();

    // Takes up those that are here now, each with a name of its own. Those that are missing among them go, unless the
    // list may lack some.
    bool keepInStep(const QList<ApplicationData> &here, bool isComplete);

    // It gets the first of these that is nobody else's: the id that people's rows know it by, the one that it had
    // before it was deleted, the `id` that it comes with, a new one. False when the name is stored already.
    bool insertOtherApplication(const ApplicationData &application);
    // Its id is kept for it.
    bool deleteOtherApplication(const QString &name);

    // All that is installed here, by every name that the device or a task may have for it: also the one that tells it
    // from another of the same name, and the one that it had before an upgrade.
    QList<InstalledApplication> installedApplications();

    // By name, without regard to case.
    Rows<ApplicationData> fetchAllOtherApplications();
    Found<qint64> appIdForName(const QString &name);
    Found<QString> nameForAppId(qint64 appId);

    // Takes up the ids of the rows that a device has sent, all or none. Their names may come from another computer, in
    // another language. Whoever else has one of the ids gets a new one.
    bool syncAppIds(const IdsByName &appIds);

private:
    bool describeAnew(const QList<ApplicationData> &applications);
    Rows<ApplicationData> formerApplications();
    std::optional<qint64> chooseAppId(const ApplicationData &application);
    std::optional<qint64> nextAppId();
    bool reassignAppId(const QString &name, qint64 appId);
    bool updateAppIdRaw(const QString &name, qint64 appId);

    DBCentralManager &db;
    const std::function<UsedIds()> usedIds;
};
