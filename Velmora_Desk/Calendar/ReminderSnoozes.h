#pragma once

#include "Base/Clock.h"
#include "Models/Calendar.h"

#include <map>
#include <set>

class CalendarReminderRepository;
class DataCentralManager;
class GoogleCalendarManager;
struct Message;

// A reminder that the person has snoozed on the device comes again ten minutes before its event, or else five. It is
// stored until it has been sent or its event is past or gone, so it outlasts a restart, a sleep, and a time without
// device or network. On the main thread.
class ReminderSnoozes {
public:
    static constexpr int firstSnoozeTargetMinutes = 10, secondSnoozeTargetMinutes = 5;

    ReminderSnoozes(DataCentralManager &hub, GoogleCalendarManager &manager, CalendarReminderRepository &repository,
                    Clock &clock, Queue &main);

    // Tries all whose time has come.
    void flushOverdueSnoozes();

private:
    using Key = std::pair<QString, QString>; // date, event id
    static Key keyOf(const CalendarEventItem &event) { return {event.date, event.eventId}; }

    void snoozeReminder(const Message &message);
    void schedule(const CalendarEventItem &event, const QDateTime &start, const QDateTime &fireAt);
    void await(const CalendarEventItem &event, const QDateTime &start, const QDateTime &fireAt);
    void tryFireSnooze(const CalendarEventItem &event, const QDateTime &start);
    void fire(const CalendarEventItem &event, qint64 minutesLeft);
    void drop(const CalendarEventItem &event, const char *reason);
    void forget(const CalendarEventItem &event);

    DataCentralManager &hub;
    GoogleCalendarManager &manager;
    CalendarReminderRepository &repository;
    Clock &clock;
    Queue &main;
    std::map<Key, Timer> timers;
    std::set<Key> claimed; // a timer or a flush is looking up the event: the other leaves it alone
};
