#pragma once

#include "Persistence/DBCentralManager.h"

#include <QDateTime>

// An event's reminder that the user wants to see again later.
struct PendingSnoozeRecord {
    QString eventId;
    QString summary;
    QString startTime;
    QString endTime;
    QString date; // "2026-03-14"
    QDateTime snoozeFireAt;
};

// What the reminders of calendar events remember. A date is a day of this computer's calendar, such as "2026-03-14";
// each thing is remembered once for an event and a day.
class CalendarReminderRepository {
public:
    virtual ~CalendarReminderRepository() = default;

    virtual Found<bool> isReminderSent(const QString &date, const QString &eventId) = 0;
    virtual bool markReminderSent(const QString &date, const QString &eventId, const QString &reminderKey) = 0;

    // Forgets every day but today.
    virtual bool deleteStaleRows() = 0;

    virtual bool saveSnooze(const PendingSnoozeRecord &record) = 0;
    // The snoozes whose time has come. They stay until they are deleted.
    virtual Rows<PendingSnoozeRecord> getOverdueSnoozes() = 0;
    virtual bool deleteSnooze(const QString &date, const QString &eventId) = 0;
};
