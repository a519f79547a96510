#pragma once

#include "Models/Record.h"

// The three texts are the user's own, in any form.
struct TaskDetail {
    QString taskName;
    QString taskDate;
    QString taskTime;
    RECORD(TaskDetail, taskName, taskDate, taskTime)
};

struct CalendarTaskDetails {
    qint64 userId = 0;
    QList<TaskDetail> taskDetails;
    RECORD(CalendarTaskDetails, userId, taskDetails)
};

// "CalendarTaskData": a user's tasks. Only from the device; only the first user's count.
struct CalendarTaskDataModel {
    QString method;
    QString dataType;
    QList<CalendarTaskDetails> calendarTaskDetails;
    RECORD(CalendarTaskDataModel, method, dataType, calendarTaskDetails)
};

struct CalendarEventItem {
    QString eventId;
    QString summary;
    QString date;      // of its start: "2026-03-14"
    QString startTime; // "09:26"
    QString endTime;
    RECORD(CalendarEventItem, eventId, summary, date, startTime, endTime)
};

// "calendarEventsResponse": the events of the days that the device asked for. Only to the device.
struct CalendarEventsResponseModel {
    QString dataType;
    QString method;
    QList<CalendarEventItem> events;
    std::optional<QString> requestId; // as in the question
    RECORD(CalendarEventsResponseModel, dataType, method, events, requestId)
};
