/*
 * Declares the reminder storage that works on the shared database, with a clock that decides what
 * is stale or due.
 */
#pragma once

#include "Base/Clock.h"
#include "Persistence/CalendarReminderRepository.h"
#include "Persistence/DBCentralManager.h"

class CalendarReminderDBManager : public CalendarReminderRepository {
public:
    CalendarReminderDBManager(DBCentralManager &db, const Clock &clock);

    void createTables();
    bool dropTables();

    Found<bool> isReminderSent(const QString &date, const QString &eventId) override;
    bool markReminderSent(const QString &date, const QString &eventId, const QString &reminderKey) override;
    bool deleteStaleRows() override;
    bool saveSnooze(const PendingSnoozeRecord &record) override;
    Rows<PendingSnoozeRecord> getOverdueSnoozes() override;
    bool deleteSnooze(const QString &date, const QString &eventId) override;

private:
    /* Both are held by reference and have to outlive this object; the constructor already creates
       the tables through this one. */
    DBCentralManager &db;
    const Clock &clock;
};
