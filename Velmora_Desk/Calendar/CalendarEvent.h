#pragma once

#include "Models/Calendar.h"

#include <QDateTime>
#include <QJsonObject>

// An event as the calendar service gives and takes it, with all that this program doesn't know of it.
struct CalendarEvent {
    QString id() const { return json["id"].toString(); }
    bool hasSummary() const { return json["summary"].isString(); }
    QString summary() const { return json["summary"].toString(); }
    bool isCancelled() const { return json["status"].toString() == "cancelled"; }

    // In local time; invalid where it has none. A whole day counts as its 12:00 UTC.
    QDateTime start() const;
    QDateTime end() const;

    // As the device shows it.
    CalendarEventItem item() const;

    void setSummary(const QString &summary) { json["summary"] = summary; }
    // From the device's texts. An end that is not after the start is on the next day. False without a start.
    [[nodiscard]] bool setTimes(const QString &date, const QString &startTime, const QString &endTime);

    QJsonObject json;
};

// Days and times as they travel, such as "2026-03-14" and "09:26": in the time zone as it is now, whatever the
// language. What can't be read is invalid, and what is invalid is written as an empty text.
QDate readDay(const QString &date);
QDateTime readMoment(const QString &date, const QString &time);
QString dayText(const QDateTime &moment);
QString timeText(const QDateTime &moment);

inline double minutesBetween(const QDateTime &from, const QDateTime &to) { return double(from.msecsTo(to)) / 60'000; }

// A moment in the form that the service takes.
QString instantText(const QDateTime &moment);

// What the console may show of a title.
QString loggableTitle(const QString &title);
