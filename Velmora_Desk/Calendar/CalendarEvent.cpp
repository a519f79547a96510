/*
 * Translates between the service's JSON, with its instants and whole days, and the local day and
 * time texts that the device uses. Reading goes through `momentOf`, writing through `momentAt`,
 * which also settles times that a clock change leaves out. The JSON stays the event's only state,
 * so fields that are not touched here survive a change.
 */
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

QTime readTime(const QString &time) { return QTime::fromString(time, timeFormat); }

// When the clocks go forward, the times that are left out count as the next one that exists.
QDateTime momentAt(const QDate &day, const QTime &time) {
    const QDateTime moment(day, time);
    // A time in the gap comes out invalid or shifted. If the clocks jump from 02:00 to 03:00,
    // 02:30 fails this test, and the first transition after the previous noon gives 03:00.
    if (!day.isValid() || (moment.isValid() && moment.time() == time))
        return moment;
    const QDateTime noonBefore(day.addDays(-1), QTime(12, 0));
    return QTimeZone::systemTimeZone().nextTransition(noonBefore).atUtc.toLocalTime();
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

// Nothing is changed when the result is false. From 23:00 to 01:00 ends on the next day; equal
// times, or an end that can't be read, make the event end at its starting time a day later.
bool CalendarEvent::setTimes(const QString &date, const QString &startTime, const QString &endTime) {
    const QDate day = readDay(date);
    const QTime from = readTime(startTime), to = readTime(endTime);
    if (!day.isValid() || !from.isValid())
        return false;
    const QDateTime end = momentAt(to > from ? day : day.addDays(1), to.isValid() ? to : from);
    // The whole object is replaced, so a "date" in it goes and a whole-day event becomes one with
    // times.
    json["start"] = QJsonObject{{"dateTime", instantText(momentAt(day, from))}};
    json["end"] = QJsonObject{{"dateTime", instantText(end)}};
    return true;
}

QDate readDay(const QString &date) { return QDate::fromString(date, dayFormat); }

QDateTime readMoment(const QString &date, const QString &time) {
    const QTime timeOfDay = readTime(time);
    return timeOfDay.isValid() ? momentAt(readDay(date), timeOfDay) : QDateTime();
}

QString dayText(const QDateTime &moment) { return moment.toLocalTime().toString(dayFormat); }
QString timeText(const QDateTime &moment) { return moment.toLocalTime().toString(timeFormat); }
QString instantText(const QDateTime &moment) { return moment.toUTC().toString(Qt::ISODate); }

QString loggableTitle(const QString &title) { return QString("a title of %1 characters").arg(title.size()); }
