#pragma once

#include "Models/Calendar.h"
#include "Persistence/DBCentralManager.h"

// The tasks that the device last sent. Nothing reads them back.
class CalendarTaskDBManager {
public:
    explicit CalendarTaskDBManager(DBCentralManager &db);

    void createTable();
    bool dropTable();

    // Stores these tasks in place of all that the user had.
    bool insertOrUpdateAll(qint64 userId, const QList<TaskDetail> &tasks);
    // Of every user.
    bool deleteAll();

private:
    DBCentralManager &db;
};
