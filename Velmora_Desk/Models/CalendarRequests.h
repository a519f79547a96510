#pragma once

#include "Models/Calendar.h"

// What the device asks of the person's calendar, and what it is told. "calendarEventUpdate" and
// "calendarReminderSnooze" are a `CalendarEventItem`.

// "calendarEventsRequest": from the start of the one day to the start of the other.
struct CalendarEventsRequest {
    QString startDate;
    QString endDate;
    RECORD(CalendarEventsRequest, startDate, endDate)
};

// Of the same message, and read apart: one that is no text counts as none and spoils nothing.
struct CalendarRequestId {
    std::optional<QString> requestId;
    RECORD(CalendarRequestId, requestId)
};

// "calendarEventCreate"
struct CalendarEventCreateRequest {
    QString summary;
    QString date;
    QString startTime;
    QString endTime;
    RECORD(CalendarEventCreateRequest, summary, date, startTime, endTime)
};

// "calendarEventDelete"
struct CalendarEventDeleteRequest {
    QString eventId;
    QString summary;
    RECORD(CalendarEventDeleteRequest, eventId, summary)
};

// "calendarEventCreateResponse", "calendarEventUpdateResponse", "calendarEventDeleteResponse". A failure gets none.
struct CalendarChangeResponse {
    QString dataType;
    QString method = "update";
    QString status = "success";
    QString eventId;
    RECORD(CalendarChangeResponse, dataType, method, status, eventId)
};

struct CalendarVerificationStatus {
    QString dataType = "calenderVerificationStatus";
    QString method = "update";
    bool status = false;
    QString reason; // "ok", "noInternet" or "reAuthNeeded"
    RECORD(CalendarVerificationStatus, dataType, method, status, reason)
};

struct CalendarVerificationDone {
    QString dataType = "calenderSyncTrigger";
    QString method = "update";
    QString action = "VerificationDone";
    RECORD(CalendarVerificationDone, dataType, method, action)
};

struct CalendarReminder {
    QString dataType = "calendarReminder";
    QString method = "reminder";
    QList<CalendarEventItem> events; // each with the date on which it was first reminded, not its own
    qint64 minutesBefore = 0;        // of the nearest
    bool isSnoozeReminder = false;
    bool canSnooze = false;
    RECORD(CalendarReminder, dataType, method, events, minutesBefore, isSnoozeReminder, canSnooze)
};
