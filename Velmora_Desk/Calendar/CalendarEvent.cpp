#include "Calendar/CalendarEvent.h"

#include <QTimeZone>

namespace {

const QString dayFormat = "yyyy-MM-dd", timeFormat = "HH:mm";

// The moment in an event's "start" or "end".
QDateTime momentOf(const QJsonValue &time) {
    const QDateTime moment = QDateTime::fromString(time["dateTime"].toString(), Qt::ISODate);
    return (moment.isValid() ? moment : QDateTime(readDay(time["date"].toString()), QTime(12, 0), QTimeZone::utc()))
        .toLocalTime();
}

} // namespace

QDateTime CalendarEvent::start() const { return momentOf(json["start"]); }
QDateTime CalendarEvent::end() const { return momentOf(json["end"]); }

CalendarEventItem CalendarEvent::item() const {
    // Not from `start()`: far in the east, its 12:00 UTC is on the next day.
    const QString wholeDay = json["start"]["date"].toString();
    return {.eventId = id(),
            .summary = summary(),
            .date = wholeDay.isEmpty() ? dayText(start()) : wholeDay,
            .startTime = timeText(start()),
            .endTime = timeText(end())};
}

bool CalendarEvent::setTimes(const QString &date, const QString &startTime, const QString &endTime) {
    const QDateTime start = readMoment(date, startTime);
    if (!start.isValid())
        return false;
    QDateTime end = readMoment(date, endTime);
    if (!end.isValid())
        end = start;
    if (end <= start)
        end = end.addDays(1);
    json["start"] = QJsonObject{{"dateTime", instantText(start)}};
    json["end"] = QJsonObject{{"dateTime", instantText(end)}};
    return true;
}

QDate readDay(const QString &date) { return QDate::fromString(date, dayFormat); }

QDateTime readMoment(const QString &date, const QString &time) {
    const QTime timeOfDay = QTime::fromString(time, timeFormat);
    return timeOfDay.isValid() ? QDateTime(readDay(date), timeOfDay) : QDateTime();
}

QString dayText(const QDateTime &moment) { return moment.toLocalTime().toString(dayFormat); }
QString timeText(const QDateTime &moment) { return moment.toLocalTime().toString(timeFormat); }
QString instantText(const QDateTime &moment) { return moment.toUTC().toString(Qt::ISODate); }

QString loggableTitle(const QString &title) { return QString("a title of %1 characters").arg(title.size()); }
