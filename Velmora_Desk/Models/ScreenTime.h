#pragma once

#include "Models/Record.h"

struct ScreenTimeRequestItem {
    std::optional<qint64> userId; // not used: the time is the computer's
    QString type;                 // "day" or "date", "week", "month" or "year", in any case
    QString date;                 // "2026-03-14", or its beginning
    RECORD(ScreenTimeRequestItem, userId, type, date)
};

// "ScreenTimeRequest": how long was this computer in use? Only from the device.
struct ScreenTimeRequestModel {
    QString method;
    QString dataType;
    QList<ScreenTimeRequestItem> screenTimeRequestData;
    RECORD(ScreenTimeRequestModel, method, dataType, screenTimeRequestData)
};

struct ScreenTimeHourResponseItem {
    qint64 hour_slot = 0; // 0 to 23
    qint64 active_seconds = 0;
    QString formatted_time;
    QString time_range; // "09:00 - 10:00"
    RECORD(ScreenTimeHourResponseItem, hour_slot, active_seconds, formatted_time, time_range)
};

// A day, with its hours if they were asked for, or a month.
struct ScreenTimeResponseItem {
    std::optional<QString> date;       // of a day
    std::optional<QString> month_name; // of a month: "Mar"
    qint64 active_seconds = 0;
    QString formatted_time; // "59m" or "2h 5m"
    std::optional<QList<ScreenTimeHourResponseItem>> hourly_data;
    RECORD(ScreenTimeResponseItem, date, month_name, active_seconds, formatted_time, hourly_data)
};

// "ScreenTimeResponse": the answers, in the order of the questions. Only to the device.
struct ScreenTimeResponseModel {
    QString method;
    QString dataType;
    QList<ScreenTimeResponseItem> screenTimeData;
    RECORD(ScreenTimeResponseModel, method, dataType, screenTimeData)
};
