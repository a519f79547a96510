#pragma once

#include "Models/Applications.h"
#include "Persistence/DBCentralManager.h"

// The applications that each user has set up, with the shortcuts and macros attached to them. A user has an application
// once: everything here goes by its `applicationId`, never by the `id` of its row.
class ApplicationDBManager {
public:
    explicit ApplicationDBManager(DBCentralManager &db);

    void createTables();
    bool dropTables();

    // Stores what a device sent. The first application that fails ends it; those before it stay.
    bool upsertAll(const QList<ApplicationDBModel> &models);

    // What is stored of the application, its list of shortcuts too, becomes exactly this.
    bool upsertApplication(const ApplicationDB &application, qint64 userId);
    // The same, but false when the user does not have the application.
    bool updateApplication(const ApplicationDB &application, qint64 userId);
    // These leave the rest as it is stored, and change no rows when the user does not have the application.
    Outcome updateIsAvailable(qint64 applicationId, qint64 userId, bool isAvailable);
    Outcome updatePinToDrawer(qint64 applicationId, qint64 userId, bool pinToDrawer);

    // A user without applications has an empty list.
    Found<ApplicationDBModel> fetchApplications(qint64 userId);
    // Of the users who have any.
    Rows<ApplicationDBModel> fetchAllApplications();

    bool deleteApplication(qint64 applicationId, qint64 userId);

private:
    Outcome updateFlag(const QByteArray &column, qint64 applicationId, qint64 userId, bool value);
    Found<qint64> findRow(qint64 applicationId, qint64 userId);
    // In the caller's transaction.
    bool insert(const ApplicationDB &application, qint64 userId);
    bool update(const ApplicationDB &application, qint64 userId);
    bool insertShortcuts(qint64 row, const QList<ShortcutType> &shortcuts, qint64 userId);
    Outcome deleteShortcuts(qint64 row, qint64 userId);

    DBCentralManager &db;
};
