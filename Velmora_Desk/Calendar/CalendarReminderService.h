#pragma once

#include "Calendar/CalendarEvent.h"
#include "Calendar/ReminderSnoozes.h"

#include <QObject>

// Tells the device half an hour ahead that an event will begin, once for each event and day. Looks every minute, from
// the first sign-in that the device hears of until the program ends. What could not be sent is not remembered as sent:
// the next look catches up. On the main thread.
class CalendarReminderService : public QObject {
public:
    CalendarReminderService(DataCentralManager &hub, GoogleCalendarManager &manager,
                            CalendarReminderRepository &repository, Clock &clock, Queue &main);

private:
    void start();
    void onDeviceConnected();
    void runLoop();
    void checkDateRollover();
    void checkAndSendReminders(const std::function<void()> &next);
    void sendReminders(const QList<CalendarEvent> &events, const QDateTime &now);
    bool isDue(const CalendarEvent &event, const QDateTime &now);

    DataCentralManager &hub;
    GoogleCalendarManager &manager;
    CalendarReminderRepository &repository;
    Clock &clock;
    Queue &main;
    ReminderSnoozes snoozes;
    bool isRunning = false;
    Timer loopTask;
    QString lastCleanupDate;
};
