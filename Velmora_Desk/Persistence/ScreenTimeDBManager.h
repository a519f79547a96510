#pragma once

#include "Models/ScreenTime.h"
#include "Persistence/DBCentralManager.h"

// For how many seconds this computer was in use, in each hour of each day. A date is written "2026-03-14".
class ScreenTimeDBManager {
public:
    explicit ScreenTimeDBManager(DBCentralManager &db);

    void createTable();
    bool dropTable();

    bool addActiveSeconds(const QString &date, int hourSlot, qint64 seconds);

    // A day and those of its hours that were used.
    Found<ScreenTimeResponseItem> dayReport(const QString &date);
    // The days of the month that were used.
    Rows<ScreenTimeResponseItem> monthReport(int year, int month);
    // All twelve months.
    Rows<ScreenTimeResponseItem> yearReport(int year);

private:
    DBCentralManager &db;
};
