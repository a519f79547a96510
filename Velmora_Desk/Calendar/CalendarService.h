#pragma once

#include "Calendar/CalendarEvent.h"
#include "Platform/Network/WebRequest.h"

class GoogleSignIn;

// The events of the person's primary calendar, through the Google Calendar REST API. On the main thread.
class CalendarService {
public:
    struct Answer {
        QList<CalendarEvent> events; // of a list
        CalendarEvent event;         // of a get or an insert
        QString error;               // empty when the service has done as asked
        bool isGone = false;         // the error is that the service knows no such event
    };
    using Done = std::function<void(const Answer &)>;

    CalendarService(const QString &address, GoogleSignIn &signIn);

    // The first page of the single events between these moments, by their starts.
    void list(const QDateTime &from, const QDateTime &to, Done done);
    void get(const QString &eventId, Done done);
    void insert(const CalendarEvent &event, Done done);
    void update(const QString &eventId, const CalendarEvent &event, Done done);
    void remove(const QString &eventId, Done done);

private:
    void executeOn(const QString &eventId, Web::Request request, const QString &kind, Done done);
    void execute(Web::Request request, const QString &kind, Done done);

    const QString eventsAddress;
    GoogleSignIn &signIn;
};
