#pragma once

#include "Calendar/CalendarService.h"

class DataCentralManager;
class GoogleCalendarManager;
struct Message;

// Lists, makes, changes and deletes events for the device. No request waits for another, and only a success is
// answered. On the main thread.
class CalendarEventRequests {
public:
    CalendarEventRequests(DataCentralManager &hub, GoogleCalendarManager &manager);

private:
    void answerEventsRequest(const Message &message);
    void fetchCalendarEvents(const QDateTime &from, const QDateTime &to, const std::optional<QString> &requestId);
    void sendEventsToAndroid(const QList<CalendarEventItem> &events, const std::optional<QString> &requestId);

    void createCalendarEvent(const Message &message);
    void updateCalendarEvent(const Message &message);
    void deleteCalendarEvent(const Message &message);

    void withService(const char *operation, const std::function<void()> &work);
    void sendSuccess(const QString &dataType, const QString &eventId);

    DataCentralManager &hub;
    GoogleCalendarManager &manager;
};
